/*
 * Shows the log with filters, a pause, older history and a way to the log folder. Entries from
 * useLog pass through one filter, and the newest of those that match become the rows of LogList.
 * The counts on the level buttons take another path: they come from the entries before the filter.
 * Clearing deletes nothing and just moves a mark in the sequence numbers, which is why loading
 * older entries has to lift that mark again.
 */
import SearchIcon from '@mui/icons-material/Search'
import Button from '@mui/material/Button'
import Chip from '@mui/material/Chip'
import FormControlLabel from '@mui/material/FormControlLabel'
import InputAdornment from '@mui/material/InputAdornment'
import Switch from '@mui/material/Switch'
import { styled } from '@mui/material/styles'
import TextField from '@mui/material/TextField'
import ToggleButton from '@mui/material/ToggleButton'
import ToggleButtonGroup from '@mui/material/ToggleButtonGroup'
import Typography from '@mui/material/Typography'
import { useCallback, useDeferredValue, useMemo, useState } from 'react'
import {
  LOG_CATEGORIES,
  LOG_LEVELS,
  type LogCategory,
  type LogEntry,
  type LogLevel,
} from '../../../../shared/domain/logs'
import { PageHead } from '../../components/frame/PageHead'
import { isTablet } from '../../state/tabletMode'
import { ink } from '../../theme/ink'
import { LogList } from './LogList'
import { matchesLogFilter } from './logEntries'
import { openLogFolder, useLog } from './useLog'

/**
 * Bounds how many rows React has to keep. The filter still runs over the whole list, and the
 * status line gives both numbers when they differ.
 */
const MAX_RENDERED_ROWS = 1000

/**
 * Lies below any finite sequence number, so the test for cleared entries hides none, not even one
 * numbered 0.
 */
const NOTHING_CLEARED = Number.NEGATIVE_INFINITY

/** What the application did, for whoever looks for a fault. */
export function LogsPage() {
  const { entries, paused, newWhilePaused, pause, resume, history, loadOlder } = useLog()
  const [minLevel, setMinLevel] = useState<LogLevel>('debug')
  const [categories, setCategories] = useState<ReadonlySet<LogCategory>>(new Set())
  const [search, setSearch] = useState('')
  const [autoScroll, setAutoScroll] = useState(true)
  const [clearedThroughSeq, setClearedThroughSeq] = useState(NOTHING_CLEARED)
  const [expanded, setExpanded] = useState<ReadonlySet<number>>(new Set())
  // The field shows each keystroke at once, while the filter works with this deferred value and
  // may lag behind it, so a long list doesn't hold up typing. Trimmed, so that spaces alone count
  // as no search.
  const searched = useDeferredValue(search).trim()

  const matching = useMemo(() => {
    const filter = { minLevel, categories, search: searched, clearedThroughSeq }
    return entries.filter((entry) => matchesLogFilter(entry, filter))
  }, [entries, minLevel, categories, searched, clearedThroughSeq])
  // Entries come in ascending order, so the slice from the end keeps the newest: of 1500 matches
  // the first 500 drop out. With fewer than 1000 matches they all stay.
  const rows = useMemo(() => matching.slice(-MAX_RENDERED_ROWS), [matching])

  // The updater form reads the current set without depending on it, so the callback stays the same
  // between renders. LogRow is memoised, and a new function here would draw each row again
  // whenever one is toggled.
  const toggleRow = useCallback((seq: number) => setExpanded((open) => toggled(open, seq)), [])

  function clear() {
    // Taken from the entries before the filter, so what the filters hide is cleared too. While
    // paused this is the frozen list: paused at 120 with 130 live, entries 121 to 130 still show
    // after resuming. On an empty list the mark stays where it was.
    const last = entries.at(-1)
    if (last) setClearedThroughSeq(last.seq)
    setExpanded(new Set())
  }

  return (
    <Page data-fills data-reading>
      <Line>
        <PageHead title="Logs" />
        <TextField
          placeholder="Search messages and data"
          value={search}
          onChange={({ target }) => setSearch(target.value)}
          slotProps={{
            htmlInput: { 'aria-label': 'Search logs', autoComplete: 'off', spellCheck: false },
            input: {
              startAdornment: (
                <InputAdornment position="start">
                  <SearchIcon />
                </InputAdornment>
              ),
            },
          }}
          sx={{ flex: '1 1 260px' }}
        />
        <ToggleButtonGroup
          exclusive
          value={minLevel}
          onChange={(_, level: LogLevel | null) => level && setMinLevel(level)}
          aria-label="Minimum level"
        >
          {LOG_LEVELS.map((level) => (
            <ToggleButton key={level} value={level} aria-label={`${level} and above`} sx={{ minHeight: 44, py: 0 }}>
              <LevelCount level={level} entries={entries} clearedThroughSeq={clearedThroughSeq} />
            </ToggleButton>
          ))}
        </ToggleButtonGroup>
      </Line>

      <Line role="group" aria-label="Categories">
        <CategoryChip label="All categories" chosen={categories.size === 0} onClick={() => setCategories(new Set())} />
        {LOG_CATEGORIES.map((category) => (
          <CategoryChip
            key={category}
            label={category}
            chosen={categories.has(category)}
            onClick={() => setCategories(toggled(categories, category))}
          />
        ))}
      </Line>

      <Line>
        <Button
          variant={paused ? 'contained' : 'outlined'}
          color={paused ? 'warning' : 'primary'}
          onClick={paused ? resume : pause}
          // As wide as its longest text, so that what stands beside it stays under the finger.
          sx={{ minWidth: 184 }}
        >
          {!paused ? 'Pause' : newWhilePaused > 0 ? `Resume (${newWhilePaused} new)` : 'Resume'}
        </Button>
        <FormControlLabel
          label="Auto-scroll"
          control={<Switch checked={autoScroll} onChange={(_, on) => setAutoScroll(on)} />}
        />
        <Button onClick={clear}>Clear view</Button>
        <Button
          disabled={history !== 'more'}
          onClick={async () => {
            // Older entries have lower numbers than the mark and would stay hidden if it were
            // kept. Lifting it also brings back what was cleared before. When the request is
            // refused, the view stays as it is.
            if (await loadOlder()) setClearedThroughSeq(NOTHING_CLEARED)
          }}
        >
          {{ more: 'Load older', loading: 'Loading…', exhausted: 'No older entries' }[history]}
        </Button>
        <Typography variant="body2" color="textSecondary" role="status" sx={{ flex: 1, textAlign: 'right' }}>
          {matching.length > rows.length
            ? `Showing latest ${rows.length.toLocaleString()} of ${matching.length.toLocaleString()} matching entries`
            : `${matching.length.toLocaleString()} matching ${matching.length === 1 ? 'entry' : 'entries'}`}
          {/* After a crash those are what one looks for. */}
          {history === 'exhausted' && '. Earlier runs are in the log folder.'}
        </Typography>
        {!isTablet() && (
          <Button variant="outlined" onClick={() => void openLogFolder()}>
            Open log folder
          </Button>
        )}
      </Line>

      <LogList rows={rows} follow={autoScroll && !paused} expanded={expanded} onToggle={toggleRow}>
        {entries.length === 0 ? 'No log entries yet.' : 'No entries match the current filters.'}
      </LogList>
    </Page>
  )
}

