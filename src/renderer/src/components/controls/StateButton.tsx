import { type SxProps, styled, type Theme } from '@mui/material/styles'
import type { ButtonHTMLAttributes, Ref } from 'react'
import { themed } from '../../theme/themed'
import { ignoreStrayKeys } from '../gestures/ignoreStrayKeys'

export interface StateButtonProps extends Omit<ButtonHTMLAttributes<HTMLButtonElement>, 'onClick' | 'type'> {
  /** Lit. */
  active: boolean
  onClick: () => void
  activeColor: string
  size?: 'small' | 'medium' | undefined
  sx?: SxProps<Theme> | undefined
  ref?: Ref<HTMLButtonElement> | undefined
}

/** A latching button of the desk, such as MUTE: it is lit while what it stands for is on. */
export function StateButton({ active, activeColor, onClick, size = 'medium', style, ...rest }: StateButtonProps) {
  return (
    <Key
      onKeyDown={ignoreStrayKeys}
      {...rest}
      type="button"
      aria-pressed={active}
      data-size={size}
      data-forgiving=""
      style={{ ...style, ['--lit' as string]: activeColor }}
      onClick={() => onClick()}
    />
  )
}

const Key = styled('button')(
  themed(({ theme }) => ({
    minWidth: 44,
    minHeight: 'var(--cv-touch)',
    padding: theme.spacing(0, 1),
    border: `1px solid ${theme.palette.divider}`,
    borderRadius: theme.shape.borderRadius,
    background: 'var(--cv-surface-raised)',
    color: theme.palette.text.secondary,
    font: `700 12px/1.2 ${theme.typography.fontFamily}`,
    letterSpacing: 0.5,
    cursor: 'pointer',
    // Under the pointer only: a scene that lights fifty buttons at once would lose a frame to their transitions.
    '&:hover': { transition: 'background-color 60ms, box-shadow 60ms' },
    '&[data-size=small]': { minWidth: 32, minHeight: 28, fontSize: 11 },
    // A finger hits nothing smaller, however small the button is drawn for a mouse.
    '@media (pointer: coarse)': { '&[data-size=small]': { minWidth: 40, minHeight: 40 } },
    '&[aria-pressed=true]': {
      background: 'var(--lit)',
      borderColor: 'var(--lit)',
      color: '#000',
      boxShadow: '0 0 10px color-mix(in srgb, var(--lit) 40%, transparent)',
    },
    '&:focus-visible': { outline: `2px solid ${theme.palette.primary.main}`, outlineOffset: 2 },
    // The pointer passes through, so that a tooltip round the button can say why it is off.
    '&:disabled': { opacity: 0.4, pointerEvents: 'none' },
  })),
)
