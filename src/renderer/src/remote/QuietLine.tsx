import Alert from '@mui/material/Alert'
import { styled } from '@mui/material/styles'
import { hostNoun } from '../state/tabletMode'
import { DarkScreen } from './DarkScreen'

/** Lies over the line that says how well the console answers, which nobody knows now. Nothing moves under a finger. */
export function QuietLine() {
  return (
    <DarkScreen>
      <Line severity="warning">The {hostNoun()} doesn’t hear you just now.</Line>
    </DarkScreen>
  )
}

const Line = styled(Alert)(({ theme }) => ({
  position: 'fixed',
  inset: '0 0 auto',
  zIndex: theme.zIndex.tooltip + 1,
  minHeight: 48,
  boxSizing: 'border-box',
  paddingBlock: 'env(safe-area-inset-top) 0',
  alignItems: 'center',
  borderRadius: 0,
  borderBottom: `2px solid ${theme.palette.warning.main}`,
  fontWeight: 700,
  pointerEvents: 'none',
}))
