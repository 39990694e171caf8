/*
 * Shows the linked desk as a divider, a status dot, the desk's label and a caption. Dot colour and
 * status label come from one STATUS entry, which shownStatus() picks from the connection and the
 * swapping flag of the linked store.
 */
import { styled } from '@mui/material/styles'
import Typography from '@mui/material/Typography'
import { type ConnectionState, type ConnectionStatus, deskReading } from '../../../shared/domain/connection'
import { StatusDot } from '../components/controls/StatusDot'
import { DeskLabel } from '../components/frame/DeskLabel'
import { useLinkedStore } from '../state/linkedStore'
import { STATUS } from './connectionStatusUi'
import { DESK_GIVES_WAY } from './givesWay'

export function LinkedIndicator() {
  const { settings, connection } = useLinkedStore(({ state }) => state)
  const swapping = useLinkedStore((linked) => linked.swapping)
  // The caption prefers the desk's own name and is hidden on the narrowest screens, so the group's
  // aria-label carries this status label in both cases.
  const { label, color } = STATUS[shownStatus(connection, swapping)]
  return (
    <Parts role="group" aria-label={`${settings.label}: ${label}`}>
      <Divider />
      <StatusDot color={color} size={8} />
      <DeskLabel data-linked>{settings.label}</DeskLabel>
      <Typography
        component="span"
        variant="caption"
        noWrap
        sx={{ display: { xs: 'none', md: 'block' }, flexShrink: DESK_GIVES_WAY.linkedName }}
      >
        {connection.identity?.name || label}
      </Typography>
    </Parts>
  )
}

function shownStatus(connection: ConnectionState, swapping: boolean): ConnectionStatus {
  // Between two desks it is not disconnected.
  if (swapping) return 'connecting'
  // A reading that is still running outranks the connection's own status, so the desk does not
  // look ready before its values are in.
  return deskReading(connection) === 'running' ? 'syncing' : connection.status
}

/** They stand in the indicator's own row, so that all texts there give way in one order. */
const Parts = styled('span')({ display: 'contents' })

const Divider = styled('span')(({ theme }) => ({
  flexShrink: 0,
  width: 1,
  height: 20,
  background: theme.palette.divider,
}))
