import type { ParamChange, ParamKey, PlannedChange } from '../../shared/domain/params'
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
  async (changes: readonly PlannedChange[]): Promise<IpcResult<ConfirmedWrite>> => {
    if (!connection.driver) return fail('NOT_CONNECTED', 'No console connected')
    const { allowed, denied } = permittedChanges(changes, policy(), log)
    if (allowed.length === 0 && denied.length > 0)
      return fail('PERMISSION_DENIED', 'Not permitted for the current user', { denied })
    const missing = await setter.setConfirmed(allowed)
    logConfirmed(log, { taken: 'User change', lost: 'User change not taken by the console' }, allowed, missing)
    return ok({ missing: [...missing, ...denied] })
  }

/** What has never arrived is a warning of its own: beside the rest it would be read as sent. */
export function logConfirmed(
  log: CategoryLogger,
  texts: { taken: string; lost: string },
  changes: readonly ParamChange[],
  missing: readonly ParamKey[],
  data: object = {},
): void {
  const missed = new Set(missing)
  const asData = (part: readonly ParamChange[]) => ({
    ...data,
    changes: part.slice(0, 10).map(({ key, value }) => `${key}=${value}`),
    total: part.length,
  })
  const taken = changes.filter(({ key }) => !missed.has(key))
  const lost = changes.filter(({ key }) => missed.has(key))
  if (taken.length > 0) log.info(texts.taken, asData(taken))
  if (lost.length > 0) log.warn(texts.lost, asData(lost))
}
