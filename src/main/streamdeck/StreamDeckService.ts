import { defaultStreamDeckConfig } from '../../shared/defaults/streamDeck'
import type { ParamChange, ParamChangeBatch, ParamKey, ParamValue } from '../../shared/domain/params'
import { fail, type IpcResult, type Unsubscribe } from '../../shared/ipc/results'
import type { StreamDeckConfig, StreamDeckStatus } from '../../shared/schemas/streamDeck'
import type { CategoryLogger } from '../logging/Logger'
import type { ConsoleLibraryService } from '../services/ConsoleLibraryService'

export interface StreamDeckDeps {
  loadConfig(): Promise<StreamDeckConfig | undefined>
  saveConfig(config: StreamDeckConfig): Promise<void>
  setParams(changes: readonly ParamChange[]): IpcResult<void>
  /** The console's values as they are at each look. */
  getValues(): { get(key: ParamKey): ParamValue | undefined }
  onBatch(listener: (batch: ParamChangeBatch) => void): Unsubscribe
  library: Pick<ConsoleLibraryService, 'getState' | 'onState' | 'recall' | 'step'>
  log: CategoryLogger
}

/** This version drives no Stream Deck. */
export class StreamDeckService {
  constructor(_deps: StreamDeckDeps) {}

  async start(): Promise<void> {}

  async dispose(): Promise<void> {}

  getStatus(): StreamDeckStatus {
    return {
      supported: false,
      connected: false,
      columns: 0,
      rows: 0,
      keyCount: 0,
      page: 0,
      error: 'Stream Deck support is not available in this build',
    }
  }

  getConfig(): StreamDeckConfig {
    return defaultStreamDeckConfig()
  }

  onStatus(_listener: (status: StreamDeckStatus) => void): Unsubscribe {
    return () => {}
  }

  async setConfig(_config: unknown): Promise<IpcResult<StreamDeckConfig>> {
    return UNAVAILABLE
  }

  async press(_index: number): Promise<IpcResult<void>> {
    return UNAVAILABLE
  }

  async showPage(_page: number): Promise<void> {}
}

const UNAVAILABLE = fail('NOT_FOUND', 'Stream Deck support is not available in this build')
