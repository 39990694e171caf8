import type { EntityId } from '../../../../shared/domain/entities'
import { linkedTarget } from '../../../../shared/domain/linkedDesk'
import type { RecallEffects, SceneSummary } from '../../../../shared/domain/scenes'
import { api } from '../../services/api'
import { OWN_MIX, recallReach } from '../../services/recallReach'
import { useConsoleStore } from '../../state/consoleStore'
import { useLinkedStore } from '../../state/linkedStore'
import { itemLabel } from '../pickers/paramItems'

/** Goes on after the question before a scene of this computer is recalled. */
export async function recallNotes(scene: SceneSummary, sections = scene.scope.sections): Promise<string> {
  const reach = recallReach()
  const own = reach ? ` It acts ${reach}; all else stays as it is.` : ''
  // In his own mix no recall can change anything that needs a warning.
  if (reach === OWN_MIX) return own
  const effects = await api().scenes.compare(scene.id, { ...scene.scope, sections })
  return savedElsewhere(scene) + own + (effects.ok ? effectsText(effects.value) : '')
}

/**
 * What differs now, by name: told of every song alike, nobody would read any more that this one brings back the microphone
 * that died, or the wedge that rang.
 */
export function effectsText(effects: RecallEffects): string {
  const { patched, phantom, gains, masters, mixes, opened, silenced, oscillators } = effects
  const changed = [
    ['the source of', patched],
    ['48V of', phantom],
    ['the gain of', gains],
    ['settings of', masters],
    ['what is sent to', mixes],
  ] as const
  const parts = changed.filter(([, items]) => items.length > 0).map(([what, items]) => `${what} ${names(items)}`)
  const also = parts.length > 0 ? ` It also changes ${parts.join('; ')}.` : ''
  const off = opened.length > 0 ? ` It switches off ${names(opened)}.` : ''
  const on = silenced.length > 0 ? ` It switches on ${names(silenced)}.` : ''
  const tone = oscillators.length > 0 ? ` It switches the oscillator on at ${names(oscillators)}.` : ''
  return tone + also + off + on
}

function names(items: readonly EntityId[]): string {
  const { values } = useConsoleStore.getState()
  const label = (item: EntityId) => itemLabel(item, values)
  if (items.length <= 3) return list.format(items.map(label))
  return list.format([...items.slice(0, 2).map(label), `${items.length - 2} more`])
}

const list = new Intl.ListFormat('en')

/** Both desks' scenes stand in one list: neither may take the other's place unnoticed. */
export function savedElsewhere({ consoleSerial: serial }: SceneSummary): string {
  const { settings, connection } = useLinkedStore.getState().state
  const isOfLinked = serial !== undefined && linkedTarget(settings) && connection.identity?.serial === serial
  return isOfLinked ? ` It was saved at ${settings.label}, the other desk.` : ''
}
