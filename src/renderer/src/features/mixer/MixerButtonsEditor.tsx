/*
 * Edits a draft of the profile's mixer buttons in a dialog, and writes it back in one go. The list
 * it is given on opening starts the draft, shows whether anything has changed, and is compared
 * with the stored list when saving. The draft and the selected place live in the dialog's state:
 * the row of pictures picks a place, and the arrows and the key editor replace the draft with a
 * changed copy. Save first asks whether the stored list may be replaced, then updates the profile,
 * and closes if that succeeds.
 */
import AddIcon from '@mui/icons-material/Add'
import ArrowBackIcon from '@mui/icons-material/ArrowBack'
import ArrowForwardIcon from '@mui/icons-material/ArrowForward'
import Button from '@mui/material/Button'
import Dialog from '@mui/material/Dialog'
import DialogActions from '@mui/material/DialogActions'
import DialogContent from '@mui/material/DialogContent'
import DialogTitle from '@mui/material/DialogTitle'
import IconButton from '@mui/material/IconButton'
import { styled } from '@mui/material/styles'
import Typography from '@mui/material/Typography'
import { useId, useState } from 'react'
import { MIXER_BUTTON_KINDS, MIXER_BUTTON_MAX } from '../../../../shared/domain/mixerButtons'
import type { StreamDeckKey } from '../../../../shared/schemas/streamDeck'
import { sameContent } from '../../../../shared/utils/sameContent'
import { confirmDiscarding } from '../../components/controls/confirmDiscarding'
import { HintTooltip } from '../../components/controls/HintTooltip'
import { mayReplace } from '../../components/controls/mayReplace'
import { useLeaveQuestion } from '../../components/controls/useHeldNavigation'
import { KeyEditor } from '../../components/keys/KeyEditor'
import { defaultAction } from '../../components/keys/keyKinds'
import { useFace } from '../../components/keys/useFace'
import { profileService } from '../../services/profileService'
import { useSessionStore } from '../../state/sessionStore'

interface MixerButtonsEditorProps {
  /**
   * The list as it stood on opening. It must stay the same while the dialog is open: a newer list
   * here would hide from save that somebody else has changed the buttons.
   */
  initial: readonly StreamDeckKey[]
  onClose: () => void
}

