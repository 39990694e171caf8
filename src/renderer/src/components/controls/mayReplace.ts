import { sameContent } from '../../../../shared/utils/sameContent'
import { type ConfirmRequest, confirm } from './confirm'

/** Before an edited copy is saved: asks where the original has been changed or deleted since the copy was taken. */
export async function mayReplace(
  original: unknown,
  stored: unknown,
  name: string,
  isStillTrue?: ConfirmRequest['isStillTrue'],
): Promise<boolean> {
  if (sameContent(original, stored)) return true
  return confirm({
    title: 'Changed meanwhile',
    message: `${name} was ${stored === undefined ? 'deleted' : 'changed'} elsewhere since you opened it. Save yours all the same?`,
    confirmLabel: 'Save mine',
    destructive: true,
    isStillTrue,
  })
}
