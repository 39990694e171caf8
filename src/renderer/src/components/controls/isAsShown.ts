import { sameContent } from '../../../../shared/utils/sameContent'
import { notify } from '../../services/notices'

/** Before what somebody has agreed to by this name: by now it may stand for something else, or hold a colleague's new work. */
export function isAsShown(name: string, shown: unknown, stored: unknown): boolean {
  if (sameContent(shown, stored)) return true
  notify('warning', `Somebody has changed “${name}” meanwhile, so nothing was done. Check and try again.`)
  return false
}
