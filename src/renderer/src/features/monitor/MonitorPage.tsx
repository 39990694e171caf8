import Box from '@mui/material/Box'
import { styled } from '@mui/material/styles'
import { EmptyPage } from '../../components/frame/EmptyPage'
import { useConsoleStore } from '../../state/consoleStore'
import { LeftOpen } from './LeftOpen'
import { MonitorOutput } from './MonitorOutput'
import { SoloPanel } from './SoloPanel'
import { TalkPanel } from './TalkPanel'

/** What the engineer hears, and whom he talks to. */
export function MonitorPage() {
  const known = useConsoleStore(({ topology }) => topology !== undefined)
  if (!known)
    return (
      <Box sx={{ display: 'flex', flexDirection: 'column', minHeight: '100%' }}>
        <LeftOpen talk="A" what="Talkback A was left open" />
        <LeftOpen talk="B" what="Talkback B was left open" />
        <EmptyPage>Connect to a console to see its monitoring.</EmptyPage>
      </Box>
    )
  return (
    <Columns>
      <div>
        <TalkPanel talk="A" />
        <TalkPanel talk="B" />
      </div>
      <div>
        <SoloPanel />
        <MonitorOutput n={1} />
        <MonitorOutput n={2} />
      </div>
    </Columns>
  )
}

export default MonitorPage

/** What is pressed in a hurry stands at the top: talkback and the end of a solo. */
const Columns = styled('div')(({ theme }) => ({
  display: 'grid',
  gridTemplateColumns: 'repeat(2, minmax(0, 1fr))',
  alignItems: 'start',
  gap: theme.spacing(2),
  padding: theme.spacing(2),
  // As wide as its half, whatever is written in it: a long line would push the TALK key below the other half.
  '& > div': { display: 'grid', gridTemplateColumns: 'minmax(0, 1fr)', gap: theme.spacing(2) },
  '@media (max-width: 1000px)': {
    gridTemplateColumns: 'minmax(0, 1fr)',
    '& > div': { display: 'contents' },
    '& > div:last-of-type > :first-of-type': { order: -1 },
  },
}))
