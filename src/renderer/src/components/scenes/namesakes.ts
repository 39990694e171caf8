import type { SceneSummary } from '../../../../shared/domain/scenes'
import { useSceneStore } from '../../state/sceneStore'
import { formatDateAndTime } from '../../utils/dateAndTime'

export const hasNamesake = ({ id, name }: SceneSummary, scenes: readonly SceneSummary[]): boolean =>
  scenes.some((other) => other.id !== id && other.name.toLowerCase() === name.toLowerCase())

/** Only the time tells scenes of one name apart, and who saves a song again at once does it within the same minute. */
export const changedNote = (scene: SceneSummary, scenes: readonly SceneSummary[]): string | undefined =>
  hasNamesake(scene, scenes) ? `Changed ${formatDateAndTime(scene.updatedAt, 'medium')}` : undefined

/** Its notes, which say if it is only a part, and among others of its name also when it was changed. */
export const aboutScene = (scene: SceneSummary, scenes: readonly SceneSummary[]): string =>
  [scene.notes, changedNote(scene, scenes)].filter(Boolean).join(' · ')

/** For a question: the newest of them comes first in the list, so the whole song may stand where its snippet stood. */
export function whichNote(scene: SceneSummary): string {
  const { scenes } = useSceneStore.getState()
  return hasNamesake(scene, scenes) ? ` Another scene has this name, too. This one: ${aboutScene(scene, scenes)}.` : ''
}