/**
 * The result of delete tells whether the item was there, so one call both tests and removes: {a,
 * b} with b gives {a}, with c it gives {a, b, c}. The copy is needed because React compares state
 * by identity and would take a changed old set for no change.
 */
function toggled<T>(set: ReadonlySet<T>, item: T): ReadonlySet<T> {
  const next = new Set(set)
  if (!next.delete(item)) next.add(item)
  return next
}

/**
 * Palette paths, which ink turns into the colour of the text. The Record type makes a level
 * without a colour a type error.
 */
const LEVEL_COLOR: Record<LogLevel, string> = {
  debug: 'text.secondary',
  info: 'info.main',
  warn: 'warning.main',
  error: 'error.main',
}

interface LevelCountProps {
  level: LogLevel
  entries: readonly LogEntry[]
  clearedThroughSeq: number
}

function LevelCount({ level, entries, clearedThroughSeq }: LevelCountProps) {
  // Counts this level alone, although the button also lets through the levels above it: with 3
  // warnings and 2 errors, WARN reads 3 while the list holds 5. Category and search are left out
  // of it, so the counts need not add up to the number in the status line.
  const count = useMemo(
    () => entries.reduce((sum, entry) => sum + Number(entry.level === level && entry.seq > clearedThroughSeq), 0),
    [entries, level, clearedThroughSeq],
  )
  return (
    <Typography component="span" variant="body2" sx={{ fontWeight: 700, color: ink(LEVEL_COLOR[level]) }}>
      {level.toUpperCase()} {count}
    </Typography>
  )
}

interface CategoryChipProps {
  label: string
  chosen: boolean
  onClick: () => void
}

const CategoryChip = ({ label, chosen, onClick }: CategoryChipProps) => (
  <Chip
    label={label}
    color={chosen ? 'primary' : 'default'}
    variant={chosen ? 'filled' : 'outlined'}
    aria-pressed={chosen}
    onClick={onClick}
    sx={{ height: 40, borderRadius: 20 }}
  />
)

const Page = styled('div')(({ theme }) => ({
  height: '100%',
  display: 'flex',
  flexDirection: 'column',
  gap: theme.spacing(1.5),
  padding: theme.spacing(2),
}))

/**
 * Without flexShrink 0 a low window would squeeze the controls. As they keep their height, the
 * list takes up what is left of the page and scrolls within itself.
 */
const Line = styled('div')(({ theme }) => ({
  flexShrink: 0,
  display: 'flex',
  flexWrap: 'wrap',
  alignItems: 'center',
  gap: theme.spacing(1),
}))

export default LogsPage
