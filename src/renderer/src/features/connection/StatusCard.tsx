/*
 * Shows the facts of the session with the desk in control, and below them the lines that its state
 * calls for, from a clock error to the message counts. Everything comes from the connection in the
 * store, the console's clock and the user's right to manage connections; nothing here changes the
 * connection. A missing fact keeps its place with a dash, whereas a line without a cause isn't
 * drawn.
 */
import Alert from '@mui/material/Alert'
import Box from '@mui/material/Box'
import LinearProgress from '@mui/material/LinearProgress'
import { styled } from '@mui/material/styles'
import Typography from '@mui/material/Typography'
import type { ReactNode } from 'react'
import { RECONNECT_INTERVAL_MS, type SyncProgress } from '../../../../shared/domain/connection'
import { lostDeskText, useConnectionStore } from '../../state/connectionStore'
import { useCan } from '../../state/selectors'
import { ink } from '../../theme/ink'
import { Card } from './Card'
import { LINK_HEALTH_COLOR, linkHealthHint } from './linkHealthUi'
import { CLOCK_ERROR_HINT, useConsoleClock } from './useConsoleClock'

/** The session with the desk in control, and whatever is wrong with it. */
export function StatusCard() {
  const connection = useConnectionStore((store) => store.connection)
  const clock = useConsoleClock()
  const mayManage = useCan({ capability: 'connection.manage' })
  const { status, target, identity, latencyMs, sync, reconnectAttempt = 0, lastError, networkHint, stats } = connection
  const healthColor = LINK_HEALTH_COLOR[connection.linkHealth ?? 'good']
  // Link health is judged only while connected. The hint also decides whether the latency is
  // coloured, so without one the figure keeps its normal colour.
  const healthHint = status === 'connected' ? linkHealthHint(connection) : undefined
  return (
    <Card title="Status">
      <Facts>
        <Fact name="Console Name">{identity?.name}</Fact>
        <Fact name="Firmware Version" mono>
          {identity?.firmware}
        </Fact>
        <Fact name="IP Address" mono>
          {identity?.ip || target?.host}
        </Fact>
        <Fact name="Connection Status">{status}</Fact>
        <Fact name="Round Trip Latency" mono color={healthHint && healthColor}>
          {latencyMs !== undefined && `${latencyMs.toFixed(1)} ms`}
        </Fact>
        {clock && (
          <Fact name="Console Clock" mono color={clock.error ? 'warning.main' : undefined}>
            {clock.time} · {clock.date}
          </Fact>
        )}
      </Facts>

      {clock?.error && <Line color="warning.main">{CLOCK_ERROR_HINT}</Line>}
      {healthHint && (
        <Line color={healthColor} role="status">
          {healthHint}
        </Line>
      )}
      {sync && sync.total > 0 && <ReadProgress {...sync} />}
      {status === 'reconnecting' && (
        <Line color="warning.main">
          Reconnecting every {RECONNECT_INTERVAL_MS / 1000} s (attempt {reconnectAttempt}) — {lastError}
        </Line>
      )}
      {status === 'disconnected' && lastError && (
        <Notice severity="warning">{lostDeskText(lastError, mayManage)}</Notice>
      )}
      {status === 'reconnecting' && networkHint && <Notice severity="error">{networkHint}</Notice>}
      {connection.subscriptionContended && (
        <Line color="warning.main">
          Another application holds the console's OSC update subscription. Corvane is polling to stay in sync.
        </Line>
      )}
      {stats && (
        <Line color="text.secondary" mono>
          tx {stats.txMessages} · rx {stats.rxMessages} · dropped {stats.droppedMessages}
        </Line>
      )}
    </Card>
  )
}

/**
 * Must only be drawn with a total above 0, as the caller checks, because it is the divisor. 50 of
 * 200 gives 25 percent, and the cap holds the bar at 100 should `done` exceed the total.
 */
function ReadProgress({ done, total }: SyncProgress) {
  return (
    <Box sx={{ mt: 1.5 }}>
      <Typography variant="body2">
        Synchronising {done} / {total} parameters…
      </Typography>
      <LinearProgress
        variant="determinate"
        value={Math.min(100, (done / total) * 100)}
        aria-label="Read progress"
        sx={{ mt: 0.75 }}
      />
    </Box>
  )
}

interface FactProps {
  name: string
  mono?: boolean
  color?: string | undefined
  children: ReactNode
}

/**
 * Children that are false, undefined or empty show as a dash, which lets callers pass a condition
 * and a text joined by &&. A bare number 0 would turn into a dash too; the latency comes as text,
 * so 0 reads '0.0 ms'.
 */
function Fact({ name, mono = false, color, children }: FactProps) {
  return (
    <div>
      <Typography component="dt" variant="caption" color="textSecondary">
        {name}
      </Typography>
      <Typography component="dd" noWrap sx={{ m: 0, fontWeight: 600, color: color && ink(color), ...(mono && MONO) }}>
        {children || '—'}
      </Typography>
    </div>
  )
}

// Columns of their own, so that a latency that gets longer moves nothing beside it.
const Facts = styled('dl')(({ theme }) => ({
  margin: 0,
  display: 'grid',
  gridTemplateColumns: 'repeat(auto-fill, minmax(190px, 1fr))',
  gap: theme.spacing(1.5, 2),
}))

/**
 * Spread last in a fact, so that its weight of 400 replaces the usual 600. A line takes it over as
 * well but sets the size to 12 instead of 14.
 */
const MONO = { fontFamily: 'var(--cv-mono)', fontSize: 14, fontWeight: 400 }

/**
 * Only the link health passes a role: 'status' makes it a live region, so screen readers can
 * announce a new hint without a move of the focus.
 */
function Line({ color, mono, role, children }: Omit<FactProps, 'name'> & { role?: 'status' }) {
  return (
    <Typography
      variant="body2"
      role={role}
      sx={{ mt: 1.5, color: color && ink(color), ...(mono && { ...MONO, fontSize: 12 }) }}
    >
      {children}
    </Typography>
  )
}

const Notice = styled(Alert)(({ theme }) => ({ marginTop: theme.spacing(1.5) }))
