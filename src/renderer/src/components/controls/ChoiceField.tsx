import Menu from '@mui/material/Menu'
import MenuItem from '@mui/material/MenuItem'
import { styled } from '@mui/material/styles'
import { type CSSProperties, type ReactNode, useState } from 'react'
import { useDeskLeft } from '../../state/useDeskLeft'
import { FieldFrame } from './FieldFrame'
import { useTypedChoice } from './typedChoice'

export interface Choice<Value extends string | number> {
  value: Value
  label: string
  /** Small and grey after the label, in the open list. */
  note?: ReactNode
  style?: CSSProperties | undefined
}

interface ChoiceFieldProps<Value extends string | number> {
  label: string
  /** One that is no choice shows as nothing chosen. */
  value: Value
  choices: readonly Choice<Value>[]
  onChange: (value: Value) => void
  helperText?: string | undefined
  error?: boolean | undefined
  /** All there is unless given. */
  width?: number | string | undefined
  /** Leaves the label to screen readers. */
  hideLabel?: boolean | undefined
  disabled?: boolean | undefined
  /** Where the label alone says too little. */
  'aria-label'?: string | undefined
}

/** The one list to choose from. It shows the value that it is given and keeps none itself. */
export function ChoiceField<Value extends string | number>(props: ChoiceFieldProps<Value>) {
  const { label, value, choices, onChange, helperText, width = '100%', hideLabel = false, disabled = false } = props
  const name = props['aria-label'] ?? label
  const [anchor, setAnchor] = useState<Element>()
  useDeskLeft(() => setAnchor(undefined))
  const typing = useTypedChoice()
  return (
    <div style={{ width }}>
      <FieldFrame label={hideLabel ? undefined : label} width="100%" disabled={disabled} error={props.error ?? false}>
        <Face
          type="button"
          role="combobox"
          aria-label={name}
          aria-haspopup="listbox"
          aria-expanded={anchor !== undefined}
          disabled={disabled}
          onClick={({ currentTarget }) => setAnchor(currentTarget)}
          onKeyDown={(event) => {
            if (event.key !== 'ArrowDown' && event.key !== 'ArrowUp') return
            event.preventDefault()
            setAnchor(event.currentTarget)
          }}
        >
          <span>{choices.find((choice) => choice.value === value)?.label}</span>
        </Face>
      </FieldFrame>
      {helperText && <Helper data-error={props.error}>{helperText}</Helper>}
      {/* Only while it is open: a page can have a hundred of these lists. */}
      {anchor && (
        <Menu
          open
          anchorEl={anchor}
          onClose={() => setAnchor(undefined)}
          transitionDuration={0}
          slotProps={{
            list: { role: 'listbox', 'aria-label': name, ...typing },
            paper: { sx: { minWidth: anchor.clientWidth, maxHeight: 360 } },
          }}
        >
          {choices.map(({ value: choice, label: text, note, style }) => (
            <MenuItem
              key={choice}
              role="option"
              selected={choice === value}
              aria-selected={choice === value}
              style={style}
              sx={{ minHeight: 44 }}
              onClick={() => {
                setAnchor(undefined)
                if (choice !== value) onChange(choice)
              }}
            >
              {text}
              {note && <Note>{note}</Note>}
            </MenuItem>
          ))}
        </Menu>
      )}
    </div>
  )
}

const Face = styled('button')(({ theme: { palette, typography } }) => ({
  flex: 1,
  alignSelf: 'stretch',
  display: 'flex',
  alignItems: 'center',
  justifyContent: 'space-between',
  gap: 8,
  minWidth: 0,
  padding: '0 12px 0 14px',
  border: 0,
  outline: 'none',
  background: 'none',
  color: palette.text.primary,
  font: `${typography.body1.fontSize} ${typography.fontFamily}`,
  textAlign: 'left',
  cursor: 'pointer',
  '&:disabled': { cursor: 'default' },
  '& > span': { overflow: 'hidden', textOverflow: 'ellipsis', whiteSpace: 'nowrap' },
  '&::after': {
    content: '""',
    flexShrink: 0,
    border: '5px solid transparent',
    borderTopColor: 'currentColor',
    borderBottomWidth: 0,
  },
}))

const Helper = styled('p')(({ theme: { palette } }) => ({
  margin: '3px 14px 0',
  fontSize: 12,
  color: palette.text.secondary,
  '&[data-error=true]': { color: palette.error.main },
}))

/** Gives a select a name of its own: the label beside it would come before a plain `aria-label`. */
export const namedSelect = (name: string) => ({
  SelectDisplayProps: { 'aria-label': name, 'aria-labelledby': undefined },
})

const Note = styled('small')(({ theme }) => ({
  marginLeft: theme.spacing(1),
  color: theme.palette.text.secondary,
}))
