import { MenuMark } from '../../components/frame/MenuMark'
// On every page, since a run may end while another one is open.
import './leftRuns'
import { useIsOscillatorOn } from './liveRuns'

/** Stands on the menu's entry: noise that somebody forgot is looked for there. */
export const OscillatorMark = () =>
  useIsOscillatorOn() && (
    <MenuMark role="img" aria-label="on">
      ON
    </MenuMark>
  )

export default OscillatorMark
