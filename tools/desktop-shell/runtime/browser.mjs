// @ts-check
import { existsSync, mkdirSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { launch } from './launch.mjs'
import { spawnBrowser } from './spawnBrowser.mjs'

/**
 * @typedef {{ x: number, y: number, width: number, height: number }} Bounds
 * @typedef {import('./ProtocolPipe.mjs').EventListener} EventListener
 * @typedef {{ sessionId: string, targetInfo: { targetId: string, url: string, openerId?: string } }} AttachedPage
 */

// What a window shows until the application loads a page.
export const OUR_PAGE = 'about:blank#corvane'
const FIRST_PAGE = 'data:text/html,<meta name="color-scheme" content="dark light">'

/** One page of the browser and the protocol session with it. */
export class PageSession {
  #pipe
  #id

  /** @param {import('./ProtocolPipe.mjs').ProtocolPipe} pipe @param {string} id @param {string} targetId */
  constructor(pipe, id, targetId) {
    this.#pipe = pipe
    this.#id = id
    this.targetId = targetId
  }

  /** @param {string} method @param {Record<string, any>} [params] */
  call(method, params) {
    return this.#pipe.call(method, params, this.#id)
  }

  /** @param {EventListener} listener */
  listen(listener) {
    this.#pipe.listen(this.#id, listener)
  }

  /** Closes the page without asking it. */
  async close() {
    await this.#pipe.call('Target.closeTarget', { targetId: this.targetId }).catch(() => {})
  }
}

/** The browser that shows the application's windows: started with the first of them, ended with the application. */
class Browser {
  /** Where the pages' storage lives. */
  profileDir = ''
  /** @type {EventListener} */
  onEvent = () => {}
  /** Runs in each new browser before its first page loads. @type {() => void} */
  onStart = () => {}

  /** @type {import('node:child_process').ChildProcess | undefined} */
  #process
  /** @type {import('./ProtocolPipe.mjs').ProtocolPipe | undefined} */
  #pipe
  /** @type {Promise<void>} */
  #exited = new Promise(() => {})
  /** @type {Promise<unknown>} */
  #opening = Promise.resolve()
  /** @type {((page: AttachedPage) => void) | undefined} */
  #expectPage
  /** Pages that are opening another which nobody may see, by target. @type {Set<string>} */
  #refused = new Set()
  /** What to do when a page has gone, by session. @type {Map<string, () => void>} */
  #onGone = new Map()

  /** The window that is opened ahead of the application's first one. @type {Promise<AttachedPage> | undefined} */
  #spare

  /**
   * Starts the browser and its first window while the application still prepares its own. Nothing else takes so long.
   * @param {string} profileDir when another one was expected before, that browser goes
   */
  warmUp(profileDir) {
    if ((this.#spare || this.#process) && this.profileDir === profileDir) return
    this.#abandon()
    this.profileDir = profileDir
    this.#spare = this.#newPage({ x: 100, y: 60, width: 1280, height: 800 })
    const tooLate = setTimeout(() => this.#dropSpare(), 5000) // the application opens no window
    tooLate.unref()
  }

  /**
   * @param {Bounds} bounds
   * @param {() => void} onGone called once when the page has been closed, by whomever
   * @returns {Promise<PageSession>}
   */
  async openPage(bounds, onGone) {
    const arriving = this.#spare ?? this.#newPage(bounds)
    this.#spare = undefined
    const { sessionId, targetInfo } = await arriving
    if (!this.#pipe) throw new Error('The browser has been closed.')
    this.#onGone.set(sessionId, onGone)
    return new PageSession(this.#pipe, sessionId, targetInfo.targetId)
  }

  #abandon() {
    this.kill()
    this.#process = undefined
    this.#pipe = undefined
    this.#spare = undefined
    this.#expectPage = undefined
    this.#opening = Promise.resolve()
  }

  async #dropSpare() {
    const spare = this.#spare
    this.#spare = undefined
    const page = await spare?.catch(() => undefined)
    if (page) this.call('Target.closeTarget', { targetId: page.targetInfo.targetId }).catch(() => {})
  }

  /** One after the other: a page that arrives doesn't tell who asked for it. @param {Bounds} bounds */
  #newPage(bounds) {
    const opened = this.#opening.then(async () => {
      await this.#closing
      /** @type {Promise<AttachedPage>} */
      const arrived = new Promise((resolve) => {
        this.#expectPage = resolve
      })
      await this.#openWindow(bounds)
      const ended = this.#exited.then(() => Promise.reject(new Error('The browser has been closed.')))
      return Promise.race([arrived, ended])
    })
    this.#opening = opened.catch(() => {})
    return opened
  }

  /** @param {string} method @param {Record<string, any>} [params] @returns {Promise<any>} */
  call(method, params) {
    return this.#pipe ? this.#pipe.call(method, params) : Promise.reject(new Error(`${method}: no browser is running`))
  }

  get isRunning() {
    return this.#process !== undefined
  }

  /** @type {Promise<void> | undefined} */
  #closing

  /** Ends the browser in its own time, so that what pages stored last is kept. */
  close() {
    const running = this.#process
    if (!running) return Promise.resolve()
    this.#closing ??= (async () => {
      const impatience = setTimeout(() => running.kill('SIGKILL'), 5000)
      this.call('Browser.close').catch(() => {})
      await this.#exited
      clearTimeout(impatience)
      this.#closing = undefined
    })()
    return this.#closing
  }

  kill() {
    this.#process?.kill('SIGKILL')
  }

  /** @param {Bounds} bounds */
  async #openWindow({ x, y, width, height }) {
    if (!launch.hasDisplay) {
      if (!this.#process) this.#start([])
      await this.call('Target.createTarget', { url: OUR_PAGE, newWindow: true, width, height })
      return
    }
    // A window of the `--app` kind has no address bar, and so has each that it opens.
    const [openAnother] = this.#openers
    if (openAnother) return openAnother(`left=${x},top=${y},width=${width},height=${height}`)
    await this.close() // it can run on without a window
    this.#start([`--app=${FIRST_PAGE}`, `--window-size=${width},${height}`, `--window-position=${x},${y}`])
  }

  /** Pages that can open another window, each with its way of doing so. @type {Set<(features: string) => Promise<void>>} */
  #openers = new Set()

  /** @param {(features: string) => Promise<void>} open */
  addOpener(open) {
    this.#openers.add(open)
    return () => this.#openers.delete(open)
  }

  /** @param {string[]} switches */
  #start(switches) {
    prepareProfile(this.profileDir)
    const { browser: running, pipe } = spawnBrowser(this.profileDir, [
      ...(launch.hasDisplay
        ? []
        : ['--headless=new', '--disable-gpu', '--no-startup-window', `--screen-info=${screenInfo()}`]),
      ...(launch.test?.platform ? [`--user-agent=${userAgentOn(launch.test.platform)}`] : []),
      ...launch.switches.filter((text) => !/^--(headless|inspect)/.test(text)),
      ...switches,
    ])
    this.#process = running
    this.#pipe = pipe
    this.#exited = new Promise((resolve) => {
      running.once('exit', () => {
        pipe.close()
        if (this.#process !== running) return
        this.#process = undefined
        this.#pipe = undefined
        for (const sessionId of [...this.#onGone.keys()]) this.#pageGone(sessionId)
        resolve()
      })
    })
    pipe.listen('', (method, params) => this.#receive(method, params))
    pipe
      .call('Target.setAutoAttach', {
        autoAttach: true,
        waitForDebuggerOnStart: true,
        flatten: true,
        filter: [{ type: 'page' }],
      })
      .catch(() => {})
    this.onStart()
  }

  /** The page is about to open another one: it goes before anybody sees it. @param {string} openerId */
  refusePageOf(openerId) {
    this.#refused.add(openerId)
    setTimeout(() => this.#refused.delete(openerId), 1000).unref() // the browser itself may have blocked it
  }

  /** @param {string} method @param {Record<string, any>} params */
  #receive(method, params) {
    if (method === 'Target.attachedToTarget') this.#pageArrived(/** @type {AttachedPage} */ (params))
    else if (method === 'Target.detachedFromTarget') this.#pageGone(params.sessionId)
    else this.onEvent(method, params)
  }

  /** @param {AttachedPage} page */
  #pageArrived(page) {
    const { sessionId, targetInfo } = page
    if (targetInfo.openerId && this.#refused.delete(targetInfo.openerId)) {
      this.call('Target.closeTarget', { targetId: targetInfo.targetId }).catch(() => {})
    } else if (this.#expectPage && (launch.hasDisplay || targetInfo.url === OUR_PAGE)) {
      this.#expectPage(page)
      this.#expectPage = undefined
    } else {
      // An outside driver's own page.
      this.#pipe?.call('Runtime.runIfWaitingForDebugger', {}, sessionId).catch(() => {})
    }
  }

  /** @param {string} sessionId */
  #pageGone(sessionId) {
    const onGone = this.#onGone.get(sessionId)
    this.#onGone.delete(sessionId)
    this.#pipe?.forget(sessionId)
    onGone?.()
  }
}

export const browser = new Browser()

function screenInfo() {
  return (launch.test?.displays ?? [{ width: 1512, height: 920 }])
    .map(({ width, height }) => `{${width}x${height}}`)
    .join('')
}

/** @param {NodeJS.Platform} platform */
function userAgentOn(platform) {
  const systems = { darwin: 'Macintosh; Intel Mac OS X 10_15_7', win32: 'Windows NT 10.0; Win64; x64' }
  const system = systems[/** @type {keyof typeof systems} */ (platform)] ?? 'X11; Linux x86_64'
  return `Mozilla/5.0 (${system}) AppleWebKit/537.36 (KHTML, like Gecko) Chrome/150.0.0.0 Safari/537.36`
}

/** A page's download asks where to put the file, as in any desktop application. @param {string} dir */
function prepareProfile(dir) {
  rmSync(join(dir, 'DevToolsActivePort'), { force: true }) // tells where the last browser was reached
  const preferences = join(dir, 'Default/Preferences')
  if (existsSync(preferences)) return
  try {
    mkdirSync(join(dir, 'Default'), { recursive: true })
    writeFileSync(preferences, JSON.stringify({ download: { prompt_for_download: true } }))
  } catch {
    // The browser runs on a full disk too.
  }
}
