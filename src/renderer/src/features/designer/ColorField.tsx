/*
 * Edits an optional colour by text, by swatch or by a reset button. Typing and picking change only
 * a draft here, and all three ways end in `commit`, which tells the owner. An empty text means the
 * default and is passed on as `undefined`.
 */
import RestartAlt from '@mui/icons-material/RestartAlt'
import { styled } from '@mui/material/styles'
import TextField from '@mui/material/TextField'
import { IconAction } from '../../components/controls/IconAction'
import { ColorSwatch } from '../../components/pickers/ColorSwatch'
import { toHex6 } from '../../components/pickers/toHex6'
import { useDraft } from '../../components/pickers/useDraft'
import { usePickedColor } from '../../components/pickers/usePickedColor'

interface ColorFieldProps {
  label: string
  /** Any colour that a style sheet takes; nothing stands for the default. */
  value: string | undefined
  onCommit: (color: string | undefined) => void
  placeholder?: string | undefined
}

const MAX_COLOR_TEXT = 64

export function ColorField({ label, value, onCommit, placeholder = 'Default' }: ColorFieldProps) {
  const [text, type] = useDraft(value, shownColor)
  // `commit` is a function declaration and so can be used above its place. It runs only later,
  // when `setPicked` exists.
  const [picked, setPicked] = usePickedColor(value, (color) => commit(color))

  // Drops the picked colour and sets the text back to the current value before it reports a
  // change. So a text that differs only by spaces, such as ` red ` for `red`, is tidied without a
  // call to `onCommit`.
  function commit(color: string | undefined) {
    setPicked(undefined)
    type(shownColor(value))
    if (color !== value) onCommit(color)
  }
  // Trimmed first and cut after, so outer spaces don't use up the length. Nothing left gives
  // `undefined`.
  const commitText = () => commit(text.trim().slice(0, MAX_COLOR_TEXT) || undefined)

  return (
    <Line>
      <ColorSwatch
        type="color"
        aria-label={`${label} picker`}
        data-empty={value === undefined && picked === undefined}
        // While a colour is being picked the swatch has to keep it: the open picker follows the swatch.
        value={picked ?? toHex6(value)}
        onChange={({ target }) => {
          // Both drafts follow the picker, so text and swatch agree. Nothing is committed here:
          // that is left to `usePickedColor`, which was given `commit`.
          type(target.value)
          setPicked(target.value)
        }}
      />
      <TextField
        fullWidth
        label={label}
        value={text}
        placeholder={placeholder}
        onChange={({ target }) => type(target.value)}
        onBlur={commitText}
        onKeyDown={({ key }) => {
          // Leaving the field commits as well. Once the owner has taken the value, the second
          // commit finds it unchanged and stays silent.
          if (key === 'Enter') commitText()
        }}
        slotProps={{ htmlInput: { autoComplete: 'off', spellCheck: false }, inputLabel: { shrink: true } }}
      />
      <IconAction
        label={`Reset ${label}`}
        hint={`Reset ${label.toLowerCase()}`}
        icon={<RestartAlt fontSize="small" />}
        disabled={value === undefined}
        onClick={() => commit(undefined)}
        sx={{ width: 30, height: 30, '@media (pointer: coarse)': { width: 40, height: 40 } }}
      />
    </Line>
  )
}

const shownColor = (value: string | undefined): string => value ?? ''

const Line = styled('div')(({ theme }) => ({ display: 'flex', alignItems: 'center', gap: theme.spacing(0.75) }))
