import { styled } from '@mui/material/styles'
import type { EqRta } from '../eq/useEqRta'

/** Why the analyser is on, and still no spectrum shows. */
export function RtaStatus({ rta }: { rta: EqRta }) {
  if (!rta.on || rta.onThisStrip) return null
  return <Note role="status">{reasonOf(rta)}</Note>
}

function reasonOf({ wasTaken, moveFailed, canMove, sourceLabel }: EqRta): string {
  if (wasTaken) return `The console’s RTA was moved to ${sourceLabel}. Press RTA twice to bring it back.`
  if (moveFailed) {
    return `The console’s RTA couldn’t be moved to this channel (it is on ${sourceLabel}): the console may be refusing remote changes.`
  }
  if (canMove) return `Moving the console’s RTA to this channel… it is on ${sourceLabel}.`
  return `The console’s RTA is analysing ${sourceLabel}, not this channel (the signed-in user can’t move it), so it isn’t shown here.`
}

/** Over the graph, so that it moves no knob when it comes. */
const Note = styled('p')(({ theme }) => ({
  position: 'absolute',
  // Below what the graph itself has to say, such as that the EQ is off.
  top: 52,
  left: 40,
  right: 12,
  margin: 0,
  fontSize: 12,
  lineHeight: '16px',
  color: theme.palette.warning.main,
  pointerEvents: 'none',
}))
