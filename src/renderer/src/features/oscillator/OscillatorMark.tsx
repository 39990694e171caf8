import { styled } from '@mui/material/styles'
import { useIsOscillatorOn } from './liveRuns'

/** Stands on the menu's entry: noise that somebody forgot is looked for there. */
export const OscillatorMark = () => useIsOscillatorOn() && <Dot role="img" aria-label="on" />

const Dot = styled('span')(({ theme }) => ({
  position: 'absolute',
  top: 4,
  right: 12,
  width: 10,
  height: 10,
  borderRadius: 5,
  background: theme.palette.warning.main,
}))

export default OscillatorMark
