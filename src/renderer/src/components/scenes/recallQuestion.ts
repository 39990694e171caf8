import { ALT_SWITCH } from '../../../../shared/domain/altSources'
import { type EntityId, isInputStrip, isStripId } from '../../../../shared/domain/entities'
import { savedElsewhere } from '../../../../shared/domain/linkedDesk'
import { isOn, P, paramKey } from '../../../../shared/domain/params'
import type { RecallEffects, RecallForecast, RecallLeaves, SceneSummary } from '../../../../shared/domain/scenes'
import { api } from '../../services/api'
import { OWN_MIX, recallReach, soloNote, whatStays } from '../../services/recallReach'
import { useConnectionStore } from '../../state/connectionStore'
import { getParam, useConsoleStore } from '../../state/consoleStore'
import { useLinkedStore } from '../../state/linkedStore'
import type { ConfirmRequest, Effect } from '../controls/confirm'
import { itemLabel } from '../pickers/paramItems'
import { whichNote } from './namesakes'

interface RecallQuestion extends Pick<ConfirmRequest, 'message' | 'effects' | 'latestEffects' | 'isStillTrue'> {
  /** For the recall after a yes: between the two somebody may have muted the singer. */
  comparedAt?: () => number | undefined
}

/** The question before a scene of this computer is recalled, with what it brings besides the mix of the inputs. */
export async function recallQuestion(
  question: string,
  scene: SceneSummary,
  sections = scene.scope.sections,
): Promise<RecallQuestion> {
  const reach = recallReach(sections)
  const message = `${question}${whichNote(scene)}${elsewhereNote(scene)}${reach ? ` It acts ${reach}.` : ''}${altNote()}${soloNote()}`
  const compare = () => api().scenes.compare(scene.id, { ...scene.scope, sections })
  const first = await compare()
  // In his own mix no recall can change anything else that needs a warning. But somebody may have muted it.
  if (reach === OWN_MIX) return { message, effects: first.ok ? listed(staying(first.value.leaves)) : [] }
  /** What the question says now, and what it said before that. */
  let told = first.ok ? [first.value] : []
  let comparedAt: number | undefined
  return {
    message,
    effects: told.flatMap(effectsOf),
    latestEffects: async () => {
      const now = await compare()
      if (!now.ok) return undefined
      told = [...told.slice(-1), now.value]
      return effectsOf(now.value)
    },
    isStillTrue: async () => {
      const now = await compare()
      comparedAt = now.ok ? now.value.comparedAt : undefined
      // What has only just appeared in it nobody has read.
      const [read] = told
      const isTrue = !read || !now.ok || !undoesMore(now.value, read)
      // It is asked anew.
      if (!isTrue) told = [now.value]
      return isTrue
    },
    comparedAt: () => comparedAt,
  }
}

/** What is left of a scene that a console holds only in part. */
export async function finishingEffects(): Promise<Effect[] | undefined> {
  const scene = await api().scenes.getUnfinished()
  return scene.ok && scene.value?.effects ? effectsOf(scene.value.effects) : undefined
}

/**
 * A colleague patches the next band while the question stands open, or opens the pastor's microphone: it would be dead, and
 * nobody was told. Nor may a yes open one that he has just muted. What he fades, or mutes by a group, it may: many take the
 * last song out that way before they give it.
 */
const undoesMore = (now: RecallEffects, asked: RecallEffects): boolean =>
  (['patched', 'powered', 'unpowered', 'oscillators', 'silenced', 'offMains', 'opened'] as const).some((what) =>
    now[what].some((each) => !asked[what].includes(each) && (what !== 'opened' || isMutedInput(each))),
  )

const isMutedInput = (each: EntityId) => isStripId(each) && isInputStrip(each) && isOn(getParam(paramKey(each, P.mute)))

/**
 * What differs now, by name: told of every song alike, nobody would read any more that this one brings back the microphone
 * that died, or the wedge that rang.
 */
