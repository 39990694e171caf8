import { isSameDesk } from '../../../shared/domain/console'
import { useConnectionStore } from './connectionStore'
import { useLinkedStore } from './linkedStore'
import { hostNoun, isTablet } from './tabletMode'
import { useManagesConnection } from './useManagesConnection'

/** Why control cannot move to the linked desk now. */
export function useSwapBlocked(): string | undefined {
  const { state, swapping } = useLinkedStore()
  const left = useConnectionStore(({ connection }) => connection.target)
  const mayManage = useManagesConnection()
  const { settings, connection } = state
  if (isTablet()) return `Only Corvane on the ${hostNoun()} can switch desks`
  if (!mayManage) return 'Not permitted for the current user'
  if (swapping) return 'Switching desks…'
  if (connection.status !== 'connected') return `${settings.label} isn’t connected`
  // The desk that is left becomes the linked one.
  return left && !isSameDesk(left, settings.target) ? undefined : 'Connect to a desk first'
}
