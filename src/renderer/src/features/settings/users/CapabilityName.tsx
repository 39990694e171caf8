import Typography from '@mui/material/Typography'
import type { Capability } from '../../../../../shared/permissions/permissions'
import { SCREENS } from '../../../utils/screens'
import { CAPABILITY_LABELS } from './userPolicy'

/** With its pages: who takes only the faders from a technician would take Routing from him, too, and not know it. */
export function CapabilityName({ capability }: { capability: Capability }) {
  const pages = SCREENS.filter((screen) => screen.capability === capability).map(
    ({ nav, label }) => nav?.label ?? label,
  )
  return (
    <>
      {CAPABILITY_LABELS[capability]}
      {pages.length > 0 && (
        <Typography component="small" color="textSecondary" sx={{ display: 'block', fontSize: 11, lineHeight: 1.3 }}>
          Opens {pages.join(', ')}
        </Typography>
      )}
    </>
  )
}