function effectsOf({
  oscillators,
  opened,
  silenced,
  emptied,
  toMains,
  offMains,
  raised,
  raisedUnheard,
  lowered,
  straight,
  panned,
  regrouped,
  equalized,
  dynamics,
  inserts,
  renamed,
  masters,
  patched,
  gains,
  powered,
  unpowered,
  leftPowered,
  mixes,
  leaves,
  leavesOthers,
}: RecallEffects & Partial<RecallForecast>): Effect[] {
  const isDca = (strip: EntityId) => strip.startsWith('dca.')
  const isOutput = (item: EntityId) => item.startsWith('out.')
  const effects = listed([
    ['Oscillator on', oscillators],
    ...staying(leaves),
    // The one that nobody wants is outside of the bank on screen, at the end of the list.
    ['Opens', groupsFirst(opened), MICROPHONES_NAMED],
    ['Plays an input past every mute', straight],
    // On its wedge it plays already.
    ['Into the mains', toMains, MICROPHONES_NAMED],
    ['Silences', groupsFirst(silenced), MICROPHONES_NAMED],
    ['Out of the mains', offMains, MICROPHONES_NAMED],
    ['Nothing left in', emptied, MICROPHONES_NAMED],
    ['Raises', groupsFirst(raised), MICROPHONES_NAMED],
    // Pulled down since it whistled, or was too loud.
    ['Louder once opened', raisedUnheard, MICROPHONES_NAMED],
    ['Lowers', groupsFirst(lowered)],
    ['Pans', panned],
    ['Changes members of', regrouped],
    ['Masters', paFirst(masters.filter((strip) => !isDca(strip)))],
    ['DCAs', masters.filter(isDca)],
    ['EQ', paFirst(equalized)],
    ['Gate, compressor', paFirst(dynamics)],
    ['Inserts', paFirst(inserts)],
    // Behind a changeover's inputs nobody would see the delay towers fall silent.
    ['Outputs', patched.filter(isOutput)],
    ['Source', patched.filter((item) => !isOutput(item))],
    ['Gain', gains],
    ['48V on', powered],
    ['48V off', unpowered],
    ['48V stays on', leftPowered],
    ['Changes sends to', paFirst(mixes)],
    ['Names', renamed],
  ])
  // A volunteer expects the whole service back, and the pastor's microphone isn't his.
  return leavesOthers ? [...effects, OTHERS_STAY] : effects
}

type Found = readonly [what: string, items: readonly EntityId[], most?: number]

const staying = (leaves?: RecallLeaves): Found[] =>
  whatStays(leaves).map(([what, items]) => [what, groupsFirst(items), MICROPHONES_NAMED])

const listed = (found: readonly Found[]): Effect[] =>
  found.flatMap(([what, items, most]) => (items.length > 0 ? [{ what, where: names(items, most) }] : []))

const OTHERS_STAY: Effect = { what: 'Other microphones', where: 'Stay muted or open as they are' }

const firstOf = (isFirst: (item: EntityId) => boolean) => (items: readonly EntityId[]) => [
  ...items.filter(isFirst),
  ...items.filter((item) => !isFirst(item)),
]
/** Behind a dozen buses nobody would see the PA, and behind as many microphones no group. */
const paFirst = firstOf((item) => item.startsWith('main.'))
const groupsFirst = firstOf((item) => /^(mgrp|dca|main|mtx)\./.test(item))

const MICROPHONES_NAMED = 12

function names(items: readonly EntityId[], most = 3): string {
  const { values } = useConsoleStore.getState()
  const named = items.length > most ? most - 1 : most
  const labels = items.slice(0, named).map((item) => itemLabel(item, values))
  if (items.length > most) labels.push(`${items.length - named} more`)
  // Each stays in one piece at a line's end.
  return labels.map((label) => label.replaceAll(' ', '\u00a0')).join(', ')
}

/** The band would start, and nobody hear its microphones: no scene switches that back. */
const altNote = () =>
  isOn(useConsoleStore.getState().values[ALT_SWITCH])
    ? ' All channels stay on alt source: live inputs aren’t heard.'
    : ''

/** Neither desk's scene may take the place of the other's unnoticed. */
export function elsewhereNote(scene: SceneSummary): string {
  const here = useConnectionStore.getState().connection.identity?.serial
  const place = savedElsewhere(scene, useLinkedStore.getState().state, here)
  return place ? ` It was saved at ${place}.` : ''
}
