/*
 * Draws the button that sums up the connection: a status dot, the desk's name or else the status,
 * the read progress, the latency and a note when updates are contended. The connection store
 * supplies these, while the linked store decides whether a second desk is shown as well. Latency
 * is a component of its own that also looks at the user's preference.
 */
import Box from '@mui/material/Box'
import ButtonBase from '@mui/material/ButtonBase'
import { styled } from '@mui/material/styles'
import Tooltip from '@mui/material/Tooltip'
import Typography from '@mui/material/Typography'
import { useNavigate } from 'react-router'
import { type ConnectionState, readPercent } from '../../../shared/domain/connection'
import { isSameDesk } from '../../../shared/domain/console'
import { linkedTarget } from '../../../shared/domain/linkedDesk'
import { StatusDot } from '../components/controls/StatusDot'
import { DeskLabel } from '../components/frame/DeskLabel'
import { LINK_HEALTH_COLOR, linkHealthHint } from '../features/connection/linkHealthUi'
import { useConnectionStore } from '../state/connectionStore'
import { useLinkedStore } from '../state/linkedStore'
import { useSessionStore } from '../state/sessionStore'
import { ink } from '../theme/ink'
import { STATUS } from './connectionStatusUi'
import { DESK_GIVES_WAY, GIVES_WAY } from './givesWay'
import { LinkedIndicator } from './LinkedIndicator'
import { SwapDesksButton } from './SwapDesksButton'

/** Which desk this window works on and how well it answers; it leads to the connection page. */
export function ConnectionIndicator() {
  // The whole connection is selected because Latency and its tooltip helper take it as one object.
  const connection = useConnectionStore((store) => store.connection)
  const { settings } = useLinkedStore(({ state }) => state)
  const navigate = useNavigate()
  const { status, identity, sync, subscriptionContended } = connection
  // Without a linked desk, the primary label, the linked indicator and the swap button all drop
  // out. The swap button stands beside the indicator, not in it, as one button must not contain
  // another.
  const linked = linkedTarget(settings)
  // Undefined leaves the percentage out; 0 is still shown as 0%, since the check below is against
  // undefined.
  const percent = readPercent(sync)
  // The label stands in for the name while the desk has none, and follows the name once its
  // identity is known.
  const { label, color } = STATUS[status]
  return (
    <>
      <Indicator aria-label={`Connection: ${label}`} onClick={() => navigate('/connect')}>
        <StatusDot color={color} size={10} glow />
        {/* The desk that was left can be the linked one now, and bears that label. */}
        {linked && !isSameDesk(connection.target, linked) && <DeskLabel>{settings.primaryLabel}</DeskLabel>}
        <Typography component="span" variant="body2" noWrap sx={{ fontWeight: 700, flexShrink: DESK_GIVES_WAY.name }}>
          {identity?.name || label}
        </Typography>
        {identity && (
          <Typography
            component="span"
            variant="caption"
            color="textSecondary"
            noWrap
            sx={{ flexShrink: DESK_GIVES_WAY.status }}
          >
            {label}
            {percent !== undefined && ` ${percent}%`}
          </Typography>
        )}
        <Latency connection={connection} />
        {subscriptionContended && (
          <Typography
            component="span"
            variant="caption"
            noWrap
            sx={{ color: ink('warning.main'), flexShrink: DESK_GIVES_WAY.contended }}
          >
            · another app holds updates
          </Typography>
        )}
        {linked && <LinkedIndicator />}
      </Indicator>
      {linked && <SwapDesksButton />}
    </>
  )
}

function Latency({ connection }: { connection: ConnectionState }) {
  // Latency is shown until a profile says otherwise, so a missing profile counts as yes and only a
  // stored false hides it.
  const isWanted = useSessionStore(({ profile }) => profile?.preferences.showLatency ?? true)
  const { status, latencyMs, linkHealth = 'good' } = connection
  // A figure left over from before a connection was lost is not shown. A latency of 0 passes,
  // because only undefined counts as not measured.
  if (!isWanted || latencyMs === undefined || status !== 'connected') return null
  // Shared by the visible text and the spoken label, so both give the same rounding: 12.34 becomes
  // "12.3 ms".
  const latency = `${latencyMs.toFixed(1)} ms`
  return (
    <Tooltip title={linkHealthHint(connection) ?? 'Round trip latency'}>
      <Box
        component="span"
        aria-label={`Latency ${latency}${linkHealth === 'good' ? '' : `, ${linkHealth}`}`}
        sx={{
          font: '12px var(--cv-mono)',
          fontWeight: linkHealth === 'poor' ? 800 : 400,
          color: ink(LINK_HEALTH_COLOR[linkHealth]),
        }}
      >
        {latency}
      </Box>
    </Tooltip>
  )
}

/**
 * The doubled `&&` raises the specificity, so that this flexShrink beats a single-class rule from
 * ButtonBase whatever the order of the style sheets. Text that no longer fits as the button
 * shrinks is cut off at its edge, and minWidth keeps 44 pixels to press.
 */
const Indicator = styled(ButtonBase)(({ theme }) => ({
  height: 36,
  '@media (pointer: coarse)': { height: 40 },
  minWidth: 44,
  justifyContent: 'flex-start',
  gap: theme.spacing(1),
  padding: theme.spacing(0, 1.25),
  borderRadius: theme.shape.borderRadius,
  background: 'var(--cv-surface-raised)',
  overflow: 'hidden',
  '&&': { flexShrink: GIVES_WAY.desk },
}))
