import type { SceneSummary } from '../../../../shared/domain/scenes'
import { formatDateAndTime, type TimeStyle } from '../../utils/dateAndTime'

const byName = new Intl.Collator(undefined, { numeric: true, sensitivity: 'base' })

/** The scenes whose name or notes hold the text, by name: "Scene 2" before "Scene 10". */
export function filterScenes(scenes: readonly SceneSummary[], query: string): SceneSummary[] {
  const wanted = query.trim().toLowerCase()
  const holds = (text = '') => text.toLowerCase().includes(wanted)
  return scenes.filter(({ name, notes }) => holds(name) || holds(notes)).sort((a, b) => byName.compare(a.name, b.name))
}

/** `ms` since 1970. */
export const formatSceneTime = (ms: number, time?: TimeStyle): string => (ms > 0 ? formatDateAndTime(ms, time) : '—')
