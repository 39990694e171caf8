import type { ParamChange } from '../../shared/domain/params'
import type { ConfirmedWrite } from '../../shared/ipc/records'
import { fail, type IpcResult, ok } from '../../shared/ipc/results'
import type { PermissionPolicy } from '../../shared/permissions/permissions'
import type { CategoryLogger } from '../logging/Logger'
import type { ConsoleSetter } from './ConsoleSetter'
import { permittedChanges } from './permittedChanges'

interface ConfirmedWritesDeps {
  connection: { readonly driver: unknown }
  setter: Pick<ConsoleSetter, 'setConfirmed'>
  policy: () => PermissionPolicy
  log: CategoryLogger
}

/** Writes of users that must have arrived before anybody says so. What the user may not change is missing as well. */
export const confirmedWrites =
  ({ connection, setter, policy, log }: ConfirmedWritesDeps) =>
  async (changes: readonly ParamChange[]): Promise<IpcResult<ConfirmedWrite>> => {
    if (!connection.driver) return fail('NOT_CONNECTED', 'No console connected')
    const { allowed, denied } = permittedChanges(changes, policy(), log)
    if (allowed.length === 0 && denied.length > 0)
      return fail('PERMISSION_DENIED', 'Not permitted for the current user', { denied })
    const missing = await setter.setConfirmed(allowed)
    log.info('User change', {
      changes: allowed.slice(0, 10).map(({ key, value }) => `${key}=${value}`),
      total: allowed.length,
      ...(missing.length > 0 && { missing: missing.slice(0, 10) }),
    })
    return ok({ missing: [...missing, ...denied] })
  }
