import { styled } from '@mui/material/styles'
import Typography from '@mui/material/Typography'
import type { ConnectionState, ConnectionStatus } from '../../../shared/domain/connection'
import { useLinkedStore } from '../state/linkedStore'
import { STATUS } from './connectionStatusUi'
import { DeskLabel } from './DeskLabel'
import { StatusDot } from './StatusDot'

export function LinkedIndicator() {
  const { settings, connection } = useLinkedStore(({ state }) => state)
  const swapping = useLinkedStore((linked) => linked.swapping)
  const { label, color } = STATUS[shownStatus(connection, swapping)]
  return (
    <Linked role="group" aria-label={`${settings.label}: ${label}`}>
      <StatusDot color={color} size={8} />
      <DeskLabel>{settings.label}</DeskLabel>
      <Typography component="span" variant="caption" noWrap sx={{ display: { xs: 'none', md: 'block' } }}>
        {connection.identity?.name || label}
      </Typography>
    </Linked>
  )
}

function shownStatus({ status, sync }: ConnectionState, swapping: boolean): ConnectionStatus {
  // Between two desks it is not disconnected.
  if (swapping) return 'connecting'
  return status === 'connected' && sync ? 'syncing' : status
}

const Linked = styled('span')(({ theme }) => ({
  display: 'flex',
  alignItems: 'center',
  gap: theme.spacing(0.75),
  minWidth: 0,
  paddingLeft: theme.spacing(1),
  borderLeft: `1px solid ${theme.palette.divider}`,
}))
