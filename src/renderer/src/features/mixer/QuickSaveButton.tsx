/*
 * Puts a save button on the mixer that opens a small form for a name, the sections to keep and
 * whether all strips or just the selected one go in. The form holds the draft and hands name and
 * choice to the button's component, which turns them into a scope, calls saveScene and closes the
 * popover on success. The choice saved last is kept at module level together with its user, and
 * the next form starts from it. Names still being saved are kept there too, so that a new form can
 * steer clear of them.
 */
import SaveIcon from '@mui/icons-material/Save'
import Button from '@mui/material/Button'
import Chip from '@mui/material/Chip'
import Popover from '@mui/material/Popover'
import { styled } from '@mui/material/styles'
import TextField from '@mui/material/TextField'
import ToggleButton from '@mui/material/ToggleButton'
import ToggleButtonGroup from '@mui/material/ToggleButtonGroup'
import Tooltip from '@mui/material/Tooltip'
import Typography from '@mui/material/Typography'
import { type FormEvent, useState } from 'react'
import { type StripId, stripDefaultLabel, stripKindOf } from '../../../../shared/domain/entities'
import { SCENE_SECTIONS, type SceneScope } from '../../../../shared/domain/scenes'
import { IconAction } from '../../components/controls/IconAction'
import { useWorking } from '../../components/controls/useWorking'
import { useIsStillMeant } from '../../components/scenes/heldScene'
import { InputNamesNote } from '../../components/scenes/InputNamesNote'
import { OthersSavedNote } from '../../components/scenes/OthersSavedNote'
import { SavedMutesNote } from '../../components/scenes/SavedMutesNote'
import { saveScene } from '../../components/scenes/saveScene'
import { nextSnippetName, snippetNotes, takenName } from '../../components/scenes/snippets'
import { UnfinishedNote } from '../../components/scenes/UnfinishedNote'
import { useConnectionStore } from '../../state/connectionStore'
import { useSceneStore } from '../../state/sceneStore'
import { useCan } from '../../state/selectors'
import { signedInAs, useSessionStore } from '../../state/sessionStore'
import { useUiStore } from '../../state/uiStore'
import { ink } from '../../theme/ink'
import { SCENE_SECTION_LABELS } from '../../utils/sceneSections'
import { type Choice, forStrips, NOTHING_SAVED, offered, remembered, sectionsOf, toggled } from './quickSaveChoice'

/**
 * Measured without the spaces around the name: 64 characters pass, 65 lock the Save button and
 * show the message.
 */
const NAME_MAX = 64

/** What the same user saved last in this window is offered again. The next one presses Enter, and means the levels. */
let last = { user: undefined as string | undefined, saved: NOTHING_SAVED }

/** Right after a cue that takes seconds: the next one would get the same name, and nobody could tell them apart. */
const beingSaved = new Set<string>()

/**
 * Read at the moment of the call and not subscribed to, so a change of user doesn't by itself draw
 * anything anew.
 */
const userNow = () => signedInAs(useSessionStore.getState())
/**
 * After a change of user the choice of the one before isn't offered, though `last` holds it until
 * the next successful save.
 */
const lastSaved = () => (last.user === userNow() ? last.saved : NOTHING_SAVED)
const hasSendsOnFaders = () => useUiStore.getState().sofTarget !== undefined

/**
 * With `onlySelected` the scope names just the strip passed in, for example `['ch.5']`, otherwise
 * `'all'`.
 */
const scopeOf = (choice: Choice, selectedStrip: StripId): SceneScope => ({
  sections: [...sectionsOf(choice)],
  strips: choice.onlySelected ? [selectedStrip] : 'all',
})

