import WarningAmber from '@mui/icons-material/WarningAmber'
import { styled } from '@mui/material/styles'
import Tooltip from '@mui/material/Tooltip'
import { GIVES_WAY } from './givesWay'
import { CLOCK_ERROR_HINT, useConsoleClock } from './useConsoleClock'

export function ConsoleClock() {
  const clock = useConsoleClock()
  if (!clock) return null
  const { time, date, error } = clock
  return (
    <Whole>
      <Tooltip title={error ? CLOCK_ERROR_HINT : 'Console date and time'}>
        <Reading
          role="timer"
          aria-label={`Console clock ${time} ${date}${error ? ', clock error' : ''}`}
          data-error={error}
        >
          {error && <WarningAmber sx={{ fontSize: 16 }} />}
          {time} · {date}
        </Reading>
      </Tooltip>
    </Whole>
  )
}

/** Shows the whole clock or, where that has no room, nothing: it then wraps to a line that is out of sight. */
const Whole = styled('div')(({ theme }) => ({
  display: 'flex',
  flexWrap: 'wrap',
  justifyContent: 'flex-end',
  height: 24,
  minWidth: 0,
  overflow: 'hidden',
  '&&': { flexShrink: GIVES_WAY.clock },
  '&::before': { content: '""', height: '100%' },
  [theme.breakpoints.down('md')]: { display: 'none' },
}))

const Reading = styled('div')(({ theme }) => ({
  display: 'flex',
  alignItems: 'center',
  gap: theme.spacing(0.5),
  height: '100%',
  font: '12px var(--cv-mono)',
  color: theme.palette.text.secondary,
  '&[data-error=true]': { color: theme.palette.warning.main },
}))
