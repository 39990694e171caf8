/*
 * Shows how the linked desk is doing and offers to reconnect it, switch control to it or unlink
 * it. Label and connection come from the linked store, with the target's host in place of a name
 * that isn't known. Reconnecting and unlinking run through useWorking, whose flag turns the
 * buttons off, while switching goes through connectionService and shows by the store's swapping
 * flag.
 */
import LinkIcon from '@mui/icons-material/Link'
import LinkOff from '@mui/icons-material/LinkOff'
import SwapHoriz from '@mui/icons-material/SwapHoriz'
import Box from '@mui/material/Box'
import Button, { type ButtonProps } from '@mui/material/Button'
import { useTheme } from '@mui/material/styles'
import Typography from '@mui/material/Typography'
import { type ConnectionStatus, deskReading, readPercent } from '../../../../shared/domain/connection'
import type { ConnectionTarget } from '../../../../shared/domain/console'
import { HintTooltip } from '../../components/controls/HintTooltip'
import { StatusDot } from '../../components/controls/StatusDot'
import { useWorking } from '../../components/controls/useWorking'
import { api } from '../../services/api'
import { connectionService } from '../../services/connectionService'
import { valueOrNotice } from '../../services/notices'
import { useLinkedStore } from '../../state/linkedStore'
import { useManagesConnection } from '../../state/useManagesConnection'
import { useSwapBlocked } from '../../state/useSwapBlocked'

/** The linked desk at `target`, and what can be done with it. */
export function LinkedDeskStatus({ target }: { target: ConnectionTarget }) {
  const { state, swapping } = useLinkedStore()
  const { palette } = useTheme()
  const mayManage = useManagesConnection()
  const [working, work] = useWorking()
  const { connection } = state
  const { label } = state.settings
  const { status, sync, identity } = connection
  const percent = readPercent(sync)
  // Without a percentage the status word stands alone; with one it reads, for example, 'Reading
  // the desk… 40%'.
  const progress = percent === undefined ? STATUS_WORD[status] : `${STATUS_WORD[status]} ${percent}%`

  const isOff = working || swapping || !mayManage
  // Undefined when control can be switched; otherwise the reason why not, which both turns the
  // button off and serves as its tooltip.
  const blocked = useSwapBlocked()
  // Being connected isn't enough for the green dot: while the desk is still being read, it keeps
  // the warning colour.
  const isUp = status === 'connected' && deskReading(connection) !== 'running'
  return (
    <Box sx={{ mt: 2, display: 'flex', flexWrap: 'wrap', alignItems: 'center', gap: 1.5 }}>
      <Box
        role="status"
        aria-label={`${label}: ${STATUS_WORD[status]}`}
        sx={{ flex: '1 1 240px', display: 'flex', alignItems: 'center', gap: 1 }}
      >
        <StatusDot size={10} color={isUp ? palette.success.main : palette.warning.main} />
        <Typography sx={{ fontWeight: 700 }}>{label}</Typography>
        <Typography color="textSecondary">
          {identity?.name || target.host} · {swapping ? 'Switching desks…' : progress}
        </Typography>
      </Box>
      {status === 'disconnected' && !swapping && (
        <ActionButton
          variant="contained"
          startIcon={<LinkIcon />}
          disabled={isOff}
          onClick={() => void work(() => valueOrNotice(api().linked.link(target)))}
        >
          Reconnect
        </ActionButton>
      )}
      <HintTooltip title={blocked}>
        <ActionButton
          variant="outlined"
          startIcon={<SwapHoriz />}
          disabled={working || blocked !== undefined}
          onClick={() => void connectionService.swapDesks()}
        >
          Switch control to {label}
        </ActionButton>
      </HintTooltip>
      <ActionButton
        startIcon={<LinkOff />}
        disabled={isOff}
        onClick={() => void work(() => valueOrNotice(api().linked.unlink()))}
      >
        Unlink
      </ActionButton>
    </Box>
  )
}

/**
 * Typed over all of ConnectionStatus, so that a status added there won't compile until it has a
 * word here.
 */
const STATUS_WORD: Readonly<Record<ConnectionStatus, string>> = {
  idle: 'Not linked',
  disconnected: 'Disconnected',
  connecting: 'Connecting…',
  syncing: 'Reading the desk…',
  connected: 'Linked',
  reconnecting: 'Reconnecting…',
  error: 'Error',
}

/**
 * As sx follows the spread, one passed by a caller would be replaced and not merged; size comes
 * before it and can be overridden.
 */
const ActionButton = (props: ButtonProps) => <Button size="medium" {...props} sx={{ minHeight: 44 }} />
