import type { ParamChange, ParamKey } from '../../shared/domain/params'
import { type PermissionPolicy, writableBy } from '../../shared/permissions/permissions'
import type { CategoryLogger } from '../logging/Logger'

/** Tells what a user may write from what he may not, and notes the latter in the log. */
export function permittedChanges(changes: readonly ParamChange[], policy: PermissionPolicy, log: CategoryLogger) {
  const mayWrite = writableBy(policy)
  const allowed: ParamChange[] = []
  const denied: ParamKey[] = []
  for (const change of changes) {
    if (mayWrite(change.key)) allowed.push(change)
    else denied.push(change.key)
  }
  if (denied.length > 0) log.warn('Denied parameter writes', { role: policy.role, keys: denied.slice(0, 20) })
  return { allowed, denied }
}
