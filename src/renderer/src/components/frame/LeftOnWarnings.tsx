import Alert from '@mui/material/Alert'
import type { SxProps, Theme } from '@mui/material/styles'
import { linkedTarget } from '../../../../shared/domain/linkedDesk'
import type { LeftDesk } from '../../state/leftDesks'
import { useLinkedStore } from '../../state/linkedStore'

interface WarningProps {
  /** "An oscillator was left on" */
  what: string
  /** What to do with it: "stop" */
  end: string
  onClose(serial: string): void
  sx?: SxProps<Theme> | undefined
}

/** One for each desk at which it was left on: where that is, and how to end it. */
export const LeftOnWarnings = ({ desks, ...rest }: WarningProps & { desks: Readonly<Record<string, LeftDesk>> }) =>
  Object.entries(desks).map(
    ([serial, { name }]) => name && <LeftOnWarning key={serial} serial={serial} name={name} {...rest} />,
  )

function LeftOnWarning({ serial, name, what, end, onClose, sx }: WarningProps & { serial: string; name: string }) {
  const label = useLinkedStore(({ state: { settings, connection } }) =>
    linkedTarget(settings) && connection.identity?.serial === serial ? settings.label : undefined,
  )
  return (
    <Alert severity="warning" role="status" onClose={() => onClose(serial)} sx={{ ...IN_LINE, ...sx }}>
      {what} at {label ?? name}. To {end} it, {label ? `switch control to ${label}` : `connect to ${name} again`}.
    </Alert>
  )
}

/** The text with its cross, which is higher under a finger. */
const IN_LINE = { py: 0, alignItems: 'center', '& .MuiAlert-action': { pt: 0 } }
