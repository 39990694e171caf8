import { styled, useTheme } from '@mui/material/styles'
import type { CSSProperties } from 'react'
import type { WidgetStyle } from '../../../../shared/schemas/layout'
import { clamp } from '../../../../shared/utils/faderLaw'
import { themed } from '../../theme/themed'
import { ignoreHeldEnter } from '../gestures/ignoreHeldEnter'
import { type Hold, useHoldHandlers } from '../gestures/useHoldHandlers'
import type { WidgetMode } from './widgetProps'
import { fontSizeFor, justifyFor, surfaceStyle } from './widgetStyle'

interface LayoutButtonProps {
  label: string
  active: boolean
  activeColor?: string | undefined
  disabled?: boolean | undefined
  mode: WidgetMode
  cell: number
  /** In pixels. */
  height: number
  style: WidgetStyle
  /** For a button that latches. */
  pressedState?: boolean | undefined
  onClick?: (() => void) | undefined
  /** A button that acts while it is held: it has no click. */
  hold?: Hold | undefined
  'aria-label'?: string | undefined
}

const LINE_HEIGHT = 1.15
const MAX_LINES = 3

/** The face of every button of a layout. */
export function LayoutButton(props: LayoutButtonProps) {
  const { label, active, mode, cell, height, style, pressedState, onClick, hold } = props
  const disabled = props.disabled || mode === 'design'
  const holding = useHoldHandlers(hold)
  const { palette } = useTheme()
  const font = fontSizeFor(style, cell)
  const lines = clamp(Math.floor(height / (LINE_HEIGHT * font)), 1, MAX_LINES)
  const surface = surfaceStyle(style, cell, {
    background: 'var(--cv-surface-raised)',
    borderColor: palette.divider,
    borderWidth: 1,
    borderRadius: 6,
  })
  return (
    <Key
      type="button"
      aria-label={props['aria-label'] || label}
      aria-pressed={pressedState}
      data-mode={mode}
      data-forgiving=""
      disabled={disabled}
      style={{
        ...surface,
        padding: `0 ${Math.max(2, 0.25 * cell)}px`,
        justifyContent: justifyFor(style.textAlign),
        textAlign: style.textAlign ?? 'center',
        fontSize: font,
        fontWeight: style.fontWeight,
        color: style.foreground,
        ...(active && litStyle(props.activeColor ?? style.accent ?? palette.primary.main, cell)),
      }}
      {...(hold ? holding : { onClick, onKeyDown: ignoreHeldEnter })}
    >
      <span style={{ WebkitLineClamp: lines }}>{label}</span>
    </Key>
  )
}

const litStyle = (color: string, cell: number) =>
  ({
    '--lit': color,
    background: 'var(--lit)',
    borderColor: 'var(--lit)',
    color: '#000',
    boxShadow: `0 0 ${Math.max(4, 0.4 * cell)}px color-mix(in srgb, var(--lit) 40%, transparent)`,
  }) as CSSProperties

const Key = styled('button')(
  themed(({ theme }) => ({
    display: 'flex',
    alignItems: 'center',
    boxSizing: 'border-box',
    width: '100%',
    height: '100%',
    fontFamily: 'inherit',
    fontWeight: 700,
    letterSpacing: 0.3,
    lineHeight: LINE_HEIGHT,
    color: theme.palette.text.primary,
    cursor: 'pointer',
    touchAction: 'none',
    userSelect: 'none',
    transition: 'background-color 60ms, box-shadow 60ms',
    '& span': {
      overflow: 'hidden',
      display: '-webkit-box',
      WebkitBoxOrient: 'vertical',
      overflowWrap: 'anywhere',
    },
    '&:focus-visible': { outline: `2px solid ${theme.palette.primary.main}`, outlineOffset: 1 },
    '&:disabled': { cursor: 'default' },
    '&[data-mode=run]:disabled': { opacity: 0.45 },
  })),
)
