import { styled } from '@mui/material/styles'
import TextField from '@mui/material/TextField'
import { type StripId, stripDefaultLabel } from '../../../../shared/domain/entities'
import { consoleService } from '../../services/consoleService'
import { useIdentityKey } from '../../state/identitySelectors'
import { useCanWrite, useString } from '../../state/selectors'
import { useTyping } from '../bound/useTyping'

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
  const { isOvertaken, input } = useTyping(name, (text) => {
    const next = text.replaceAll('\t', ' ').trim() // cells of a spreadsheet
    if (next !== name) void consoleService.set(key, next.slice(0, STRIP_NAME_MAX))
  })

  const label = stripDefaultLabel(strip)
  const Field = size === 'heading' ? Heading : TextField
  return (
    <Field
      {...(size === 'heading' ? { variant: 'standard', size: 'medium' } : { label: 'Name', sx: { minWidth: 200 } })}
      {...input}
      error={isOvertaken}
      placeholder={label}
      disabled={!canWrite}
      autoFocus={autoFocus}
      fullWidth={fullWidth}
      onKeyDown={(event) => {
        // The Enter that ends a composed character is no Enter of ours.
        if (event.nativeEvent.isComposing) return
        input.onKeyDown(event)
        if (event.key !== 'Enter') return
        // The button that opened the dialog gets the focus back, and Enter would press it again.
        event.preventDefault()
        onEnter?.()
      }}
      slotProps={{
        input: { endAdornment: isOvertaken && <Now>now {name || label}</Now> },
        htmlInput: { 'aria-label': `${label} name`, maxLength: STRIP_NAME_MAX, spellCheck: false, autoComplete: 'off' },
      }}
    />
  )
}

const Now = styled('small')(({ theme }) => ({
  paddingLeft: theme.spacing(1),
  fontSize: 12,
  fontWeight: 400,
  whiteSpace: 'nowrap',
  color: theme.palette.error.main,
}))

const Heading = styled(TextField)(({ theme }) => ({
  minWidth: 120,
  maxWidth: 320,
  '& .MuiInput-root': { minHeight: 44, fontSize: 22, fontWeight: 700 },
  // An underline invites to type: it shows where that works, and strongly only where the hand is.
  '& .MuiInput-root::before': { borderColor: theme.palette.divider },
  '& .MuiInput-root.Mui-disabled::before': { display: 'none' },
  '& .Mui-disabled': { WebkitTextFillColor: theme.palette.text.primary },
}))
