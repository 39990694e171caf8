import type { EntityId } from '../../../../shared/domain/entities'
import { linkedTarget } from '../../../../shared/domain/linkedDesk'
import type { RecallEffects, SceneSummary } from '../../../../shared/domain/scenes'
import { api } from '../../services/api'
import { OWN_MIX, recallReach } from '../../services/recallReach'
import { useConsoleStore } from '../../state/consoleStore'
import { useLinkedStore } from '../../state/linkedStore'
import type { ConfirmRequest, Effect } from '../controls/confirm'
import { itemLabel } from '../pickers/paramItems'

/** The question before a scene of this computer is recalled, with what it brings besides the mix of the inputs. */
export async function recallQuestion(
  question: string,
  scene: SceneSummary,
  sections = scene.scope.sections,
): Promise<Pick<ConfirmRequest, 'message' | 'effects' | 'latestEffects' | 'isStillTrue'>> {
  const reach = recallReach()
  const own = reach ? ` It acts ${reach}.` : ''
  // In his own mix no recall can change anything that needs a warning.
  if (reach === OWN_MIX) return { message: question + own }
  const compare = () => api().scenes.compare(scene.id, { ...scene.scope, sections })
  const first = await compare()
  /** What the question says now, and what it said before that. */
  let told = first.ok ? [first.value] : []
  return {
    message: question + savedElsewhere(scene) + own,
    effects: told.flatMap(effectsOf),
    latestEffects: async () => {
      const now = await compare()
      if (!now.ok) return undefined
      told = [...told.slice(-1), now.value]
      return effectsOf(now.value)
    },
    isStillTrue: async () => {
      const now = await compare()
      // What has only just appeared in it nobody has read.
      const [read] = told
      return !read || !now.ok || !undoesMore(now.value, read)
    },
  }
}

/** A colleague patches the next band while the question stands open: its microphones would be dead, and nobody was told. */
const undoesMore = (now: RecallEffects, asked: RecallEffects): boolean =>
  (['patched', 'phantom', 'oscillators'] as const).some((what) => now[what].some((each) => !asked[what].includes(each)))

/**
 * What differs now, by name: told of every song alike, nobody would read any more that this one brings back the microphone
 * that died, or the wedge that rang.
 */
function effectsOf({
  oscillators,
  opened,
  silenced,
  regrouped,
  equalized,
  renamed,
  masters,
  patched,
  gains,
  phantom,
  mixes,
}: RecallEffects): Effect[] {
  const isDca = (strip: EntityId) => strip.startsWith('dca.')
  const isOutput = (item: EntityId) => item.startsWith('out.')
  const found: [what: string, items: readonly EntityId[]][] = [
    ['Oscillator on', oscillators],
    ['Opens', groupsFirst(opened)],
    ['Silences', groupsFirst(silenced)],
    ['Members of', regrouped],
    ['Masters', paFirst(masters.filter((strip) => !isDca(strip)))],
    ['DCAs', masters.filter(isDca)],
    ['EQ', equalized],
    // Behind a changeover's inputs nobody would see the delay towers fall silent.
    ['Outputs', patched.filter(isOutput)],
    ['Source', patched.filter((item) => !isOutput(item))],
    ['Gain', gains],
    ['48V', phantom],
    ['Sends to', paFirst(mixes)],
    ['Names', renamed],
  ]
  return found.flatMap(([what, items]) => (items.length > 0 ? [{ what, where: names(items) }] : []))
}

const firstOf = (isFirst: (item: EntityId) => boolean) => (items: readonly EntityId[]) => [
  ...items.filter(isFirst),
  ...items.filter((item) => !isFirst(item)),
]
/** Behind a dozen buses nobody would see the PA, and behind as many microphones no group. */
const paFirst = firstOf((item) => item.startsWith('main.'))
const groupsFirst = firstOf((item) => /^(mgrp|dca)\./.test(item))

function names(items: readonly EntityId[]): string {
  const { values } = useConsoleStore.getState()
  const labels = items.slice(0, items.length > 3 ? 2 : 3).map((item) => itemLabel(item, values))
  if (items.length > 3) labels.push(`${items.length - 2} more`)
  // Each stays in one piece at a line's end.
  return labels.map((label) => label.replaceAll(' ', '\u00a0')).join(', ')
}

/** Both desks' scenes stand in one list: neither may take the other's place unnoticed. */
export function savedElsewhere({ consoleSerial: serial }: SceneSummary): string {
  const { settings, connection } = useLinkedStore.getState().state
  const isOfLinked = serial !== undefined && linkedTarget(settings) && connection.identity?.serial === serial
  return isOfLinked ? ` It was saved at ${settings.label}, the other desk.` : ''
}
