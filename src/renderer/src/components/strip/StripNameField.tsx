import { styled } from '@mui/material/styles'
import TextField from '@mui/material/TextField'
import { type KeyboardEvent, useRef, useState } from 'react'
import { type StripId, stripDefaultLabel } from '../../../../shared/domain/entities'
import { consoleService } from '../../services/consoleService'
import { useIdentityKey } from '../../state/identitySelectors'
import { useCanWrite, useString } from '../../state/selectors'

/** As many characters as the console's scribble strips take. */
const STRIP_NAME_MAX = 16

interface StripNameFieldProps {
  strip: StripId
  /** A heading reads as plain text until it is edited. */
  size?: 'heading' | 'field' | undefined
  autoFocus?: boolean | undefined
  /** Comes after the name that was typed has been taken. */
  onEnter?: (() => void) | undefined
  fullWidth?: boolean | undefined
}

/** Renames a strip, or its input source where the strip shows that one's name. What was typed stays with its strip. */
export const StripNameField = (props: StripNameFieldProps) => <NameField key={props.strip} {...props} />

function NameField({ strip, size = 'field', autoFocus = false, onEnter, fullWidth = false }: StripNameFieldProps) {
  const key = useIdentityKey(strip, 'name')
  const name = useString(key)
  const canWrite = useCanWrite(key)
  // Nothing until a letter is typed: leaving the field must not write back a name that the desk has replaced meanwhile.
  const [typed, setTyped] = useState<string>()
  const isDropped = useRef(false)

  const leave = () => {
    const next = (typed ?? name).trim()
    if (!isDropped.current && next !== name) void consoleService.set(key, next.slice(0, STRIP_NAME_MAX))
    isDropped.current = false
    setTyped(undefined)
  }

  const onKeyDown = (event: KeyboardEvent<HTMLElement>) => {
    if (event.key !== 'Enter' && event.key !== 'Escape') return
    isDropped.current = event.key === 'Escape'
    // The button that opened the dialog gets the focus back, and Enter would press it again.
    if (event.key === 'Enter') event.preventDefault()
    ;(event.target as HTMLElement).blur()
    if (event.key === 'Enter') onEnter?.()
  }

  const label = stripDefaultLabel(strip)
  const Field = size === 'heading' ? Heading : TextField
  return (
    <Field
      {...(size === 'heading' ? { variant: 'standard', size: 'medium' } : { label: 'Name', sx: { minWidth: 200 } })}
      value={typed ?? name}
      placeholder={label}
      disabled={!canWrite}
      autoFocus={autoFocus}
      fullWidth={fullWidth}
      onChange={({ target }) => setTyped(target.value)}
      // What is typed takes the old name's place.
      onFocus={({ target }) => target.select()}
      onBlur={leave}
      onKeyDown={onKeyDown}
      slotProps={{
        htmlInput: { 'aria-label': `${label} name`, maxLength: STRIP_NAME_MAX, spellCheck: false, autoComplete: 'off' },
      }}
    />
  )
}

const Heading = styled(TextField)(({ theme }) => ({
  minWidth: 120,
  maxWidth: 320,
  '& .MuiInput-root': { minHeight: 44, fontSize: 22, fontWeight: 700 },
  // An underline invites to type: it shows where that works, and strongly only where the hand is.
  '& .MuiInput-root::before': { borderColor: theme.palette.divider },
  '& .MuiInput-root.Mui-disabled::before': { display: 'none' },
  '& .Mui-disabled': { WebkitTextFillColor: theme.palette.text.primary },
}))
