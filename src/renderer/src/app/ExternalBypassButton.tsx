/*
 * Draws one button that switches external inserts off together and, once none is on, offers to
 * switch them back on. The component derives its whole look from the console's values and keeps no
 * state of its own; a click goes to bypass() or restore(), which call the insert service and
 * report through notices. Bypassing acts at once, whereas restoring asks first, because it can
 * silence strips.
 */
import { useTheme } from '@mui/material/styles'
import { useShallow } from 'zustand/react/shallow'
import { isOn } from '../../../shared/domain/params'
import { confirm } from '../components/controls/confirm'
import { HintTooltip } from '../components/controls/HintTooltip'
import { StateButton } from '../components/controls/StateButton'
import {
  bypassExternalInserts,
  externalInserts,
  insertsToRestore,
  restoreExternalInserts,
} from '../services/externalInserts'
import { notify } from '../services/notices'
import { useConsoleStore } from '../state/consoleStore'
import { useParams } from '../state/selectors'
import { useSessionStore } from '../state/sessionStore'

/** For the moment when the outboard unit stops and every strip that runs through it goes silent. */
export function ExternalBypassButton() {
  const { wing } = useTheme()
  // The selector builds a new array on each run. useShallow compares it item by item, so other
  // console values can change without a redraw.
  const keys = useConsoleStore(useShallow(({ values }) => externalInserts(values).map(({ onKey }) => onKey)))
  const on = useParams(keys).filter(isOn).length
  // One key that the user may not write hides the button, so it is not offered for only a part of
  // the inserts.
  const allowed = useSessionStore(({ canWrite }) => keys.every(canWrite))
  const total = keys.length
  if (total === 0 || !allowed) return null
  // With 3 inserts of which 1 is on, a click still bypasses; only at 0 does it turn to restoring.
  const bypassed = on === 0
  return (
    <HintTooltip title={bypassed ? restoreHint(total) : bypassHint(total, on)}>
      <StateButton
        size="small"
        active={bypassed}
        activeColor={wing.colors.warning}
        aria-label={bypassed ? 'Switch external inserts back on' : 'Bypass external inserts'}
        onClick={() => void (bypassed ? restore() : bypass())}
      >
        EXT BYPASS
      </StateButton>
    </HintTooltip>
  )
}

async function bypass(): Promise<void> {
  const { switched, missing, noted } = await bypassExternalInserts()
  if (missing > 0) notify('error', `${notTaken(missing)} Press EXT BYPASS again.`)
  // A partial result gets the error alone: with 3 switched and 1 missing, the notice about
  // switching back on would come too early.
  if (switched === 0 || missing > 0) return
  const next = noted
    ? `Press EXT BYPASS again to switch ${switched === 1 ? 'it' : 'them'} back on.`
    : 'The app could not note which, so switching back on will offer every external insert that is off.'
  notify('warning', `${inserts(switched)} switched off. ${next}`)
}

async function restore(): Promise<void> {
  // Read before the question, so that its count and the later check speak of the same inserts. A
  // list that has shrunk meanwhile still passes; one with a new key does not.
  const asked = await insertsToRestore()
  const count = asked.length
  const [strips, they] = count === 1 ? ['Its strip goes', 'the strip goes'] : ['Their strips go', 'those strips go']
  const confirmed = await confirm({
    title: `Switch ${inserts(count)} back on?`,
    message: `${strips} through the outboard unit or plug-in computer again. If that is not running, ${they} silent.`,
    confirmLabel: 'Switch on',
    onDesk: true,
    // After a scene it would be others, which are off because that scene wants them to be.
    isStillTrue: async () => (await insertsToRestore()).every((key) => asked.includes(key)),
  })
  // A refusal counts as 0 missing and so ends without a notice.
  const missing = confirmed ? await restoreExternalInserts() : 0
  if (missing > 0) notify('error', `${notTaken(missing)} Try again.`)
}

const notTaken = (missing: number) => `The console has not taken it for ${inserts(missing)}.`

const inserts = (count: number) => `${count} external ${count === 1 ? 'insert' : 'inserts'}`

const restoreHint = (total: number) =>
  `${inserts(total)} ${total === 1 ? 'is' : 'are'} off. Click to switch ${total === 1 ? 'it' : 'the bypassed ones'} back on.`

/**
 * For 3 inserts, all on, this names "all 3 external inserts"; with 1 on, "the 1 external insert
 * that is on".
 */
function bypassHint(total: number, on: number): string {
  const all = total === 1 ? 'the external insert' : `all ${inserts(total)}`
  const which = on === total ? all : `the ${inserts(on)} that ${on === 1 ? 'is' : 'are'} on`
  return `Switch off ${which} at once, for when the outboard unit or plug-in computer stops.`
}
