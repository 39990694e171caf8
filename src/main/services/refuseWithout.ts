import { type IpcFailure, NOT_PERMITTED } from '../../shared/ipc/results'
import { type Capability, effectiveCapabilities, type PermissionPolicy } from '../../shared/permissions/permissions'
import type { CategoryLogger } from '../logging/Logger'

/** Refuses whoever lacks one of the rights; the log says under that message which one. */
export function refuseWithout(
  needed: readonly Capability[],
  policy: PermissionPolicy,
  log: CategoryLogger,
  message: string,
): IpcFailure | undefined {
  const held = effectiveCapabilities(policy)
  const capability = needed.find((each) => !held.has(each))
  if (!capability) return undefined
  log.warn(message, { role: policy.role, capability })
  return NOT_PERMITTED
}
