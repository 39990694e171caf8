/*
 * Shows the console's global main/alt switch and asks before anything is written. A click does not
 * flip the control: it builds a question from the console values of that moment, and the write
 * goes out after a yes. To name the strips that would become audible, the code copies the values
 * with the switch already moved and compares the strips before and after. The same calculation
 * goes along with the question as a check, so that a list gone stale can be noticed.
 */
import FormControlLabel from '@mui/material/FormControlLabel'
import Switch from '@mui/material/Switch'
import { styled } from '@mui/material/styles'
import Tooltip from '@mui/material/Tooltip'
import { ALT_SWITCH, isOnAlt } from '../../../../shared/domain/altSources'
import { ALL_STRIPS } from '../../../../shared/domain/console'
import { ioId, type StripId } from '../../../../shared/domain/entities'
import { isStripHeard, playsNothing } from '../../../../shared/domain/outlets'
import { isOn, P, paramKey } from '../../../../shared/domain/params'
import { confirm } from '../../components/controls/confirm'
import { consoleService } from '../../services/consoleService'
import { useConsoleStore } from '../../state/consoleStore'
import { numberedName } from '../../state/identitySelectors'
import { useBool, useCanWrite, useHasParam } from '../../state/selectors'
import { carrierOscillator, liveCarriers } from '../../utils/carriers'
import { someNames } from '../../utils/someNames'

/**
 * Reads the store directly instead of through a hook, because it runs inside a click and needs the
 * names of that moment.
 */
const namesOf = (strips: readonly StripId[]) => {
  const { values } = useConsoleStore.getState()
  return someNames(strips.map((strip) => numberedName(values, strip)))
}

function toAlt() {
  // This list is frozen when the question is built. It is both what the text names and what the
  // check below compares with.
  const opened = tonesOpenedByAlt()
  const tones = opened.length > 0 ? ` Open now, with an oscillator there: ${namesOf(opened)}. It is heard at once.` : ''
  return {
    title: 'Switch every channel to its alt source',
    message: `Every channel switches to its alt source now, e.g. the multitrack playback for a virtual soundcheck. Live inputs are not heard until you switch back.${tones}`,
    confirmLabel: 'Switch to alt',
    onDesk: true,
    // Strips that have dropped out since do no harm, but a new one makes the answer false. With CH
    // 1 and CH 2 named, CH 1 alone still passes, while CH 1 and CH 3 do not.
    isStillTrue: async () => tonesOpenedByAlt().every((strip) => opened.includes(strip)),
    destructive: true,
  }
}

/** Who plays an oscillator to the PA as soon as the console is on the alt sources. */
function tonesOpenedByAlt(): StripId[] {
  const { values } = useConsoleStore.getState()
  // A copy with the switch already on, so that the same functions can judge a state which the
  // console is not in yet. The store itself stays untouched.
  const after = { ...values, [ALT_SWITCH]: true }
  return liveCarriers(after).filter((strip) => {
    const osc = ioId('in', 'OSC', carrierOscillator(after, strip) ?? 1)
    // A strip that is on alt already does not change with the switch, so it is left out. A muted
    // oscillator cannot be heard and is left out as well.
    return !isOnAlt(values, strip) && !isOn(values[paramKey(osc, P.mute)]) && isStripHeard(after, strip)
  })
}

function toMain() {
  const { values } = useConsoleStore.getState()
  const opened = openedByMain()
  const open = namesOf(opened)
  // These have their own alt switch on, so the global one does not bring them back. Without this
  // sentence the engineer would expect their live inputs.
  const staying = namesOf(ALL_STRIPS.filter((strip) => isOn(values[paramKey(strip, P.inputAltSourceOn)])))
  const rest = staying
    ? `Every other channel goes back to its main (live) input now. Staying on alt by their own switch: ${staying}.`
    : 'Every channel goes back to its main (live) input now.'
  return {
    title: 'Back to main sources',
    message: open ? `${rest} Open now: ${open}. They are heard at once.` : rest,
    confirmLabel: 'Back to main',
    onDesk: true,
    // The pastor's microphone, unmuted on alt meanwhile, would be live and nobody told.
    isStillTrue: async () => openedByMain().every((strip) => opened.includes(strip)),
  }
}

/** Whose live input is heard as soon as the console is back on the main sources. */
function openedByMain(): StripId[] {
  const { values } = useConsoleStore.getState()
  const after = { ...values, [ALT_SWITCH]: false }
  // Four conditions must hold together: the strip is on alt now, leaves it with the switch, has
  // something to play on main, and gets through to be heard. A strip kept on alt by its own switch
  // fails the second one.
  return ALL_STRIPS.filter(
    (strip) =>
      isOnAlt(values, strip) && !isOnAlt(after, strip) && !playsNothing(after, strip) && isStripHeard(after, strip),
  )
}

/** The whole console on its alternative sources. It moves only when the console has been told. */
export function AltSwitch() {
  const exists = useHasParam(ALT_SWITCH)
  const isAlt = useBool(ALT_SWITCH)
  const canWrite = useCanWrite(ALT_SWITCH)
  // Stands after the hooks, since React needs the same hooks in the same order at each render.
  if (!exists) return null

  async function ask() {
    // The value written is the opposite of the state that was asked about. If the console is
    // switched by someone else while the question is open, a yes still does what the text said.
    if (await confirm(isAlt ? toMain() : toAlt())) await consoleService.set(ALT_SWITCH, !isAlt)
  }
  return (
    <Tooltip title="Global main/alt switch on the console (virtual soundcheck)" describeChild>
      <Frame data-alt={isAlt}>
        <FormControlLabel
          control={
            <Switch
              checked={isAlt}
              disabled={!canWrite}
              onChange={() => void ask()}
              slotProps={{ input: { 'aria-label': 'All channels on alt source' } }}
            />
          }
          label={isAlt ? <b>ALL CHANNELS ON ALT SOURCE</b> : 'All channels on alt source'}
        />
      </Frame>
    </Tooltip>
  )
}

const Frame = styled('span')(({ theme }) => ({
  padding: theme.spacing(0, 1.5),
  borderRadius: theme.shape.borderRadius,
  '&[data-alt=true]': { background: theme.palette.warning.dark, color: theme.palette.warning.contrastText },
}))