/** Stores a part of the console as a local scene, in two presses. */
export function QuickSaveButton() {
  const canManage = useCan({ capability: 'scenes.manage' })
  // Without a connection the button stays in its place but can't be pressed, whereas without the
  // capability nothing is drawn. A form that is already open stays open when the connection goes.
  const connected = useConnectionStore(({ connection }) => connection.status === 'connected')
  // Each press makes a new object. closeThis compares by identity, so two openings at the same
  // button are still told apart.
  const [opened, setOpened] = useState<{ at: Element }>()
  if (!canManage) return null

  /** For an answer that comes late: by then somebody may have closed this one, and be typing in the next. */
  const closeThis = () => setOpened((now) => (now === opened ? undefined : now))

  // Resolves without a value whether or not the scene was stored. When saveScene answers false,
  // the popover stays open with what was typed, and `last` stays as it was.
  const save = async (name: string, choice: Choice) => {
    const strip = useUiStore.getState().selectedStrip
    const scope = scopeOf(choice, strip)
    // Put together before the wait, because the user, the selection and the sends on the faders
    // can change while the scene is being saved. It becomes `last` after success and not before.
    const next = { user: userNow(), saved: remembered(lastSaved(), choice, strip, hasSendsOnFaders()) }
    beingSaved.add(name)
    // `finally` releases the name also when saveScene rejects. Otherwise later forms would count
    // it as in use for as long as the window lives.
    const isSaved = await saveScene(name, scope, { notes: snippetNotes(scope) }).finally(() => beingSaved.delete(name))
    if (!isSaved) return
    // Also done when the popover was closed in the meantime, so the next opening still starts from
    // this choice.
    last = next
    closeThis()
  }

  return (
    <>
      <IconAction
        label="Quick save"
        hint="Quick save (snippet)"
        icon={<SaveIcon />}
        aria-haspopup="dialog"
        disabled={!connected}
        onClick={({ currentTarget }) => setOpened({ at: currentTarget })}
      />
      {opened && (
        <Popover
          open
          anchorEl={opened.at}
          anchorOrigin={{ vertical: 'bottom', horizontal: 'center' }}
          transformOrigin={{ vertical: 'top', horizontal: 'center' }}
          onClose={closeThis}
          slotProps={{ paper: { variant: 'outlined' } }}
        >
          <QuickSaveForm onSave={save} onClose={closeThis} />
        </Popover>
      )}
    </>
  )
}

interface QuickSaveFormProps {
  /**
   * Settles when the saving is over. On success the parent closes the form, so the form doesn't do
   * it itself.
   */
  onSave: (name: string, choice: Choice) => Promise<void>
  /**
   * Doesn't cancel a saving under way: that runs on, and its name stays in `beingSaved` until it
   * ends.
   */
  onClose: () => void
}

