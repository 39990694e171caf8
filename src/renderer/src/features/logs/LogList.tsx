/*
 * Draws log entries in a scrolling box and, while told to follow, keeps its end in view. Which
 * rows are open is the caller's state: a row gets a boolean looked up by its sequence number and
 * reports a press through the callback passed down to it. Rows bring bare markup with a class and
 * a data attribute, and the styled container here gives them their look through descendant
 * selectors. The tags and attributes in LogRow and the selectors below therefore have to change
 * together.
 */
import { styled } from '@mui/material/styles'
import { useLayoutEffect, useRef } from 'react'
import type { LogEntry } from '../../../../shared/domain/logs'
import { legible } from '../../theme/ink'
import { LogRow } from './LogRow'

interface LogListProps {
  rows: readonly LogEntry[]
  /** Keeps the newest in view. */
  follow: boolean
  /**
   * Holds sequence numbers, not positions, so an open row stays open when older entries are put
   * before it.
   */
  expanded: ReadonlySet<number>
  onToggle: (seq: number) => void
  /** Shown when there are no rows. */
  children: string
}

export function LogList({ rows, follow, expanded, onToggle, children }: LogListProps) {
  const list = useRef<HTMLDivElement>(null)
  // biome-ignore lint/correctness/useExhaustiveDependencies: each change of the rows moves the end of the list
  useLayoutEffect(() => {
    // The browser clamps scrollTop to the largest offset it can reach: 5000 px of content in a box
    // of 400 px ends up at 4600. As a layout effect this runs before the paint, so new rows don't
    // first appear below the edge. With follow off, the reader's position is left alone.
    if (follow && list.current) list.current.scrollTop = list.current.scrollHeight
  }, [rows, follow])
  return (
    <List ref={list} role="log" aria-label="Log entries" aria-live="off">
      {rows.length === 0 && <p>{children}</p>}
      {rows.map((entry) => (
        <LogRow key={entry.seq} entry={entry} expanded={expanded.has(entry.seq)} onToggle={onToggle} />
      ))}
    </List>
  )
}

/** One style sheet for all rows. What is out of view is neither laid out nor painted. */
const List = styled('div')(({ theme }) => {
  const { palette } = theme
  const print = (color: 'secondary' | 'info' | 'warning' | 'error') => legible(palette[color].main, palette.mode)
  return {
    flex: 1,
    minHeight: 200,
    overflow: 'auto',
    border: `1px solid ${palette.divider}`,
    borderRadius: theme.shape.borderRadius,
    background: palette.background.paper,
    font: '13px/20px var(--cv-mono)',
    userSelect: 'text',
    WebkitUserSelect: 'text',
    '& > p': { textAlign: 'center', color: palette.text.secondary },
    '& .entry': {
      display: 'grid',
      gridTemplateColumns: '12ch 6ch 12ch minmax(0, 1fr)',
      gap: theme.spacing(1.5),
      padding: '4px 12px',
      overflowWrap: 'anywhere',
      contentVisibility: 'auto',
      containIntrinsicSize: 'auto 28px',
      // Beside the rest a phone has room for a few letters.
      [theme.breakpoints.down('sm')]: { rowGap: 0, '& > span': { gridColumn: '1 / -1' } },
    },
    '& .entry[role=button]': { cursor: 'pointer', '@media (pointer: coarse)': { padding: '10px 12px' } },
    '& .entry:focus-visible': { outline: `2px solid ${palette.primary.main}`, outlineOffset: -2 },
    '& time, & small': { color: palette.text.secondary },
    '& i': { overflow: 'hidden', textOverflow: 'ellipsis', fontStyle: 'normal', color: print('secondary') },
    '& b': { color: palette.text.secondary },
    '& [data-level=info] b': { color: print('info') },
    '& [data-level=warn]': { background: 'rgb(255 176 32 / 6%)' },
    '& [data-level=warn] b': { color: print('warning') },
    '& [data-level=error]': { background: 'rgb(255 77 94 / 8%)' },
    '& [data-level=error] b, & [data-level=error] span': { color: print('error') },
    '& pre': {
      gridColumn: '1 / -1',
      margin: 0,
      padding: theme.spacing(1),
      overflow: 'auto',
      borderRadius: theme.shape.borderRadius,
      background: 'var(--cv-surface-raised)',
      font: 'inherit',
      cursor: 'text',
    },
  }
})
