import Box from '@mui/material/Box'
import { EmptyPage } from '../../components/frame/EmptyPage'
import { useConsoleStore } from '../../state/consoleStore'
import { MonitorOutput } from './MonitorOutput'
import { SoloPanel } from './SoloPanel'
import { TalkPanel } from './TalkPanel'

/** What the engineer hears, and whom he talks to. */
export function MonitorPage() {
  const known = useConsoleStore(({ topology }) => topology !== undefined)
  if (!known) return <EmptyPage>Connect to a console to see its monitoring.</EmptyPage>
  return (
    <Box
      sx={{
        display: 'grid',
        gap: 2,
        alignItems: 'start',
        gridTemplateColumns: { xs: 'minmax(0, 1fr)', xl: 'repeat(2, minmax(0, 1fr))' },
        p: 2,
      }}
    >
      <SoloPanel />
      <Box sx={{ display: 'grid', gap: 2 }}>
        <MonitorOutput n={1} />
        <MonitorOutput n={2} />
      </Box>
      <TalkPanel talk="A" />
      <TalkPanel talk="B" />
    </Box>
  )
}

export default MonitorPage
