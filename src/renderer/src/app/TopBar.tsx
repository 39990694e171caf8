/*
 * Lays out the header: title and connection on the left, an empty box that takes up the free
 * width, then the buttons and notices that come and go, and a corner with clock and tools. The bar
 * has a fixed height and cuts off what overflows, so the styles below decide what yields when room
 * is short.
 */
import Box from '@mui/material/Box'
import { styled } from '@mui/material/styles'
import { StateButton } from '../components/controls/StateButton'
import { FullScreenButton } from '../components/frame/FullScreenButton'
import { useUiStore } from '../state/uiStore'
import { ConnectionIndicator } from './ConnectionIndicator'
import { ConsoleClock } from './ConsoleClock'
import { ExternalBypassButton } from './ExternalBypassButton'
import { GIVES_WAY } from './givesWay'
import { SoloIndicator } from './SoloIndicator'
import { UnfinishedSceneButton } from './UnfinishedSceneButton'
import { UpdatePill } from './UpdatePill'
import { UserMenu } from './UserMenu'

export function TopBar() {
  return (
    <Bar>
      <Title>CORVANE</Title>
      <ConnectionIndicator />
      <Box sx={{ flex: 1 }} />
      <UnfinishedSceneButton />
      <ExternalBypassButton />
      <SoloIndicator />
      <UpdatePill />
      <Corner>
        <ConsoleClock />
        <Tools>
          <FineModeSwitch />
          <FullScreenButton />
          <UserMenu />
        </Tools>
      </Corner>
    </Bar>
  )
}

function FineModeSwitch() {
  const fineMode = useUiStore((ui) => ui.fineMode)
  // The setter is fetched without a subscription; only fineMode itself needs to cause a redraw.
  const { setFineMode } = useUiStore.getState()
  return (
    <StateButton
      size="small"
      active={fineMode}
      activeColor="#3d9cff"
      aria-label="Fine fader mode"
      onClick={() => setFineMode(!fineMode)}
    >
      FINE
    </StateButton>
  )
}

/**
 * The rule for all children is as specific as a child's own single class, so the order of the
 * style sheets would decide between them. A child that should shrink therefore doubles its class
 * with '&&', as Corner does.
 */
const Bar = styled('header')(({ theme }) => ({
  flexShrink: 0,
  display: 'flex',
  alignItems: 'center',
  gap: theme.spacing(1),
  height: 48,
  padding: theme.spacing(0, 1),
  overflow: 'hidden',
  whiteSpace: 'nowrap',
  background: theme.palette.background.paper,
  borderBottom: `1px solid ${theme.palette.divider}`,
  // Short of room, some texts give way, each by a factor of its own.
  '& > *': { flexShrink: 0 },
}))

/** With the user's name cut to nothing. */
const LEAST_TOOLS_PX = 144

/** Where the clock has no room beside the tools, it wraps to a line below the bar, which is out of sight. */
const Corner = styled('div')(({ theme }) => ({
  display: 'flex',
  flexWrap: 'wrap-reverse',
  alignContent: 'flex-end',
  justifyContent: 'flex-end',
  columnGap: theme.spacing(1),
  height: '100%',
  minWidth: LEAST_TOOLS_PX,
  '&&': { flexShrink: GIVES_WAY.corner },
}))

/**
 * The basis is the least width and not that of the content, so a long user name does not push the
 * clock out. A clock of 80 px stays as long as the corner has 80 + 144 = 224 px plus the gap; what
 * is left over lets the tools grow up to their content.
 */
const Tools = styled('div')(({ theme }) => ({
  flex: `1 0 ${LEAST_TOOLS_PX}px`,
  minWidth: 0,
  maxWidth: 'max-content',
  display: 'flex',
  alignItems: 'center',
  gap: theme.spacing(1),
  height: '100%',
  // The name of the user shrinks alone.
  '& > :not(:last-child)': { flexShrink: 0 },
}))

const Title = styled('span')(({ theme }) => ({
  padding: theme.spacing(0, 1),
  fontWeight: 800,
  letterSpacing: 1,
  [theme.breakpoints.down('md')]: { display: 'none' },
}))
