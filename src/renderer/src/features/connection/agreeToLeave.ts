import { confirm } from '../../components/controls/confirm'
import { isLive, useConnectionStore } from '../../state/connectionStore'
import { hostNoun, isTablet } from '../../state/tabletMode'

/** From a tablet, one tap would take the console from everybody. */
export async function agreeToLeave(confirmLabel: string): Promise<boolean> {
  const { connection } = useConnectionStore.getState()
  if (!isTablet() || !isLive(connection)) return true
  return confirm({
    title: `Leave ${connection.identity?.name || 'the console'}?`,
    message: `The ${hostNoun()} and all tablets leave it too.`,
    confirmLabel,
    destructive: true,
  })
}
