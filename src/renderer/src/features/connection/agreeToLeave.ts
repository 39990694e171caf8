import { confirm } from '../../components/controls/confirm'
import { isLive, useConnectionStore } from '../../state/connectionStore'
import { hostNoun, isTablet } from '../../state/tabletMode'

/** From a tablet, one tap would take the console from everybody. `isHidden`: nor does the button say that on the computer. */
export async function agreeToLeave(confirmLabel: string, isHidden = false): Promise<boolean> {
  const { connection } = useConnectionStore.getState()
  if (!(isTablet() || isHidden) || !isLive(connection)) return true
  return confirm({
    title: `Leave ${connection.identity?.name || 'the console'}?`,
    message: isTablet() ? `The ${hostNoun()} and all tablets leave it too.` : 'All tablets leave it too.',
    confirmLabel,
    destructive: true,
  })
}
