import IconButton from '@mui/material/IconButton'
import Tooltip from '@mui/material/Tooltip'
import type { ReactNode } from 'react'

interface IconActionProps {
  /** The button's name, and its tooltip with the keys that do the same. */
  label: string
  keys?: string | undefined
  icon: ReactNode
  onClick: () => void
  disabled?: boolean | undefined
  color?: 'default' | 'primary' | 'error' | undefined
  pressed?: boolean | undefined
}

export function IconAction({ label, keys, icon, onClick, disabled = false, color, pressed }: IconActionProps) {
  return (
    <Tooltip title={keys ? `${label} (${keys})` : label}>
      {/* A button that is off tells nothing of the pointer above it. The name is the button's alone. */}
      <span aria-label={undefined}>
        <IconButton
          aria-label={label}
          aria-pressed={pressed}
          disabled={disabled}
          color={disabled ? 'default' : (color ?? 'default')}
          onClick={onClick}
          sx={{ width: 40, height: 40, '& svg': { fontSize: 20 } }}
        >
          {icon}
        </IconButton>
      </span>
    </Tooltip>
  )
}
