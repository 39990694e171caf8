/*
 * Offers to exchange the controlled desk and the linked one, for users who manage the connection.
 * A reason from useSwapBlocked() disables the button and takes the place of its hint, while a
 * running swap shows as a spinner.
 */
import SwapHoriz from '@mui/icons-material/SwapHoriz'
import CircularProgress from '@mui/material/CircularProgress'
import { IconAction } from '../components/controls/IconAction'
import { connectionService } from '../services/connectionService'
import { useLinkedStore } from '../state/linkedStore'
import { useManagesConnection } from '../state/useManagesConnection'
import { useSwapBlocked } from '../state/useSwapBlocked'

export function SwapDesksButton() {
  const { state, swapping } = useLinkedStore()
  const blocked = useSwapBlocked()
  // This return has to stay behind the last hook, since React needs the same hooks in the same
  // order at every render.
  if (!useManagesConnection()) return null
  const { label, primaryLabel } = state.settings
  const name = state.connection.identity?.name
  const offer = `Switch control to ${label}`
  return (
    <IconAction
      label={offer}
      hint={blocked ?? `${offer}${name ? ` (${name})` : ''}; ${primaryLabel} becomes the linked desk`}
      icon={swapping ? <CircularProgress size={18} color="inherit" /> : <SwapHoriz />}
      disabled={blocked !== undefined}
      onClick={() => void connectionService.swapDesks()}
      sx={{ color: 'text.secondary' }}
    />
  )
}
