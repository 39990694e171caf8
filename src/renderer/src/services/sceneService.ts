import { type EntityId, isStripId, mgrpId, parseIoId, type StripId } from '../../../shared/domain/entities'
import { givenMuteGroupName, hasMembers } from '../../../shared/domain/muteGroups'
import { isOn, P, type ParamKey, paramKey, splitParamKey } from '../../../shared/domain/params'
import {
  type RecallLeaves,
  SCENE_SECTIONS,
  type SceneRecallResult,
  type SceneScope,
  type SceneSection,
  type UnfinishedScene,
} from '../../../shared/domain/scenes'
import type { IpcResult } from '../../../shared/ipc/results'
import { accessRequestForParam, hasAllStrips } from '../../../shared/permissions/permissions'
import { useConsoleStore } from '../state/consoleStore'
import { numberedName } from '../state/identitySelectors'
import { useSceneStore } from '../state/sceneStore'
import { useSessionStore } from '../state/sessionStore'
import { NOTICE_SHOWN_MS } from '../state/uiStore'
import { scopeText } from '../utils/sceneSections'
import { someNames } from '../utils/someNames'
import { api } from './api'
import { notify, valueOrNotice, withdrawAllButLost } from './notices'
import { BUT_PATCH, recallReach, soloNote, whatStays } from './recallReach'

interface SaveOptions {
  /** The scene to overwrite. */
  id?: string
  overwrite?: boolean
  notes?: string
}

