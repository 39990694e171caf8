import TextField from '@mui/material/TextField'
import type { KeyboardEvent } from 'react'
import { useDraft } from './useDraft'

interface DraftTextFieldProps {
  label: string
  value: string
  /** Gets what was typed once the field is left or Enter is pressed, and only if it differs. */
  onCommit: (text: string) => void
  /** Enter starts a new line, and Ctrl or ⌘ with it takes the text. */
  multiline?: boolean | undefined
  minRows?: number | undefined
  placeholder?: string | undefined
  maxLength?: number | undefined
  /** Left blank, it shows its value again. */
  required?: boolean | undefined
  hint?: string | undefined
  error?: boolean | undefined
  disabled?: boolean | undefined
}

const MAX_ROWS = 12

/** One edit is one change, however many letters it takes. */
export function DraftTextField(props: DraftTextFieldProps) {
  const {
    label,
    value,
    onCommit,
    multiline = false,
    minRows,
    placeholder,
    maxLength,
    required = false,
    hint,
    error,
    disabled,
  } = props
  const [text, type] = useDraft(value, String)

  function commit() {
    // A text that is taken comes back as the value; one that is refused must not go on standing in the field.
    type(value)
    if (text !== value && !(required && text.trim() === '')) onCommit(text)
  }

  function onKeyDown({ key, ctrlKey, metaKey, nativeEvent }: KeyboardEvent) {
    if (key === 'Escape') type(value)
    if (key === 'Enter' && !nativeEvent.isComposing && (!multiline || ctrlKey || metaKey)) commit()
  }

  return (
    <TextField
      fullWidth
      label={label}
      value={text}
      multiline={multiline}
      {...(multiline && { minRows: minRows ?? 1, maxRows: MAX_ROWS })}
      placeholder={placeholder}
      helperText={hint}
      {...(error && { error })}
      {...(disabled && { disabled })}
      onChange={({ target }) => type(target.value)}
      onBlur={commit}
      onKeyDown={onKeyDown}
      slotProps={{
        htmlInput: { maxLength, autoComplete: 'off', spellCheck: multiline },
        // A placeholder shows only beside a label that has moved out of its way.
        ...(placeholder && { inputLabel: { shrink: true } }),
      }}
    />
  )
}
