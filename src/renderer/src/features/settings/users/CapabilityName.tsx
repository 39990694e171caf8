import Typography from '@mui/material/Typography'
import type { Capability } from '../../../../../shared/permissions/permissions'
import { SCREENS } from '../../../utils/screens'
import { CAPABILITY_LABELS } from './userPolicy'

/** What the name doesn't say, and a technician would hear of on Sunday. */
const HINTS: Partial<Record<Capability, string>> = {
  'dca.edit': 'Also their faders and mutes',
  'mix.solo': 'Talkback to any mix, also to the mains',
}

/** With its pages: who takes only the faders from a technician would take Routing from him, too, and not know it. */
export function CapabilityName({ capability }: { capability: Capability }) {
  const pages = SCREENS.filter((screen) => screen.capability === capability).map(
    ({ nav, label }) => nav?.label ?? label,
  )
  const hints = [...(pages.length > 0 ? [`Opens ${pages.join(', ')}`] : []), HINTS[capability] ?? []].flat()
  return (
    <>
      {CAPABILITY_LABELS[capability]}
      {hints.map((hint) => (
        <Typography
          key={hint}
          component="small"
          color="textSecondary"
          sx={{ display: 'block', fontSize: 11, lineHeight: 1.3 }}
        >
          {hint}
        </Typography>
      ))}
    </>
  )
}
