/*
 * Shows the console's own time and date, and turns to a warning colour, icon and hint when the
 * clock reports an error.
 */
import WarningAmber from '@mui/icons-material/WarningAmber'
import Box from '@mui/material/Box'
import Tooltip from '@mui/material/Tooltip'
import { CLOCK_ERROR_HINT, useConsoleClock } from '../features/connection/useConsoleClock'
import { ink } from '../theme/ink'

export function ConsoleClock() {
  const clock = useConsoleClock()
  // Nothing is drawn until there is a reading. On narrow screens the clock is hidden by style
  // alone, so the hook above keeps running there.
  if (!clock) return null
  const { time, date, error } = clock
  return (
    <Tooltip title={error ? CLOCK_ERROR_HINT : 'Console date and time'}>
      <Box
        role="timer"
        aria-label={`Console clock ${time} ${date}${error ? ', clock error' : ''}`}
        sx={{
          display: { xs: 'none', md: 'flex' },
          alignItems: 'center',
          gap: 0.5,
          height: '100%',
          font: '12px var(--cv-mono)',
          color: ink(error ? 'warning.main' : 'text.secondary'),
        }}
      >
        {error && <WarningAmber sx={{ fontSize: 16 }} />}
        {time} · {date}
      </Box>
    </Tooltip>
  )
}
