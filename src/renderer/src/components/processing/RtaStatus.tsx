import Typography from '@mui/material/Typography'
import { ink } from '../../theme/ink'
import type { EqRta } from '../eq/useEqRta'

/** Why the analyser is on, and still no spectrum shows. */
export function RtaStatus({ rta }: { rta: EqRta }) {
  if (!rta.on || rta.onThisStrip) return null
  return (
    <Typography role="status" variant="caption" component="p" sx={{ mt: 1, color: ink('warning.main') }}>
      {reasonOf(rta)}
    </Typography>
  )
}

function reasonOf({ moveFailed, canMove, sourceLabel }: EqRta): string {
  if (moveFailed) {
    return `The console’s RTA couldn’t be moved to this channel (it is on ${sourceLabel}): the console may be refusing remote changes.`
  }
  if (canMove) return `Moving the console’s RTA to this channel… it is on ${sourceLabel}.`
  return `The console’s RTA is analysing ${sourceLabel}, not this channel (the signed-in user can’t move it), so it isn’t shown here.`
}