function QuickSaveForm({ onSave, onClose }: QuickSaveFormProps) {
  const selectedStrip = useUiStore((ui) => ui.selectedStrip)
  // The initialiser runs once for each opening, so a scene that arrives later doesn't overwrite
  // what the user is typing.
  const [name, setName] = useState(() =>
    nextSnippetName([...useSceneStore.getState().scenes.map((scene) => scene.name), ...beingSaved]),
  )
  // Taken once as well: selecting another strip while the form is open leaves `choice` alone,
  // though the labels and warnings follow the selection.
  const [choice, setChoice] = useState(() => offered(lastSaved(), selectedStrip, hasSendsOnFaders()))
  const isStillMeant = useIsStillMeant()
  const [busy, work] = useWorking()
  const { onlySelected } = choice
  const sections = sectionsOf(choice)
  // The warnings below compare the choice on screen with this one, to point out both a switch to
  // all strips and a repeated single strip.
  const before = lastSaved()

  // Just a hint under the field, and the message about the length goes before it. It has no part
  // in `isValid`, so a taken name can still be submitted.
  const taken = useSceneStore(({ scenes }) =>
    takenName(
      name.trim(),
      scenes.map((scene) => scene.name),
    ),
  )
  const isTooLong = name.trim().length > NAME_MAX
  // A name of mere spaces counts as empty, and a scene without sections can't be saved.
  const isValid = name.trim() !== '' && !isTooLong && sections.length > 0
  // Without preventDefault the browser would submit the form itself and load the page anew.
  const submit = (event: FormEvent) => {
    event.preventDefault()
    // The check and the saving run in one piece of work. If the check says no, onSave isn't called
    // and the form stays open with its text. Both get the trimmed name.
    if (isValid && !busy) void work(async () => (await isStillMeant(name.trim())) && onSave(name.trim(), choice))
  }

  return (
    <Form aria-label="Quick save" onSubmit={submit}>
      <TextField
        autoFocus
        label="Snippet name"
        value={name}
        error={isTooLong}
        helperText={isTooLong ? `Maximum ${NAME_MAX} characters` : taken}
        onChange={({ target }) => setName(target.value)}
        onFocus={({ target }) => target.select()}
        slotProps={{ htmlInput: { autoComplete: 'off', spellCheck: false } }}
      />
      <Sections role="group" aria-label="Sections to save">
        <Typography variant="caption" component="div" color="textSecondary">
          Save
        </Typography>
        {SCENE_SECTIONS.map((section) => (
          <Tooltip key={section} title={SCENE_SECTION_LABELS[section].hint} describeChild>
            <Chip
              label={SCENE_SECTION_LABELS[section].label}
              color={sections.includes(section) ? 'primary' : 'default'}
              variant={sections.includes(section) ? 'filled' : 'outlined'}
              aria-pressed={sections.includes(section)}
              onClick={() => setChoice(toggled(choice, section, selectedStrip))}
              sx={{ height: 40, borderRadius: 5 }}
            />
          </Tooltip>
        ))}
        {sections.length === 0 && (
          <Typography variant="caption" color="error">
            Choose at least one.
          </Typography>
        )}
      </Sections>
      <ToggleButtonGroup
        exclusive
        fullWidth
        aria-label="Strips to save"
        value={onlySelected}
        onChange={(_, next: boolean | null) => next !== null && setChoice(forStrips(choice, next, selectedStrip))}
      >
        <ToggleButton value={false}>All strips</ToggleButton>
        <ToggleButton value={true}>Only {stripDefaultLabel(selectedStrip)}</ToggleButton>
      </ToggleButtonGroup>
      {/* Recalled in the next song, her wedge would bring the whole mix of this one. */}
      {!onlySelected && before.onlySelected && before.strip !== selectedStrip && (
        <Typography variant="body2" sx={{ color: ink('warning.main') }}>
          All strips this time. To save only {stripDefaultLabel(before.strip)} again, open it first.
        </Typography>
      )}
      {/* After her ears comes the next song, and its channels would be in no scene. */}
      {onlySelected && before.onlySelected && before.strip === selectedStrip && (
        <Typography variant="body2" sx={{ color: ink('warning.main') }}>
          Only {stripDefaultLabel(selectedStrip)}, as last time. To save a song, choose All strips.
        </Typography>
      )}
      {/* Spilled, they stand under its name. */}
      {onlySelected && stripKindOf(selectedStrip) === 'dca' && (
        <Typography variant="body2" sx={{ color: ink('warning.main') }}>
          Its own fader and mute, not those of its strips.
        </Typography>
      )}
      {/* They were lit for the one mix. */}
      {!onlySelected && choice.only.includes('sends') && !sections.includes('sends') && (
        <Typography variant="body2" sx={{ color: ink('warning.main') }}>
          Without the sends to the mixes. Choose Sends if the song needs them.
        </Typography>
      )}
      {!onlySelected && <InputNamesNote sections={sections} />}
      <UnfinishedNote />
      <OthersSavedNote {...scopeOf(choice, selectedStrip)} />
      {!onlySelected && <SavedMutesNote sections={sections} />}
      <Actions>
        {/* Right after a cue it takes seconds, and a microphone that whistles can't wait for it. */}
        <Button color="inherit" onClick={onClose}>
          {busy ? 'Close' : 'Cancel'}
        </Button>
        <Button type="submit" variant="contained" disabled={!isValid || busy}>
          {busy ? 'Saving…' : 'Save'}
        </Button>
      </Actions>
    </Form>
  )
}

/**
 * In a window 340 px wide it shrinks to 308 px, so 32 px stay free beside it.
 */
const Form = styled('form')({
  boxSizing: 'border-box',
  width: 360,
  maxWidth: 'calc(100vw - 32px)',
  display: 'flex',
  flexDirection: 'column',
  gap: 16,
  padding: 16,
})

/**
 * The heading is the first div and the error a span, so each takes a whole line. The chips keep
 * their own width and wrap.
 */
const Sections = styled('div')({
  display: 'flex',
  flexWrap: 'wrap',
  gap: 6,
  '& > span, & > div:first-of-type': { width: '100%' },
})

const Actions = styled('div')({ display: 'flex', justifyContent: 'flex-end', gap: 8 })
