import {
  DEFAULT_REMOTE_CONFIG,
  type RemoteConfig,
  type RemoteDevice,
  remoteConfigSchema,
} from '../../shared/schemas/remote'
import type { CategoryLogger } from '../logging/Logger'
import { TaskChain } from '../services/TaskChain'

/** Yields a new document; may run more than once. */
type SettingsChange = (config: RemoteConfig) => RemoteConfig

interface RemoteSettingsDeps {
  loadConfig(): Promise<RemoteConfig | undefined>
  saveConfig(config: RemoteConfig): Promise<void>
  log: CategoryLogger
  onLoaded(): void
}

/** Whether tablets may connect, and which ones. */
export class RemoteSettings {
  readonly #deps: RemoteSettingsDeps
  readonly #writes = new TaskChain()
  #config = DEFAULT_REMOTE_CONFIG
  #loading: Promise<void> | undefined
  #isNoteWaiting = false

  constructor(deps: RemoteSettingsDeps) {
    this.#deps = deps
  }

  get current(): RemoteConfig {
    return this.#config
  }

  device(id: string): RemoteDevice | undefined {
    return this.#config.devices.find((device) => device.id === id)
  }

  /** Once, for whoever comes first. */
  load(): Promise<void> {
    this.#loading ??= this.#read()
    return this.#loading
  }

  /** Holds once it is on the disk. A change that is invalid or can't be written fails and leaves everything as it was. */
  async change(change: SettingsChange): Promise<void> {
    // Written over a document that nobody has read, it would lose every paired tablet.
    await this.load()
    await this.#writes.run(async () => {
      await this.#deps.saveConfig(remoteConfigSchema.parse(change(this.#config)))
      this.#config = change(this.#config) // which may have got notes meanwhile
    })
  }

  /** For what nobody waits for: holds at once, and is written with the others that come before its turn. */
  note(change: SettingsChange): void {
    try {
      this.#config = remoteConfigSchema.parse(change(this.#config))
    } catch (err) {
      this.#reportUnsaved(err)
      return
    }
    if (this.#isNoteWaiting) return
    this.#isNoteWaiting = true
    const write = () => {
      this.#isNoteWaiting = false
      return this.#deps.saveConfig(this.#config)
    }
    this.#writes.run(write).catch((err) => this.#reportUnsaved(err))
  }

  async #read(): Promise<void> {
    try {
      this.#config = (await this.#deps.loadConfig()) ?? this.#config
    } catch (err) {
      this.#deps.log.warn('Could not read tablet settings', { err })
    }
    this.#deps.onLoaded()
  }

  #reportUnsaved(err: unknown): void {
    this.#deps.log.warn('Could not save tablet settings', { err })
  }
}

export const withDevice =
  (id: string, changes: Partial<RemoteDevice>): SettingsChange =>
  (config) => ({
    ...config,
    devices: config.devices.map((device) => (device.id === id ? { ...device, ...changes } : device)),
  })

export const withoutDevice =
  (id: string): SettingsChange =>
  (config) => ({ ...config, devices: config.devices.filter((device) => device.id !== id) })
