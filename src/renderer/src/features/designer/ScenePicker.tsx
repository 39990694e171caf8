/*
 * Lets the user choose one of the stored scenes by id, or none. The list and its loading flag come
 * from the scene store, while the chosen id belongs to the parent.
 */
import { ChoiceField } from '../../components/controls/ChoiceField'
import { changedNote } from '../../components/scenes/namesakes'
import { useFreshScenes } from '../../services/useFreshScenes'
import { useSceneStore } from '../../state/sceneStore'
import { hostNoun } from '../../state/tabletMode'

interface ScenePickerProps {
  /** Empty for none. */
  value: string
  onChange: (sceneId: string) => void
}

export function ScenePicker({ value, onChange }: ScenePickerProps) {
  const scenes = useSceneStore((store) => store.scenes)
  const loading = useSceneStore((store) => store.loading)
  useFreshScenes()

  // A stored id may match no scene in the list, for instance while it is loading. It then gets an
  // entry of its own, so the field shows the id instead of seeming empty and the choice is kept.
  const isUnknown = value !== '' && !scenes.some(({ id }) => id === value)
  return (
    <ChoiceField
      label="Scene"
      value={value}
      choices={[
        { value: '', label: 'None' },
        ...(isUnknown ? [{ value, label: `Unknown scene (${value})` }] : []),
        ...scenes.map((scene) => ({
          value: scene.id,
          label: scene.name,
          note: [scene.source, changedNote(scene, scenes)].filter(Boolean).join(' · '),
        })),
      ]}
      onChange={onChange}
      helperText={helperText(loading, scenes.length)}
    />
  )
}

/**
 * Loading is checked first, as an empty list means nothing until it has finished.
 */
function helperText(loading: boolean, count: number): string | undefined {
  if (loading) return 'Loading scenes…'
  if (count === 0) return 'No scenes saved yet — create them on the Scenes page'
  return `Scenes on this ${hostNoun()}. The console’s own cues are on the mixer and under Scenes → Console library.`
}
