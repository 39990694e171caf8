import { alpha, styled, useTheme } from '@mui/material/styles'
import type { ReactNode } from 'react'

// The plot within each drawing, in the drawing's units.
export const WIDTH = 640
export const LEFT = 44
export const PLOT_WIDTH = 584
export const TOP = 14
export const PLOT_HEIGHT = 122
export const BASE = TOP + PLOT_HEIGHT
export const MIDDLE = TOP + PLOT_HEIGHT / 2

/** What each colour of a drawing tells. */
export function useColours() {
  const { palette } = useTheme()
  return {
    line: palette.primary.main,
    fill: alpha(palette.primary.main, 0.22),
    accent: palette.warning.main,
    grid: alpha(palette.text.primary, 0.1),
    text: palette.text.secondary,
    strong: palette.text.primary,
    off: alpha(palette.text.primary, 0.25),
    paper: palette.background.paper,
  }
}

interface GraphicPanelProps {
  label: string
  caption?: string
  /** At the right end of the heading. */
  action?: ReactNode
  /** Whether it offers a control to this user. */
  interactive?: boolean
  children: ReactNode
}

export function GraphicPanel({ label, caption, action, interactive = false, children }: GraphicPanelProps) {
  return (
    <Frame role={interactive ? 'group' : 'img'} aria-label={label}>
      <header>
        <b>{label}</b>
        {caption && <span>{caption}</span>}
        {action}
      </header>
      {children}
    </Frame>
  )
}

interface DrawingProps {
  height?: number
  /** Given when it carries handles. */
  name?: string | undefined
  /** Also in a low window: its handles stand close together. */
  isWide?: boolean
  children: ReactNode
}

const WIDEST_PX = 880

/** Fills the width of its panel and keeps its proportions. */
export const Drawing = ({ height = 160, name, isWide, children }: DrawingProps) => (
  <svg
    viewBox={`0 0 ${WIDTH} ${height}`}
    role={name && 'group'}
    aria-label={name}
    aria-hidden={!name}
    style={isWide ? { maxWidth: WIDEST_PX } : undefined}
  >
    {children}
  </svg>
)

/** Frequencies as they are printed along an axis: "315", "1.25k". */
export const fmtHz = (hz: number): string => (hz < 1000 ? `${hz}` : `${hz / 1000}k`)

/** The outermost labels stay inside the plot. */
export function anchorAt(i: number, count: number) {
  if (i === 0) return 'start'
  return i === count - 1 ? 'end' : 'middle'
}

const Frame = styled('div')(({ theme: { palette, spacing } }) => ({
  padding: spacing(1.25, 1.5),
  border: `1px solid ${palette.divider}`,
  borderRadius: 8,
  background: alpha(palette.text.primary, 0.03),
  '& header': {
    display: 'flex',
    flexWrap: 'wrap',
    alignItems: 'baseline',
    columnGap: spacing(1.5),
    minHeight: 28,
    marginBottom: spacing(0.5),
    color: palette.text.secondary,
  },
  '& header b': { fontSize: 11, letterSpacing: 0.8, textTransform: 'uppercase' },
  '& > svg[viewBox]': {
    display: 'block',
    width: '100%',
    maxWidth: WIDEST_PX,
    margin: '0 auto',
    userSelect: 'none',
    '& text': { fill: palette.text.secondary, fontSize: 10 },
    // The knobs below stay in sight in a low window. A finger needs the whole width.
    '@media (max-height: 940px)': { maxWidth: `clamp(600px, 200vh - 1000px, ${WIDEST_PX}px)` },
    '@media (pointer: coarse)': { maxWidth: WIDEST_PX },
  },
  // A long caption breaks within its own room, beside the action.
  '& header > span': { flex: '1 1 200px', font: '12px/1.3 var(--cv-mono)' },
}))
