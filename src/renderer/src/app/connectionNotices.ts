import type { ConnectionState } from '../../../shared/domain/connection'
import { isSameDesk } from '../../../shared/domain/console'
import { type StripId, stripDefaultLabel } from '../../../shared/domain/entities'
import { heardDb, isInaudible } from '../../../shared/domain/groupSilence'
import { type LinkedDeskState, labelBesideLinked, linkedTarget } from '../../../shared/domain/linkedDesk'
import { isOn, P, type ParamChange, paramKey, splitParamKey } from '../../../shared/domain/params'
import { isSwitched } from '../../../shared/domain/switches'
import { sameValue } from '../../../shared/utils/sameValue'
import { itemsLabel } from '../components/pickers/paramItems'
import { notify } from '../services/notices'
import { isAnswering, lostDeskText, useConnectionStore } from '../state/connectionStore'
import { getParam, useConsoleStore } from '../state/consoleStore'
import { linkedUnreadAdvice, useLinkedStore } from '../state/linkedStore'
import { silentMetersText } from '../state/meterStore'
import { reportedChanges } from '../state/reportedChanges'
import { useSessionStore } from '../state/sessionStore'
import { isMutedNow, isSilentNow } from '../state/shownLost'
import { isTablet } from '../state/tabletMode'
import { type LostChange, useUiStore } from '../state/uiStore'

/** The linked desk stopped answering and was given up on. Of the one in control a banner says so. */
export function announceLost(previous: ConnectionState, next: ConnectionState): void {
  if (previous.status === 'reconnecting' && next.status === 'disconnected' && next.lastError) {
    notify('warning', lostDeskText(next.lastError, managesConnection()))
  }
}

/** Control has gone to another desk, and its page looks the same: the next pull would be meant for the one before. */
export function announceDesk({ identity }: ConnectionState): void {
  const label = labelBesideLinked(useLinkedStore.getState().state.settings)
  // With one desk at a time, whoever connects the computer to another knows of it.
  if (!label && !isTablet()) return
  notify('warning', `This page now controls ${label || identity?.name || 'another desk'}.`)
}

export function announceLinkedUnread(previous: ConnectionState, next: ConnectionState, label: string): void {
  if (!next.readIncomplete || previous.readIncomplete) return
  notify(
    'warning',
    `Part of ${label || 'the linked desk'} could not be read, so what is sent to it may rest on out-of-date values. ${linkedUnreadAdvice(managesConnection())}`,
  )
}

const managesConnection = () => !isTablet() && useSessionStore.getState().can({ capability: 'connection.manage' })

/** Once, wherever the engineer looks at meters. A console that has gone itself is told of otherwise. */
export function announceSilentMeters(wasSilent: boolean, isSilent: boolean): void {
  if (isSilent && !wasSilent && isAnswering(useConnectionStore.getState().connection))
    notify('warning', silentMetersText())
}

const CLEARLY_LOUDER_DB = 6

const TALK_TO_MAIN = /^sys\/talk\.(.)\.(main\.\d)$/

/**
 * A musician may choose where the talkback goes, and the next word that is meant for a singer would be heard by the hall. Who
 * has just chosen it on this page, or stands at the desk, knows it.
 */
export function announceTalkToMains(changes: readonly ParamChange[], isByPage: boolean): void {
  const { canWrite } = useSessionStore.getState()
  for (const { key, value } of changes) {
    const [, talk, main] = TALK_TO_MAIN.exec(key) ?? []
    if (!main || !isOn(value) || getParam(key) === undefined || isOn(getParam(key))) continue
    const isOwn = reportedChanges.setMsAgo(key) < OWN_MS && isOn(reportedChanges.lastSetTo(key))
    if (isOwn || !canWrite(paramKey(main as StripId, P.mute))) continue
    const label = stripDefaultLabel(main as StripId)
    const told = `Somebody has sent talkback ${talk} to ${label}, too.`
    if (isByPage) notify('error', told, { leftAs: 'unknown', held: [{ key, value }] })
    else notify('warning', told)
  }
}

