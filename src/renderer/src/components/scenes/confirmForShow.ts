import { sameContent } from '../../../../shared/utils/sameContent'
import { notify } from '../../services/notices'
import { sceneService } from '../../services/sceneService'
import { useSceneStore } from '../../state/sceneStore'
import { type ConfirmRequest, confirm } from '../controls/confirm'

/**
 * Asks before the next or the previous scene of the console. Both are relative: when the desk has moved on, a yes would
 * load another scene than the one that was named. What the window knows can be seconds old, so it is read again first.
 */
export async function confirmForShow(request: ConfirmRequest): Promise<boolean> {
  const before = useSceneStore.getState().library
  if (!(await confirm(request))) return false
  await sceneService.console.refresh()
  const now = useSceneStore.getState().library
  if (sameContent({ ...now, updatedAt: 0 }, { ...before, updatedAt: 0 })) return true
  notify('warning', 'The console has moved on since you were asked, so nothing was loaded. Check and try again.')
  return false
}
