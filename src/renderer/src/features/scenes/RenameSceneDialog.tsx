/*
 * Asks for a new name for a scene and hands it on trimmed, once it is a usable name that differs
 * from the present one.
 */
import { useState } from 'react'
import type { SceneSummary } from '../../../../shared/domain/scenes'
import { FormDialog } from '../../components/controls/FormDialog'
import { SceneNameField, sceneNameFrom } from './SceneNameField'

interface RenameSceneDialogProps {
  scene: SceneSummary
  onCancel: () => void
  onSubmit: (name: string) => Promise<void>
}

export function RenameSceneDialog({ scene, onCancel, onSubmit }: RenameSceneDialogProps) {
  const [typed, setTyped] = useState(scene.name)
  // Undefined while the text is blank or too long. The trimmed name is compared, so a space added
  // after "Choir" is no new name.
  const name = sceneNameFrom(typed)
  return (
    <FormDialog
      title="Rename scene"
      submitLabel="Rename"
      valid={name !== undefined && name !== scene.name}
      onCancel={onCancel}
      onSubmit={async () => name && onSubmit(name)}
    >
      <SceneNameField label="New name" value={typed} onType={setTyped} onFocus={({ target }) => target.select()} />
    </FormDialog>
  )
}