export function withdrawTalk(): void {
  const { dismiss, notifications } = useUiStore.getState()
  for (const { id, lost } of notifications)
    if (lost?.held.some(({ key, value }) => TALK_TO_MAIN.test(key) && !sameValue(getParam(key), value))) dismiss(id)
}

/** So long the console's word of an own change may take. */
const OWN_MS = 3000

/** The last one is read first. */
const LEFT_AS = ['muted', 'as loud as before', 'open'] as const

/**
 * The computer takes back what the console has never confirmed. Whoever has just muted what whistles looks at the stage, not
 * at the button.
 */
export function announceUnconfirmed(changes: readonly ParamChange[], meant = getParam): void {
  const { canWrite } = useSessionStore.getState()
  const isMuted = ({ key, value }: ParamChange) => splitParamKey(key).path === P.mute && isOn(value)
  const muted = new Set(changes.filter(isMuted).map(({ key }) => key))
  const isLost = ({ key, value }: ParamChange) => {
    const { entity, path } = splitParamKey(key)
    if (path === P.mute) return isSwitched(meant(key), value) && canWrite(key)
    const isPulledDown = path === P.fader && heardDb(value) - heardDb(meant(key) ?? value) >= CLEARLY_LOUDER_DB
    const mute = paramKey(entity, P.mute)
    return isPulledDown && !isOn(meant(mute)) && !muted.has(mute) && canWrite(key)
  }
  const leftAs = (change: ParamChange) => {
    if (isMuted(change)) return 'muted'
    const { key } = change
    return splitParamKey(key).path === P.mute || isInaudible(meant(key)) ? 'open' : 'as loud as before'
  }
  const lost = changes.filter(isLost)
  // A musician's pull on a send goes back as well.
  const told = new Set(lost.map(({ key }) => splitParamKey(key).entity))
  // What the console held already can't be set anew, and the notice would never go.
  const isMissed = ({ key, value }: ParamChange) =>
    !told.has(splitParamKey(key).entity) && !sameValue(getParam(key), value)
  const own = ownChanges(changes.filter(isMissed))
  if (own.length > 0) notify('error', `${itemsOf(own)}: the console has not confirmed your last change.`, { held: own })
  for (const state of LEFT_AS) {
    const held = lost.filter((change) => leftAs(change) === state)
    if (held.length === 0) continue
    // It may have arrived all the same, and only the console's word got lost.
    const message = `${itemsOf(held)} may still be ${state}: the console has not confirmed the change.`
    notify('error', message, { leftAs: state, held })
  }
}

/** Whoever has recalled a scene believes the microphones closed that it should have closed. */
export function announceLostOfScene(changes: readonly ParamChange[]): void {
  reportedChanges.flush()
  // Otherwise they are only taken back, and the console is still silent.
  const isSaidByConsole = changes.every(({ key, value }) => sameValue(getParam(key), value))
  announceUnconfirmed(changes, reportedChanges.meantByScene)
  if (isSaidByConsole) followLost({ isBack: true })
}

interface FollowLostOptions {
  isBack?: boolean
  /** What a scene has just set, perhaps to what it was: its microphones are open or muted on purpose. */
  byScene?: readonly ParamChange[]
}

/**
 * Somebody has set anew what was told as lost. Or the console is back: then whoever has pressed learns in the same place how
 * it stands there.
 */
