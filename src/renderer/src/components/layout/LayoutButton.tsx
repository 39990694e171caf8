/*
 * Draws a layout button with its label, an optional reason below it and a glow while it is active.
 * Sizes follow the grid cell, and the number of label lines follows the height that the reason
 * leaves. Inline styles carry what differs between buttons, while `Key` holds the shared rules and
 * reads state from the data and aria attributes. A press goes either to the hold handlers or to
 * `onClick`, never to both.
 */
import { styled, useTheme } from '@mui/material/styles'
import type { CSSProperties } from 'react'
import type { WidgetStyle } from '../../../../shared/schemas/layout'
import { clamp } from '../../../../shared/utils/faderLaw'
import { themed } from '../../theme/themed'
import { ignoreStrayKeys } from '../gestures/ignoreStrayKeys'
import { type Hold, useHoldHandlers } from '../gestures/useHoldHandlers'
import type { StripMark } from '../strip/stripMark'
import type { WidgetMode } from './widgetProps'
import { fontSizeFor, justifyFor, surfaceStyle } from './widgetStyle'

interface LayoutButtonProps {
  label: string
  active: boolean
  /**
   * When left out, the accent of the style is used, then the primary colour of the theme.
   */
  activeColor?: string | undefined
  disabled?: boolean | undefined
  /** It looks off, but a press says why. */
  isDead?: boolean | undefined
  mode: WidgetMode
  cell: number
  /** In pixels. */
  height: number
  style: WidgetStyle
  /** For a button that latches. */
  pressedState?: boolean | undefined
  /**
   * Ignored when `hold` is given.
   */
  onClick?: (() => void) | undefined
  /** A button that acts while it is held: it has no click. */
  hold?: Hold | undefined
  /** What the light of a button that mutes or opens a strip doesn't tell. */
  reason?: StripMark | undefined
  'aria-label'?: string | undefined
}

/**
 * Used by the stylesheet and by the count of lines alike: were they to differ, the label would be
 * cut wrongly.
 */
const LINE_HEIGHT = 1.15
const MAX_LINES = 3

/** The face of every button of a layout. */
export function LayoutButton(props: LayoutButtonProps) {
  const { label, active, mode, cell, height, style, pressedState, onClick, hold, reason } = props
  // `isDead` is left out on purpose of this: a disabled button gets no click and couldn't say why
  // it is dead.
  const disabled = props.disabled || mode === 'design'
  // Hooks must run on every render, so this is called without a `hold` too; the result is then not
  // used.
  const holding = useHoldHandlers(hold)
  const { palette } = useTheme()
  const font = fontSizeFor(style, cell)
  const reasonPx = Math.max(9, 0.7 * font)
  // With a height of 60 and a font of 16, a line takes 18.4 pixels and three fit. A reason of 11.2
  // pixels leaves 48.8, so two fit. Even a button that is too low keeps one line.
  const lines = clamp(Math.floor((height - (reason ? reasonPx : 0)) / (LINE_HEIGHT * font)), 1, MAX_LINES)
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
      aria-description={reason?.spoken}
      aria-pressed={pressedState}
      data-mode={mode}
      data-forgiving=""
      aria-disabled={props.isDead}
      disabled={disabled}
      style={{
        ...surface,
        padding: `0 ${Math.max(2, 0.25 * cell)}px`,
        alignItems: justifyFor(style.textAlign),
        textAlign: style.textAlign ?? 'center',
        fontSize: font,
        fontWeight: style.fontWeight,
        color: style.foreground,
        ...(active && litStyle(props.activeColor ?? style.accent ?? palette.primary.main, cell)),
      }}
      {...(hold ? holding : { onClick, onKeyDown: ignoreStrayKeys })}
    >
      <span style={{ WebkitLineClamp: lines }}>{label}</span>
      {reason && (
        <small data-heard={reason.isHeard} style={{ fontSize: reasonPx }}>
          {reason.text}
        </small>
      )}
    </Key>
  )
}

/**
 * Spread last into the button's style, so it overrides the background, border and text colours set
 * before it. The cast is needed because `CSSProperties` knows no custom properties such as
 * `--lit`. The glow grows with the cell: 9.6 pixels at a cell of 24, and never less than 4.
 */
const litStyle = (color: string, cell: number) =>
  ({
    '--lit': color,
    background: 'var(--lit)',
    borderColor: 'var(--lit)',
    color: '#000',
    boxShadow: `0 0 ${Math.max(4, 0.4 * cell)}px color-mix(in srgb, var(--lit) 40%, transparent)`,
  }) as CSSProperties

/**
 * Only run mode dims disabled buttons: in design mode they all are, and the layout would look
 * faded.
 */
const Key = styled('button')(
  themed(({ theme }) => ({
    display: 'flex',
    flexDirection: 'column',
    justifyContent: 'center',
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
    // Else a low button would cut its label for the reason.
    '& > *': { flexShrink: 0, maxWidth: '100%' },
    '& small': {
      boxSizing: 'border-box',
      overflow: 'hidden',
      textOverflow: 'ellipsis',
      whiteSpace: 'nowrap',
      padding: '0 4px',
      borderRadius: 3,
      color: 'var(--cv-mute)',
      fontWeight: 800,
      letterSpacing: 0,
      lineHeight: 1.05,
    },
    '& small[data-heard]': { color: 'var(--cv-sof)' },
    // On the colour of a lit button red can't be read.
    '&[aria-pressed=true] small': { background: 'var(--cv-strip-bg)' },
    '&:focus-visible': { outline: `2px solid ${theme.palette.primary.main}`, outlineOffset: 1 },
    '&:disabled': { cursor: 'default' },
    '&[data-mode=run]:is(:disabled, [aria-disabled=true])': { opacity: 0.45 },
  })),
)