/** Whoever calls with `confirmed` has asked the engineer; the main process refuses without it. */
export const sceneService = {
  async refresh(): Promise<void> {
    const { setLoading, setScenes } = useSceneStore.getState()
    setLoading(true)
    try {
      const listed = await valueOrNotice(api().scenes.list())
      if (listed) setScenes(listed.value)
    } finally {
      setLoading(false)
    }
  },

  async save(name: string, scope: SceneScope, options: SaveOptions = {}): Promise<boolean> {
    const saved = await api().scenes.save({ name, scope, ...options })
    if (!saved.ok) {
      // A scene of that name exists, or the console is still being read: the engineer can put that right. He may have
      // closed what he typed the name in.
      notify(saved.error.code === 'CONFLICT' ? 'warning' : 'error', `"${name}" wasn’t saved: ${saved.error.message}`)
      return false
    }
    // Whoever quickly saves the mix for Sunday believes that all of it comes back.
    const isWhole = scope.strips === 'all' && scope.sections.length === SCENE_SECTIONS.length
    notify(
      'success',
      isWhole ? `Saved scene "${saved.value.name}"` : `Saved a part as "${saved.value.name}": ${scopeText(scope)}`,
    )
    await sceneService.refresh()
    return true
  },

  async recall(id: string, confirmed: boolean, scope?: SceneScope, comparedAt?: number): Promise<boolean> {
    const request = { id, confirmed, ...(scope && { scope }), ...(comparedAt !== undefined && { comparedAt }) }
    const recalled = await valueOrNotice(api().scenes.recall(request))
    return recalled !== undefined && sceneService.recalled(recalled.value, scope)
  },

  /** Marks the scene as this window's last one, and tells what keeps strips silent or open. False when nothing changed. */
  recalled(result: SceneRecallResult, scope?: SceneScope): boolean {
    const { sceneId: id, withheld, groupsLeft = [], preampsLeft = [], leaves, leftToHands, neverArrived } = result
    const changed = result.changed || (scope ? 0 : changedJustNow(id))
    const rights = `${leftOffNote(groupsLeft)}${leavesNote(leaves, preampsLeft)}${preampsNote(preampsLeft)}`
    const left = `${silencedNote(groupsLeft)}${handsNote(leftToHands)}${rights}${neverArrivedNote(neverArrived)}`
    // What the last one has left may be right by now.
    withdrawAllButLost()
    if (changed === 0 && withheld > 0) {
      notify('warning', `Nothing has changed: what is different in this scene isn’t yours to recall.${left}`)
      return false
    }
    const { scenes, setLastRecalled } = useSceneStore.getState()
    setLastRecalled(id)
    latest = { changed, at: performance.now() }
    const held = scenes.find((scene) => scene.id === id)?.scope.sections ?? SCENE_SECTIONS
    const brought = held.filter((section) => !scope || scope.sections.includes(section))
    // Who has his own strips or mix expects no more.
    const isHalf = withheld > 0 && hasAllStrips(useSessionStore.getState().policy)
    notify(
      isHalf || left ? 'warning' : 'success',
      `Scene recalled (${changes(changed)})${reachNote(brought)}${left && `.${left}`}`,
    )
    return true
  },

  /** Writes what is missing of the scene during which the console fell silent. */
  async finish(): Promise<void> {
    const { left = [] } = useSceneStore.getState().unfinished ?? {}
    const finished = await valueOrNotice(api().scenes.finish())
    if (!finished) return
    const { library, setLastRecalled } = useSceneStore.getState()
    setLastRecalled(library.localScene?.id)
    withdrawAllButLost()
    const stays = staysNote(['Stays as set at the desk', left])
    notify(stays ? 'warning' : 'success', `Scene finished (${changes(finished.value)})${stays && `.${stays}`}`)
  },

  async blank(keepRouting: boolean): Promise<boolean> {
    const blanked = await valueOrNotice(api().scenes.blank({ keepRouting, confirmed: true }))
    if (!blanked) return false
    forgetRecalled()
    const { backup, since, leftToHands } = blanked.value
    const left = handsNote(leftToHands)
    const later = since ? ` What was set since the blank that was cut short is in "${since.name}".` : ''
    notify(
      left ? 'warning' : 'success',
      `Console blanked${reachNote()}.${left} To undo, recall "${backup.name}".${later}`,
    )
    await sceneService.refresh()
    return true
  },

  rename: (id: string, name: string): Promise<boolean> => thenRefresh(api().scenes.rename(id, name)),
  remove: (id: string, confirmed: boolean): Promise<boolean> => thenRefresh(api().scenes.delete(id, confirmed)),

  /** The scenes that the console itself keeps. */
  console: {
    async refresh(): Promise<void> {
      const library = await api().library.refresh()
      if (library.ok) useSceneStore.getState().setLibrary(library.value)
    },

    /** Refused when the scene at that place no longer has the expected name, or another show is open. */
    async recall(index: number, confirmed: boolean, expectedName?: string, expectedShow?: string): Promise<boolean> {
      if (!(await valueOrNotice(api().library.recall(index, confirmed, expectedName, expectedShow)))) return false
      forgetRecalled()
      const scene = useSceneStore.getState().library.scenes.find((each) => each.index === index)
      notify('success', `Console scene "${scene?.name ?? `#${index}`}" loading`)
      return true
    },

    async step(direction: 'next' | 'prev', confirmed: boolean): Promise<boolean> {
      if (!(await valueOrNotice(api().library.step(direction, confirmed)))) return false
      forgetRecalled()
      return true
    },
  },
}

/** It brings back what others have on their strips too. */
export const mayFinishScene = () =>
  useSessionStore.getState().can({ capability: 'scenes.recall' }) && [undefined, BUT_PATCH].includes(recallReach())

/** What the last recall from this window has changed, and when it was told. */
let latest = { changed: 0, at: 0 }

/**
 * A second tap on a scene's button takes the first one's notice away before anybody has read it, and finds nothing left to
 * change: microphones that are open by now would pass for untouched.
 */
const changedJustNow = (id: string): number =>
  id === useSceneStore.getState().lastRecalledId && performance.now() - latest.at < NOTICE_SHOWN_MS ? latest.changed : 0

const changes = (count: number) => (count === 1 ? '1 change' : `${count} changes`)

/** What keeps strips silent after a recall: no scene ends a solo, nor a volunteer's own a group of others' strips. */
function silencedNote(groupsLeft: readonly EntityId[]): string {
  const groups = withMembers(groupsLeft, true)
  return `${groups.length > 0 ? ` ${named(groups, 'is', 'are')} still on.` : ''}${soloNote()}`
}

/** Those that he would have muted by them are open. */
function leftOffNote(groupsLeft: readonly EntityId[]): string {
  const groups = withMembers(groupsLeft, false)
  if (groups.length === 0) return ''
  const mayMute = useSessionStore.getState().can({ capability: 'mix.mute' })
  const why = mayMute ? ', also for your strips: others’ are in it, too' : ''
  return ` ${named(groups, 'stays', 'stay')} off${why}.`
}

/** Those of these groups that are on, or off, now. */
function withMembers(groups: readonly EntityId[], on: boolean): number[] {
  const { values } = useConsoleStore.getState()
  return groups
    .filter((group) => isOn(values[paramKey(group, P.mute)]) === on)
    .map((group) => Number(group.replace('mgrp.', '')))
    .filter((group) => hasMembers(values, 'mgrp', group))
}

/** Mute groups have their own note, and so have inputs that others play, too. */
function leavesNote(leaves: RecallLeaves | undefined, preampsLeft: readonly EntityId[]): string {
  if (!leaves) return ''
  const untold = (strips: readonly EntityId[]) => strips.filter((strip) => !preampsLeft.includes(strip))
  const { gains, powered, unpowered } = leaves
  const preamps = { gains: untold(gains), powered: untold(powered), unpowered: untold(unpowered) }
  return whatStays({ ...leaves, ...preamps })
    .map(staysNote)
    .join('')
}

function staysNote([what, items]: [what: string, items: readonly EntityId[]]): string {
  const { values } = useConsoleStore.getState()
  const names = someNames(
    items.flatMap((item) => {
      if (isStripId(item)) return numberedName(values, item)
      const port = parseIoId(item)
      return port ? `${port.direction === 'in' ? 'Input' : 'Output'} ${port.group} ${port.index}` : []
    }),
  )
  return names && ` ${what}: ${names}.`
}

/** Nobody waits for the rest of the scene before it any more: an input may keep the last band's gain and 48V. */
function neverArrivedNote(scene?: UnfinishedScene): string {
  if (!scene) return ''
  const { name, missing, effects } = scene
  const settings = missing === 1 ? 'One setting' : `${missing} settings`
  const stays = effects && [
    staysNote(['Stays open', effects.silenced]),
    staysNote(['48V stays on', effects.unpowered]),
    staysNote(['Gain stays', effects.gains]),
  ]
  const what = name === undefined ? 'the blank' : `“${name}”`
  return `${stays?.join('') ?? ''} ${settings} of ${what} before it never arrived.`
}

/** Somebody was pulling the singer's fader as the scene came: she would begin her song muted. */
function handsNote(keys: readonly ParamKey[] = []): string {
  const { values } = useConsoleStore.getState()
  const nameOf = (entity: EntityId) =>
    isStripId(entity) ? numberedName(values, entity) : `Mute group ${entity.replace('mgrp.', '')}`
  const left = keys.map((key) => {
    const name = nameOf(splitParamKey(key).entity)
    const { sendTarget } = accessRequestForParam(key)
    return { key, name: sendTarget ? `${name} in ${nameOf(sendTarget)}` : name }
  })
  const muted = left.filter(({ key }) => key.endsWith(`/${P.mute}`) && isOn(values[key])).map(({ name }) => name)
  const others = new Set(left.map(({ name }) => name).filter((name) => !muted.includes(name)))
  const note = (what: string, names: readonly string[]) =>
    names.length > 0 ? ` ${what}, being set by hand: ${someNames(names)}.` : ''
  return note('Stays muted', muted) + note('Stays as it is', [...others])
}

/** The singer's microphone may have no gain yet, though her channel is open. */
function preampsNote(strips: readonly StripId[]): string {
  const { values } = useConsoleStore.getState()
  const names = someNames(strips.map((strip) => numberedName(values, strip)))
  return names && ` Gain and 48V stay as they are at ${names}: others’ strips play the same inputs.`
}

function named(groups: readonly number[], one: string, many: string): string {
  const { values } = useConsoleStore.getState()
  const labels = groups.map((group) => {
    const name = givenMuteGroupName(values[paramKey(mgrpId(group), P.name)])
    return name ? `${group} “${name}”` : `${group}`
  })
  return labels.length === 1 ? `Mute group ${labels} ${one}` : `Mute groups ${labels.join(', ')} ${many}`
}

function reachNote(sections?: readonly SceneSection[]): string {
  const reach = recallReach(sections)
  return reach ? ` ${reach}` : ''
}

async function thenRefresh(answer: Promise<IpcResult<unknown>>): Promise<boolean> {
  if (!(await valueOrNotice(answer))) return false
  await sceneService.refresh()
  return true
}

/** The console no longer holds the local scene recalled last. */
const forgetRecalled = () => useSceneStore.getState().setLastRecalled(undefined)
