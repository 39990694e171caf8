import type { ChildProcessWithoutNullStreams } from 'node:child_process'
import {
  type AudioRouterSettings,
  type AudioRouterState,
  DEFAULT_ROUTER_SETTINGS,
} from '../../shared/domain/audioRouter'
import { fail, type IpcResult, type Unsubscribe } from '../../shared/ipc/results'
import type { CategoryLogger } from '../logging/Logger'
import type { JsonFileStore } from '../persistence/JsonFileStore'

export interface AudioRouterDeps {
  /** The program that moves the audio; absent where there is none. */
  helperPath: string | undefined
  spawn(path: string): ChildProcessWithoutNullStreams
  store: JsonFileStore
  file: string
  log: CategoryLogger
  /** Asks the system, which may ask the engineer. */
  askAudioAccess(): Promise<boolean>
}

/** This version routes no audio. */
export class AudioRouterService {
  constructor(_deps: AudioRouterDeps) {}

  async init(): Promise<void> {}

  dispose(): void {}

  getState(): AudioRouterState {
    return { available: false, status: 'unavailable', settings: DEFAULT_ROUTER_SETTINGS, devices: [] }
  }

  onState(_listener: (state: AudioRouterState) => void): Unsubscribe {
    return () => {}
  }

  onLevels(_listener: (peaks: readonly number[]) => void): Unsubscribe {
    return () => {}
  }

  refreshDevices(): IpcResult<AudioRouterState> {
    return UNAVAILABLE
  }

  async save(_settings: AudioRouterSettings): Promise<IpcResult<AudioRouterState>> {
    return UNAVAILABLE
  }

  async start(): Promise<IpcResult<AudioRouterState>> {
    return UNAVAILABLE
  }

  stop(): IpcResult<AudioRouterState> {
    return UNAVAILABLE
  }
}

const UNAVAILABLE = fail('VALIDATION', 'The audio router is only available on a Mac')
