import { buttonsNote } from '../../components/layout/buttonsNote'
import { api } from '../../services/api'

/** Names the layouts that have a button for a scene, those of other profiles too. */
export async function layoutButtonsNote(sceneId: string): Promise<string> {
  const found = await api().profiles.getLayoutsWith(sceneId)
  return found.ok ? found.value.map(({ profile, layouts }) => buttonsNote('layout', layouts, profile)).join('') : ''
}