/** Sets up the mixer's own buttons. Nothing changes before Save. */
export function MixerButtonsEditor({ initial, onClose }: MixerButtonsEditorProps) {
  const titleId = useId()
  const [buttons, setButtons] = useState(initial)
  // A place in the list, not an identity, so whatever adds, removes or moves a button has to set
  // it too.
  const [selected, setSelected] = useState(0)
  const [saving, setSaving] = useState(false)
  // Undefined when the list is empty, as place 0 then holds nothing. The dialog shows its hint
  // instead of the key editor in that case.
  const button = buttons[selected]
  // An edit makes a new array, so comparing references would call the draft changed even after a
  // button was moved right and back left.
  const unsaved = !sameContent(buttons, initial)
  useLeaveQuestion(unsaved)

  // Has no limit of its own: the Add button is disabled once the list holds MIXER_BUTTON_MAX.
  const add = () => {
    setButtons([...buttons, { action: defaultAction('mute') }])
    // Still the old list in this closure, so its length is the place of the new button: with three
    // buttons, at 0 to 2, the new one lands at 3.
    setSelected(buttons.length)
  }
  // The key editor hands over the changed button, or undefined to remove it.
  const change = (changed: StreamDeckKey | undefined) => {
    // flatMap drops the place for an empty array and keeps a button object as one entry, so this
    // line serves both replacing and removing.
    setButtons(buttons.flatMap((each, at) => (at === selected ? (changed ?? []) : each)))
    // Selects the left neighbour of a removed button: after removing place 2 it is 1. At place 0
    // it stays 0, where the former second button now stands, if there was one.
    if (!changed) setSelected(Math.max(0, selected - 1))
  }
  // Swaps the selected button with its neighbour, on the left for -1 and on the right for 1.
  const move = (by: -1 | 1) => {
    // Past either end there is no neighbour, and the draft stays as it is.
    const neighbour = buttons[selected + by]
    if (!button || !neighbour) return
    const moved = [...buttons]
    moved[selected] = neighbour
    moved[selected + by] = button
    setButtons(moved)
    // The selection goes along with the button, so repeated clicks carry the same one further.
    setSelected(selected + by)
  }
  const save = async () => {
    setSaving(true)
    try {
      // Read from the store at the moment of saving, not through the hook, to get what is stored
      // now. A profile without buttons counts as an empty list.
      const stored = useSessionStore.getState().profile?.mixerButtons ?? []
      // If the answer is no, the dialog stays open with the draft intact.
      if (!(await mayReplace(initial, stored, 'The list of buttons'))) return
      // Builds on the profile that the service passes in, so its other fields are kept. The dialog
      // closes on a truthy result; otherwise the draft stays for another try.
      if (await profileService.update((profile) => ({ ...profile, mixerButtons: [...buttons] }))) onClose()
    } finally {
      // Also runs after the early return above, or Cancel and Save would stay disabled.
      setSaving(false)
    }
  }

  /** By a click beside the dialog, or Escape. */
  const leave = async () => {
    // With nothing changed the question is skipped and the dialog closes at once.
    if (!unsaved || (await confirmDiscarding())) onClose()
  }

  // The key of the key editor joins the number of buttons and the selected place, so that it
  // starts afresh for another button. The place alone wouldn't do: removing the first of three
  // leaves the place at 0, but turns the key from 3.0 into 2.0. Typing in a field changes neither,
  // so the editor keeps its state.
  return (
    <Dialog open fullWidth maxWidth="sm" onClose={() => void leave()} aria-labelledby={titleId}>
      <DialogTitle id={titleId}>Mixer buttons</DialogTitle>
      <Content>
        <Typography variant="body2" color="textSecondary">
          Up to {MIXER_BUTTON_MAX} buttons of your own beside the bank selector: a mute, a mute group, any switch on the
          desk, a value to set, a delay’s tap tempo, or the console’s scene GO / NEXT / PREV. They are kept in this
          profile, so tablets show them too.
        </Typography>
        <Row>
          {buttons.map((each, place) => (
            <ListedButton
              // biome-ignore lint/suspicious/noArrayIndexKey: a button is its place; two may do the same
              key={place}
              button={each}
              index={place}
              selected={place === selected}
              onSelect={() => setSelected(place)}
            />
          ))}
          <Button
            size="medium"
            startIcon={<AddIcon />}
            disabled={buttons.length >= MIXER_BUTTON_MAX}
            onClick={add}
            sx={{ minHeight: 44 }}
          >
            Add button
          </Button>
        </Row>
        {button ? (
          <>
            <Row>
              <Typography component="h3" variant="subtitle1" sx={{ flex: 1, fontWeight: 700 }}>
                Button {selected + 1}
              </Typography>
              <HintTooltip title="Move left">
                <Step aria-label="Move button left" disabled={selected === 0} onClick={() => move(-1)}>
                  <ArrowBackIcon />
                </Step>
              </HintTooltip>
              <HintTooltip title="Move right">
                <Step aria-label="Move button right" disabled={selected === buttons.length - 1} onClick={() => move(1)}>
                  <ArrowForwardIcon />
                </Step>
              </HintTooltip>
            </Row>
            <KeyEditor
              key={`${buttons.length}.${selected}`}
              keyDef={button}
              kinds={MIXER_BUTTON_KINDS}
              clearLabel="Remove button"
              onChange={change}
            />
          </>
        ) : (
          <Typography>No buttons yet. Add one to start.</Typography>
        )}
      </Content>
      <DialogActions>
        <Button color="inherit" disabled={saving} onClick={onClose}>
          Cancel
        </Button>
        <Button variant="contained" disabled={saving} onClick={() => void save()}>
          Save
        </Button>
      </DialogActions>
    </Dialog>
  )
}

/**
 * The page loads this module through lazy, which takes the component from the default export.
 */
export default MixerButtonsEditor

interface ListedButtonProps {
  button: StreamDeckKey
  index: number
  selected: boolean
  onSelect: () => void
}

/**
 * Shows the label, else the top text, else the number. The accessible name has the number in any
 * case, so two buttons with the same face can be told apart.
 */
function ListedButton({ button, index, selected, onSelect }: ListedButtonProps) {
  const { top, label, background, foreground } = useFace(button)
  return (
    <Picture
      type="button"
      aria-label={`Button ${index + 1}: ${[top, label].filter(Boolean).join(' ')}`}
      aria-pressed={selected}
      style={{ background, color: foreground }}
      onClick={onSelect}
    >
      {label || top || `Button ${index + 1}`}
    </Picture>
  )
}

const Content = styled(DialogContent)({ display: 'flex', flexDirection: 'column', gap: 16 })

const Row = styled('div')({ display: 'flex', flexWrap: 'wrap', alignItems: 'center', gap: 8 })

const Step = styled(IconButton)({ width: 44, height: 44 })

/**
 * Selection and focus are drawn as outlines, which take no room in the layout, so selecting a
 * button doesn't shift the row. The focus rule comes last and wins when both apply.
 */
const Picture = styled('button')(({ theme }) => ({
  minWidth: 72,
  // A value is taken as its field is left: a second line would push Save from under the click that left it.
  maxWidth: 120,
  overflow: 'hidden',
  textOverflow: 'ellipsis',
  whiteSpace: 'nowrap',
  minHeight: 44,
  padding: '0 8px',
  border: 0,
  borderRadius: theme.shape.borderRadius,
  font: `700 12px ${theme.typography.fontFamily}`,
  cursor: 'pointer',
  '&[aria-pressed=true]': { outline: `2px solid ${theme.palette.primary.main}`, outlineOffset: 2 },
  '&:focus-visible': { outline: `2px solid ${theme.palette.text.primary}`, outlineOffset: 2 },
}))
