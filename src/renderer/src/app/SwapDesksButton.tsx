import SwapHoriz from '@mui/icons-material/SwapHoriz'
import CircularProgress from '@mui/material/CircularProgress'
import IconButton from '@mui/material/IconButton'
import { HintTooltip } from '../components/controls/HintTooltip'
import { connectionService } from '../services/connectionService'
import { swapBlocked, useLinkedStore } from '../state/linkedStore'
import { useManagesConnection } from '../state/useManagesConnection'

export function SwapDesksButton() {
  const { state, swapping } = useLinkedStore()
  if (!useManagesConnection()) return null
  const { label, primaryLabel } = state.settings
  const name = state.connection.identity?.name
  const blocked = swapBlocked(state, swapping)
  const offer = `Switch control to ${label}`
  return (
    <HintTooltip title={blocked ?? `${offer}${name ? ` (${name})` : ''}; ${primaryLabel} becomes the linked desk`}>
      <IconButton
        aria-label={offer}
        disabled={blocked !== undefined}
        onClick={() => void connectionService.swapDesks()}
        sx={{ width: 44, height: 44, color: 'text.secondary' }}
      >
        {swapping ? <CircularProgress size={18} color="inherit" /> : <SwapHoriz />}
      </IconButton>
    </HintTooltip>
  )
}
