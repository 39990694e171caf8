import type { LogEntry } from '../../shared/domain/logs'
import type { RemoteConfigRequest, RemoteStatus } from '../../shared/ipc/records'
import type { Unsubscribe } from '../../shared/ipc/results'
import { REMOTE_DEFAULT_PORT } from '../../shared/ipc/tabletProtocol'
import type { IpcRouter } from '../ipc/registerIpc'
import type { CategoryLogger } from '../logging/Logger'
import type { MeterService } from '../services/MeterService'
import type { ProfileService } from '../services/ProfileService'

/** A tablet that wants to connect for the first time. */
export interface PairingRequest {
  deviceName: string
  /** Four digits, which the tablet shows. */
  code: string
  address: string
}

export interface RemoteServerDeps {
  log: CategoryLogger
  profiles: Pick<ProfileService, 'getActive' | 'forRenderer' | 'defaultUserId' | 'onChanged'>
  meters: Pick<MeterService, 'addPort'>
  /** Asks at the computer; the signal ends the question. */
  approve(request: PairingRequest, signal: AbortSignal): Promise<boolean>
  rendererDir: string
  macName(): string
  hostNames(): string[]
  localAddresses(): string[]
  appVersion: string
  /** Tells the network of the server on that port; yields what ends it. */
  advertise(port: number): () => void
}

/** Tablets can't connect in this version. */
export class RemoteServer {
  constructor(_deps: RemoteServerDeps) {}

  attachRouter(_router: IpcRouter): void {}

  async start(): Promise<void> {}

  async dispose(): Promise<void> {}

  getStatus(): RemoteStatus {
    return {
      enabled: false,
      port: REMOTE_DEFAULT_PORT,
      running: false,
      error: 'Tablets can’t connect in this version of Corvane.',
      urls: [],
      devices: [],
    }
  }

  onStatus(_listener: (status: RemoteStatus) => void): Unsubscribe {
    return () => {}
  }

  async setConfig(_config: RemoteConfigRequest): Promise<RemoteStatus> {
    return this.getStatus()
  }

  async revoke(_deviceId: string): Promise<RemoteStatus> {
    return this.getStatus()
  }

  broadcastLogs(_entries: readonly LogEntry[]): void {}
}
