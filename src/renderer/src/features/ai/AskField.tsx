import SendIcon from '@mui/icons-material/Send'
import { styled } from '@mui/material/styles'
import TextField from '@mui/material/TextField'
import { type KeyboardEvent, type RefObject, useEffect, useRef } from 'react'
import { IconAction } from '../../components/controls/IconAction'
import { isTablet } from '../../state/tabletMode'
import { READING_COLUMN } from './readingColumn'

interface AskFieldProps {
  ref: RefObject<HTMLTextAreaElement | null>
  text: string
  busy: boolean
  onChange: (text: string) => void
  onSend: () => void
}

export function AskField({ ref, text, busy, onChange, onSend }: AskFieldProps) {
  // The field loses the focus while it is off. Whoever types on takes it up again; a tablet would raise its keyboard.
  const wasBusy = useRef(busy)
  useEffect(() => {
    if (wasBusy.current && !busy && !isTablet() && document.activeElement === document.body) ref.current?.focus()
    wasBusy.current = busy
  }, [busy, ref])

  function onKeyDown(event: KeyboardEvent) {
    // The Enter that ends a composed character is no Enter of ours.
    if (event.key !== 'Enter' || event.shiftKey || event.nativeEvent.isComposing) return
    event.preventDefault()
    if (!event.repeat) onSend()
  }

  return (
    <Bar>
      <Line>
        <TextField
          size="medium"
          inputRef={ref}
          fullWidth
          multiline
          maxRows={5}
          value={text}
          disabled={busy}
          placeholder="e.g. set the head-amp gain on channels 1–16 to 20 dB"
          onChange={({ target }) => onChange(target.value)}
          onKeyDown={onKeyDown}
          slotProps={{ htmlInput: { 'aria-label': 'Ask Claude', maxLength: 4000 } }}
        />
        <IconAction
          label="Send"
          keys="Enter"
          icon={<SendIcon />}
          color="primary"
          disabled={busy || !text.trim()}
          onClick={onSend}
          sx={{ width: 48, height: 48 }}
        />
      </Line>
    </Bar>
  )
}

/** As wide as the conversation above it, which has room for its scroll bar. */
const Bar = styled('div')({ overflow: 'hidden', scrollbarGutter: 'stable' })

const Line = styled('div')(({ theme }) => ({
  display: 'flex',
  alignItems: 'flex-end',
  gap: theme.spacing(1),
  ...READING_COLUMN,
  padding: theme.spacing(1.5, 2),
}))