export function followLost({ isBack = false, byScene = [] }: FollowLostOptions = {}): void {
  const { values } = useConsoleStore.getState()
  const { dismiss, notifications } = useUiStore.getState()
  for (const leftAs of [undefined, ...LEFT_AS]) {
    const told = notifications.filter(({ lost }) => lost && lost.leftAs === leftAs)
    const all = told.flatMap(({ lost }) => lost?.held ?? [])
    const held = [...new Map(all.map((change) => [change.key, change])).values()]
    const isTooLoud = leftAs && leftAs !== 'muted'
    const toldMsAgo = performance.now() - Math.max(...told.map(({ at }) => at))
    // Perhaps to what it was, as the Stop of a tone does. While the console was away, that was in vain.
    const isSetSince = ({ key }: ParamChange) => !leftAs && !isBack && reportedChanges.setMsAgo(key) < toldMsAgo
    // A fader or a group that silences the strip for a moment doesn't make good what was pressed; its own MUTE does.
    const isLeft = (change: ParamChange) =>
      sameValue(values[change.key], change.value) &&
      !isSetSince(change) &&
      !byScene.some(({ key }) => key === change.key) &&
      !(isTooLoud && isOn(values[paramKey(splitParamKey(change.key).entity, P.mute)]))
    const left = held.filter(isLeft)
    if (!isBack && left.length === held.length) continue
    for (const { id } of told) dismiss(id)
    const done = held.filter((change) => !isLeft(change))
    if (isBack && leftAs && done[0]) {
      const isNow = isMutedNow(values, done[0]) ? 'muted' : isTooLoud ? 'turned down' : 'open'
      notify('success', `${itemsOf(done)} ${are(done)} ${isNow}.`, { leftAs, held: [] })
    }
    // Those that a group silences for the moment are told of once it lets them through.
    const silent = isTooLoud ? left.filter((change) => isSilentNow(values, change)) : []
    for (const part of [silent, left.filter((change) => !silent.includes(change))])
      if (part.length > 0) notify('error', lostText(part, leftAs), { leftAs, held: part })
  }
}

function lostText(held: readonly ParamChange[], leftAs?: LostChange['leftAs']): string {
  if (!leftAs) return `${itemsOf(held)}: the console has not taken your last change. Set it again.`
  const left = `${itemsOf(held)} ${are(held)} still ${leftAs}`
  // Also after a cough, where somebody else has muted it: nobody had asked the console for anything.
  if (leftAs !== 'muted') return `${left}: the console has not taken the change.`
  if (!held.some(isTooLoudForScene)) return `${left}. Press MUTE to open.`
  return `${left}. Recall the scene again: opened now, ${held.length === 1 ? 'it' : 'some'} would be too loud.`
}

/** The scene should have opened it, and turned it down: somebody had pushed it until it whistled. */
function isTooLoudForScene({ key }: ParamChange): boolean {
  const { meantByScene } = reportedChanges
  const fader = paramKey(splitParamKey(key).entity, P.fader)
  const [now, meant] = [getParam(fader), meantByScene(fader)]
  const isOfScene = !isOn(meantByScene(key)) && isOn(getParam(key))
  return isOfScene && now !== undefined && heardDb(now) - heardDb(meant ?? now) >= CLEARLY_LOUDER_DB
}

const are = ({ length }: readonly ParamChange[]) => (length === 1 ? 'is' : 'are')

/** The network was away for a moment: what has come too late no longer makes anything louder. */
export const announceLate = (changes: readonly ParamChange[]): void => announceNotTaken(ownChanges(changes))

export function announceNotTaken(held: readonly ParamChange[]): void {
  if (held.length > 0) notify('error', lostText(held), { held })
}

/** Longer than a console can be away before the link counts as lost. */
const OWN_CHANGE_MS = 10_000

/**
 * Those that this window itself has set, and to something else than the console holds: what a scene or another hand has lost
 * since would be set a second time by whoever had his change taken.
 */
const ownChanges = (changes: readonly ParamChange[]): ParamChange[] =>
  changes.filter(
    ({ key, value }) =>
      reportedChanges.setMsAgo(key) < OWN_CHANGE_MS && !sameValue(reportedChanges.lastSetTo(key), value),
  )

function itemsOf(changes: readonly ParamChange[]): string {
  const entities = new Set(changes.map(({ key }) => splitParamKey(key).entity))
  return itemsLabel([...entities], useConsoleStore.getState().values)
}

/** Under another address it is known for the desk in control only once it answers, and is then unlinked without a word. */
export function announceSameDesk(previous: LinkedDeskState, next: LinkedDeskState): void {
  const { target, identity } = useConnectionStore.getState().connection
  const linked = linkedTarget(previous.settings)
  if (!linked || linkedTarget(next.settings) || isSameDesk(linked, target)) return
  if (identity?.serial && identity.serial === next.connection.identity?.serial) {
    notify('warning', 'That is the desk the app is connected to: link the other one')
  }
}
