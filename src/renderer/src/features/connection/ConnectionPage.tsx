/*
 * Lays out the page for connecting consoles and watching them, with its cards chosen by permission
 * and state. The status is shown regardless of either, but the form to connect takes the right to
 * manage connections. The linked desk appears with that right or once a desk is linked, and the
 * diagnostics only while connected.
 */
import Box from '@mui/material/Box'
import { linkedTarget } from '../../../../shared/domain/linkedDesk'
import { PageHead } from '../../components/frame/PageHead'
import { useConnectionStore } from '../../state/connectionStore'
import { useLinkedStore } from '../../state/linkedStore'
import { useCan } from '../../state/selectors'
import { ConnectCard } from './ConnectCard'
import { DiagnosticsCard } from './DiagnosticsCard'
import { LinkedDeskCard } from './LinkedDeskCard'
import { StatusCard } from './StatusCard'

export function ConnectionPage() {
  const connected = useConnectionStore(({ connection }) => connection.status === 'connected')
  // Selects a boolean, so that other changes to the linked desk don't render the page again.
  const isLinked = useLinkedStore(({ state }) => linkedTarget(state.settings) !== undefined)
  const mayManage = useCan({ capability: 'connection.manage' })
  return (
    <Box sx={{ maxWidth: 1100, mx: 'auto', p: 2, display: 'flex', flexDirection: 'column', gap: 2 }}>
      <PageHead title="Console connection">{!mayManage && 'Your role cannot connect or disconnect consoles.'}</PageHead>
      <Box
        sx={{ display: 'grid', gap: 2, gridTemplateColumns: { xs: 'minmax(0, 1fr)', md: 'repeat(2, minmax(0, 1fr))' } }}
      >
        <StatusCard />
        {mayManage && <ConnectCard />}
      </Box>
      {(mayManage || isLinked) && <LinkedDeskCard />}
      {connected && <DiagnosticsCard />}
    </Box>
  )
}

export default ConnectionPage
