import type { SceneSummary } from '../../../../shared/domain/scenes'
import { formatDateAndTime } from '../../utils/dateAndTime'

export const hasNamesake = ({ id, name }: SceneSummary, scenes: readonly SceneSummary[]): boolean =>
  scenes.some((other) => other.id !== id && other.name.toLowerCase() === name.toLowerCase())

/** Only the time tells scenes of one name apart, and who saves a song again at once does it within the same minute. */
export const savedNote = (scene: SceneSummary, scenes: readonly SceneSummary[]): string | undefined =>
  hasNamesake(scene, scenes) ? `Saved ${formatDateAndTime(scene.updatedAt, 'medium')}` : undefined
