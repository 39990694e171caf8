import { UPDATE_HOST } from '../../shared/buildConstants'
import type { UpdateStatus } from '../../shared/ipc/records'
import type { Unsubscribe } from '../../shared/ipc/results'
import { Emitter } from '../../shared/utils/Emitter'
import { errorText } from '../../shared/utils/errorText'
import { type Patch, patched } from '../../shared/utils/patched'
import type { CategoryLogger } from '../logging/Logger'
import { readFeed } from './latestRelease'
import { pickInstaller } from './pickInstaller'
import type { Prepared, StagedUpdate } from './prepareUpdate'
import { isSiteUrl, UPDATE_FEED, UPDATE_PAGE } from './updateSite'
import { versionCompare } from './versionCompare'

const CHECK_TIMEOUT_MS = 5000
const UPDATE_LAUNCH_DELAY_MS = 20_000
const UPDATE_POLL_MS = 30 * 60_000
/** A quit that follows later is no longer the one that was asked for. */
const RELAUNCH_WINDOW_MS = 10 * 60_000

export interface UpdateDeps {
  version: string
  platform: string
  /** The machine's processor, which may differ from the one this copy was built for. */
  arch: string
  fetchJson(url: string, timeoutMs: number): Promise<unknown>
  openExternal(url: string): Promise<unknown>
  /** Only where the application can replace itself. */
  installer?: {
    /** Answers where the file is. */
    download(url: string, filename: string, onProgress: (share: number) => void): Promise<string>
    prepare(file: string): Promise<Prepared>
  }
  log: CategoryLogger
}

type CheckTrigger = NonNullable<UpdateStatus['trigger']>

/** Knows whether there is a newer version, and has it ready for when the application quits. */
export class UpdateService {
  readonly #deps: UpdateDeps
  readonly #changes = new Emitter<UpdateStatus>()
  #status: UpdateStatus
  #installing: Promise<UpdateStatus> | undefined
  #staged: StagedUpdate | undefined
  #relaunchAskedAt = Number.NEGATIVE_INFINITY

  constructor(deps: UpdateDeps) {
    this.#deps = deps
    this.#status = { state: 'idle', current: deps.version }
  }

  getStatus(): UpdateStatus {
    return this.#status
  }

  onStatus(listener: (status: UpdateStatus) => void): Unsubscribe {
    return this.#changes.on(listener)
  }

  /** Checks that nobody asked for leave no trace when they fail: engineers often work without the internet. */
  async check(trigger: CheckTrigger = 'manual'): Promise<UpdateStatus> {
    if (this.#isTaken()) return this.#status
    if (trigger === 'manual') this.#change({ state: 'checking', error: undefined, trigger })

    let found: Patch<UpdateStatus>
    try {
      found = await this.#askSite()
    } catch (err) {
      this.#deps.log.warn('Update check failed', { trigger, err })
      if (trigger !== 'manual') return this.#status
      found = { state: 'error', error: `Could not reach ${UPDATE_HOST} (${errorText(err)})` }
    }
    // The download may have begun while the site was answering.
    if (this.#isTaken()) return this.#status
    return this.#change({ ...found, checkedAt: Date.now(), trigger })
  }

  /** Checks from time to time until the returned function is called; `onLaunchResult` gets what the first one found. */
  start(onLaunchResult: (status: UpdateStatus) => void): () => void {
    let stopped = false
    const launch = setTimeout(async () => {
      const status = await this.check('launch')
      if (!stopped) onLaunchResult(status)
    }, UPDATE_LAUNCH_DELAY_MS)
    const poll = setInterval(() => void this.check('poll'), UPDATE_POLL_MS)
    return () => {
      stopped = true
      clearTimeout(launch)
      clearInterval(poll)
    }
  }

  canInstall(): boolean {
    return this.#deps.installer !== undefined
  }

  /** Fetches and checks the update that was found. Who asks meanwhile gets the same result. */
  downloadAndPrepare(): Promise<UpdateStatus> {
    this.#installing ??= this.#downloadAndPrepare().finally(() => {
      this.#installing = undefined
    })
    return this.#installing
  }

  /** The quit that follows is a restart. */
  requestRelaunch(): void {
    this.#relaunchAskedAt = performance.now()
  }

  /** The update to install now that the application quits, once. */
  takePendingInstall(): { prepared: StagedUpdate; relaunch: boolean } | undefined {
    const prepared = this.#staged
    this.#staged = undefined
    return prepared && { prepared, relaunch: performance.now() - this.#relaunchAskedAt < RELAUNCH_WINDOW_MS }
  }

  /** Opens the installer, or else the product's page, in the browser. */
  async openDownload(): Promise<boolean> {
    const { url, page = UPDATE_PAGE } = this.#status
    try {
      await this.#deps.openExternal(url ?? page)
      return true
    } catch (err) {
      this.#deps.log.warn('The download page could not be opened', { err })
      return false
    }
  }

  /** From the download on, the status tells of the installation, and checks have nothing to add. */
  #isTaken(): boolean {
    return this.#status.state === 'downloading' || this.#status.state === 'ready'
  }

  async #askSite(): Promise<Patch<UpdateStatus>> {
    const { version: current, platform, arch, fetchJson, log } = this.#deps
    const release = readFeed(await fetchJson(UPDATE_FEED, CHECK_TIMEOUT_MS))
    const { version: latest = release.version, url, filename } = pickInstaller(release, platform, arch) ?? {}
    const newer = versionCompare(latest, current) > 0
    log.info('Update check', { current, latest, newer, installer: filename })
    return {
      state: newer ? 'available' : 'current',
      latest,
      url: isSiteUrl(url) ? url : undefined,
      filename,
      page: isSiteUrl(release.page) ? release.page : UPDATE_PAGE,
      error: undefined,
    }
  }

  async #downloadAndPrepare(): Promise<UpdateStatus> {
    const { installer, log } = this.#deps
    const { state, url, filename } = this.#status
    if (state !== 'available' || !url || !installer) return this.#status

    this.#change({ state: 'downloading', progress: 0, installError: undefined, downloadedPath: undefined })
    const notInstalled = (installError: string, downloadedPath?: string) =>
      this.#change({ state: 'available', progress: undefined, installError, downloadedPath })

    let file: string
    try {
      file = await installer.download(url, nameOf(filename), (share) => this.#showProgress(share))
    } catch (err) {
      log.warn('Update download failed', { err })
      return notInstalled(`The download failed (${errorText(err)})`)
    }
    const prepared = await installer.prepare(file).catch((err): Prepared => ({ ok: false, reason: errorText(err) }))
    if (!prepared.ok) {
      log.warn('Update downloaded but cannot install itself', { reason: prepared.reason })
      return notInstalled(prepared.reason, file)
    }
    this.#staged = prepared
    log.info('Update ready; installs as Corvane quits', { version: prepared.version })
    return this.#change({ state: 'ready', progress: undefined, latest: prepared.version })
  }

  #showProgress(progress: number): void {
    const percent = (share = 0) => Math.floor(share * 100)
    if (percent(progress) !== percent(this.#status.progress)) this.#change({ progress })
  }

  #change(change: Patch<UpdateStatus>): UpdateStatus {
    this.#status = patched(this.#status, change)
    this.#changes.emit(this.#status)
    return this.#status
  }
}

/** The site names the file: it must not lead out of the folder, or be the folder. */
function nameOf(filename = ''): string {
  const name = filename.split('/').at(-1) ?? ''
  return ['', '.', '..'].includes(name) ? 'QOVA-update.dmg' : name
}
