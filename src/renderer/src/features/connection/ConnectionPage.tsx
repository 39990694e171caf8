import Box from '@mui/material/Box'
import { PageHead } from '../../components/frame/PageHead'
import { useConnectionStore } from '../../state/connectionStore'
import { ConnectCard } from './ConnectCard'
import { DiagnosticsCard } from './DiagnosticsCard'
import { LinkedDeskCard } from './LinkedDeskCard'
import { StatusCard } from './StatusCard'

export function ConnectionPage() {
  const connected = useConnectionStore(({ connection }) => connection.status === 'connected')
  return (
    <Box sx={{ maxWidth: 1100, mx: 'auto', p: 2, display: 'flex', flexDirection: 'column', gap: 2 }}>
      <PageHead title="Console connection" />
      <Box
        sx={{ display: 'grid', gap: 2, gridTemplateColumns: { xs: 'minmax(0, 1fr)', md: 'repeat(2, minmax(0, 1fr))' } }}
      >
        <StatusCard />
        <ConnectCard />
      </Box>
      <LinkedDeskCard />
      {connected && <DiagnosticsCard />}
    </Box>
  )
}

export default ConnectionPage
