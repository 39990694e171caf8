/*
 * Collects name, notes and sections for a scene that is saved, either as a new one or in place of
 * an existing one. The scene to overwrite fills in the fields at the start and decides title,
 * colour and warnings. What is typed stays in local state, and the values derived from it are
 * worked out afresh on each render. On submit the name is confirmed first, and only then do the
 * values go to the caller.
 */
import Alert from '@mui/material/Alert'
import DialogContentText from '@mui/material/DialogContentText'
import TextField from '@mui/material/TextField'
import Typography from '@mui/material/Typography'
import { useState } from 'react'
import { stripDefaultLabel } from '../../../../shared/domain/entities'
import { SCENE_SECTIONS, type SceneScope, type SceneSection, type SceneSummary } from '../../../../shared/domain/scenes'
import { FormDialog } from '../../components/controls/FormDialog'
import { useIsStillMeant } from '../../components/scenes/heldScene'
import { InputNamesNote } from '../../components/scenes/InputNamesNote'
import { OthersSavedNote } from '../../components/scenes/OthersSavedNote'
import { SavedMutesNote } from '../../components/scenes/SavedMutesNote'
import { snippetNotes, takenName } from '../../components/scenes/snippets'
import { UnfinishedNote } from '../../components/scenes/UnfinishedNote'
import { sectionNames } from '../../utils/sceneSections'
import { SceneNameField, sceneNameFrom } from './SceneNameField'
import { SceneScopeChooser } from './SceneScopeChooser'

/**
 * Longer input is cut off while typing, and the counter below the field shows the same limit.
 */
const NOTES_MAX = 500

export interface SaveSceneValues {
  name: string
  notes: string
  sections: SceneSection[]
}

interface SaveSceneDialogProps {
  /** The scene that is replaced. */
  overwrite?: SceneSummary | undefined
  /**
   * They serve only for the hint at the name field: a name that is taken doesn't make the form
   * invalid.
   */
  existingNames: readonly string[]
  onCancel: () => void
  onSubmit: (values: SaveSceneValues) => Promise<void>
}

export function SaveSceneDialog({ overwrite, existingNames, onCancel, onSubmit }: SaveSceneDialogProps) {
  // The scene is read only when the dialog mounts. If another one were passed to an open dialog,
  // the fields would keep the text of the first.
  const [typed, setTyped] = useState(overwrite?.name ?? '')
  const [notes, setNotes] = useState(overwrite?.notes ?? '')
  // With all of them one microphone's scene would bring effects back that everybody hears.
  const first = overwrite && overwrite.scope.strips !== 'all' ? overwrite.scope.sections : SCENE_SECTIONS
  // A copy, because the chosen sections are a mutable array while the full list is shared by the
  // whole program.
  const [sections, setSections] = useState<SceneSection[]>([...first])
  // Fixed by the scene that is replaced and not open to choice here. A new scene covers all
  // strips.
  const strips = overwrite?.scope.strips ?? 'all'
  // Who ticks one section to bring it up to date would find the scene without its mix.
  const lost = overwrite?.scope.sections.filter((section) => !sections.includes(section)) ?? []
  const isStillMeant = useIsStillMeant()
  const name = sceneNameFrom(typed)
  // What a quick save wrote of the old content is not true of the new.
  const isOldContent = overwrite !== undefined && notes === snippetNotes(overwrite.scope)
  // The comparison uses the notes as they stand in the field, so a single edit makes them the
  // user's own, and they are then stored trimmed. Untouched quick-save notes are written anew for
  // the sections ticked now.
  const newNotes = isOldContent ? snippetNotes({ sections, strips: overwrite.scope.strips }) : notes.trim()
  // Keeping the name while overwriting is no clash. A new scene has no former name, so its name is
  // looked up whatever it is.
  const taken = typed.trim() !== overwrite?.name ? takenName(typed.trim(), existingNames) : undefined

  return (
    <FormDialog
      title={overwrite ? `Overwrite “${overwrite.name}”` : 'Save new scene'}
      submitLabel={overwrite ? 'Overwrite' : 'Save scene'}
      busyLabel="Saving…"
      color={overwrite ? 'warning' : 'primary'}
      width="sm"
      unsaved={notes !== (overwrite?.notes ?? '')}
      valid={name !== undefined && sections.length > 0}
      onCancel={onCancel}
      onSubmit={async () => name && (await isStillMeant(name)) && onSubmit({ name, notes: newNotes, sections })}
    >
      {overwrite && (
        <DialogContentText sx={{ mb: 2 }}>
          The scene will be replaced with the console’s current state for the sections selected below.
          {heldOnly(overwrite.scope)}
        </DialogContentText>
      )}
      <SceneNameField label="Scene name" required value={typed} onType={setTyped} hint={taken} />
      <TextField
        label="Notes"
        fullWidth
        multiline
        minRows={2}
        maxRows={6}
        margin="dense"
        value={notes}
        onChange={({ target }) => setNotes(target.value.slice(0, NOTES_MAX))}
        helperText={`${notes.length}/${NOTES_MAX}`}
      />
      <Typography variant="subtitle2" sx={{ mt: 2 }}>
        Sections to store
      </Typography>
      <SceneScopeChooser value={sections} onChange={setSections} label="Sections to store" />
      {strips === 'all' && <InputNamesNote sections={sections} />}
      {lost.length > 0 && (
        <Alert severity="warning" sx={{ my: 1 }}>
          It then no longer holds: {sectionNames(lost)}.
        </Alert>
      )}
      <UnfinishedNote />
      <OthersSavedNote sections={sections} strips={strips} />
      {strips === 'all' && <SavedMutesNote sections={sections} />}
      {sections.length === 0 && (
        <Typography variant="body2" color="error" role="alert">
          Select at least one section.
        </Typography>
      )}
    </FormDialog>
  )
}

/** Otherwise a snippet of one mix would turn into a whole scene unnoticed. */
function heldOnly({ sections, strips }: SceneScope): string {
  // Equal counts stand for the complete set here, which holds as long as a scope lists no section
  // twice.
  const isWhole = strips === 'all' && sections.length === SCENE_SECTIONS.length
  // False for all strips and an empty string for an empty list. Both skip the sentence about
  // strips below.
  const names = strips !== 'all' && strips.map(stripDefaultLabel).join(', ')
  // Starts with a space because it follows directly on the dialog's first sentence.
  const held = ` So far it holds only: ${sectionNames(sections)}`
  if (names) return `${held} of ${names}. It stays with ${names}.`
  return isWhole ? '' : `${held}.`
}
