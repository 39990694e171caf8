import { type KeyboardEvent, type MouseEvent, memo } from 'react'
import type { LogEntry } from '../../../../shared/domain/logs'
import { formatLogDate, formatLogTime, stringifyLogData, subjectOf } from './logEntries'

interface LogRowProps {
  entry: LogEntry
  expanded: boolean
  onToggle: (seq: number) => void
}

/** One entry. With data it opens and closes. Its look comes from the list, since there are a thousand of them. */
export const LogRow = memo(function LogRow({ entry, expanded, onToggle }: LogRowProps) {
  const { seq, ts, level, category, message, data } = entry
  const hasData = data !== undefined && Object.keys(data).length > 0
  const subject = subjectOf(data)
  const toggle = () => onToggle(seq)
  const opens = hasData && {
    role: 'button',
    tabIndex: 0,
    'aria-expanded': expanded,
    onClick: (event: MouseEvent) => {
      // A row whose text was just marked to be copied stays as it is.
      if (!(event.target as Element).closest('pre') && getSelection()?.type !== 'Range') toggle()
    },
    onKeyDown: (event: KeyboardEvent) => {
      if (event.key !== 'Enter' && event.key !== ' ') return
      event.preventDefault()
      toggle()
    },
  }
  return (
    <div className="entry" data-level={level} {...opens}>
      <time title={formatLogDate(ts)}>{formatLogTime(ts)}</time>
      <b>{level.toUpperCase()}</b>
      <i>{category}</i>
      <span>
        {subject ? `${message}: ${subject}` : message}
        {hasData && !expanded && <small> {'{…}'}</small>}
      </span>
      {hasData && expanded && <pre>{stringifyLogData(data)}</pre>}
    </div>
  )
})
