/*
 * Passes the pages' calls about tablets to a `TabletAccess` and wraps the status it gives in ok(),
 * so a page has the new status right after a change.
 */
import type { RemoteConfigRequest, RemoteStatus } from '../../shared/ipc/records'
import { ok } from '../../shared/ipc/results'
import type { HandlersOf } from './handlers'

export interface TabletAccess {
  getStatus(): RemoteStatus
  onStatus(listener: (status: RemoteStatus) => void): void
  setConfig(config: RemoteConfigRequest): Promise<RemoteStatus>
  rename(deviceId: string, name: string): Promise<RemoteStatus>
  revoke(deviceId: string): Promise<RemoteStatus>
}

export const remoteHandlers = (remote: TabletAccess): HandlersOf<'remote'> => ({
  get: () => ok(remote.getStatus()),
  // A rejected promise isn't caught here; the caller in registerIpc turns it into a failure
  // answer.
  setConfig: async (config) => ok(await remote.setConfig(config)),
  rename: async (deviceId, name) => ok(await remote.rename(deviceId, name)),
  revoke: async (deviceId) => ok(await remote.revoke(deviceId)),
  onStatus: (emit) => remote.onStatus(emit),
})
