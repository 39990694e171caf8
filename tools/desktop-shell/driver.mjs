// @ts-check
/**
 * Runs an application for a test, without a display, and drives it as its user would:
 *
 *   const app = await launchApp({ env: { CORVANE_THEME: 'dark' } })
 *   const page = await app.window('#/mixer')          // a Playwright page, once a window shows such an address
 *   await page.getByRole('button', { name: 'Mute' }).click()
 *   await app.main(({ BrowserWindow }) => BrowserWindow.getAllWindows().length)
 *   await app.quit()                                  // as the user quits; fails when a box was left unanswered
 *
 * Message boxes and file choosers wait until `app.answer(…)`, before or after they open; `app.boxes()` lists them.
 * `main` runs a function in the main process: it gets the `electron` module, the values given, and last the controls of
 * runtime/testControls.mjs (menu, displays, sleep, secure storage, moved windows, opened addresses).
 */
import { fork } from 'node:child_process'
import { once } from 'node:events'
import { mkdtempSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join, resolve } from 'node:path'
import { fileURLToPath } from 'node:url'
import { removeProfile } from './runtime/removeProfile.mjs'

const SHELL = fileURLToPath(new URL('./bin/corvane-shell', import.meta.url))
const PROJECT = fileURLToPath(new URL('../..', import.meta.url))

/**
 * @typedef {import('playwright-core').Page} Page
 * @typedef {import('./runtime/answers.mjs').Answer} Answer
 * @typedef {import('./runtime/answers.mjs').Box} Box
 * @typedef {typeof import('electron')} Electron
 * @typedef {import('./runtime/testControls.mjs').TestControls} TestControls
 *
 * @typedef {object} LaunchOptions
 * @property {string} [appDir] folder or main file of the application; this project when left out
 * @property {string} [dataDir] keeps the user's data there for the next launch; otherwise it is new and goes in the end
 * @property {NodeJS.ProcessEnv} [env] on top of this process's own
 * @property {string[]} [args]
 * @property {Answer[]} [answers] to the first boxes, in order
 * @property {{ width: number, height: number }[]} [displays] side by side; one of 1512 × 920 when left out
 * @property {boolean} [packaged] `app.isPackaged`
 * @property {NodeJS.Platform} [platform] what the application takes the computer for
 * @property {boolean} [visible] opens real windows where there is a display
 */

/** @param {LaunchOptions} [options] */
export async function launchApp(options = {}) {
  const { appDir = PROJECT, dataDir, env = {}, args = [], visible = false, ...settings } = options
  const appData = dataDir ? resolve(dataDir) : mkdtempSync(join(tmpdir(), 'desktop-shell-'))
  const switches = ['--remote-debugging-port=0', ...(visible ? [] : ['--headless'])]
  const child = fork(SHELL, [...switches, appDir, ...args], {
    env: { ...process.env, ...env, CORVANE_SHELL_TEST: JSON.stringify({ appData, ...settings }) },
    execArgv: [],
    serialization: 'advanced',
    silent: true,
  })
  const app = new RunningApp(child, async () => {
    if (!dataDir) await removeProfile(appData)
  })
  await app.connect()
  return app
}

export class RunningApp {
  #child
  /** Everything that the application has written to its terminal. */
  output = ''
  /** @type {Promise<number>} */
  exited
  #lastCall = 0
  /** @type {Map<number, { resolve: (value: any) => void, reject: (error: unknown) => void }>} */
  #calls = new Map()
  /** @type {import('playwright-core').Browser | undefined} */
  #browser

  /** @param {import('node:child_process').ChildProcess} child @param {() => Promise<void>} cleanUp */
  constructor(child, cleanUp) {
    this.#child = child
    const kill = () => child.kill('SIGKILL')
    process.once('exit', kill)
    for (const stream of [child.stdout, child.stderr]) {
      stream?.on('data', (text) => {
        this.output += text
      })
    }
    child.on('message', (/** @type {any} */ { id, value, error }) => {
      const call = this.#calls.get(id)
      this.#calls.delete(id)
      if (error) call?.reject(error)
      else call?.resolve(value)
    })
    this.exited = once(child, 'close').then(async ([code]) => {
      process.removeListener('exit', kill)
      await cleanUp()
      for (const { reject } of this.#calls.values()) reject(new Error(`The application has ended.\n${this.output}`))
      return code ?? 1
    })
  }

  async connect() {
    const { chromium } = await import('playwright-core') // takes a while, as does the application's start
    const address = await this.main((_electron, controls) => controls.browserAddress())
    this.#browser = await chromium.connectOverCDP(address, { noDefaults: true })
    // Without a listener Playwright would answer the page's questions itself, ahead of the application.
    this.#browser.contexts()[0]?.on('dialog', () => {})
  }

  /** The application's windows as Playwright pages. */
  windows() {
    const pages = this.#browser?.contexts()[0]?.pages() ?? []
    return pages.filter((page) => !/^(about|data|chrome):|^$/.test(page.url()))
  }

  /** Waits for a window whose address contains that text. @param {string} [address] @returns {Promise<Page>} */
  async window(address = '') {
    const deadline = performance.now() + 15_000
    while (performance.now() < deadline) {
      const found = this.windows().find((page) => page.url().includes(address))
      if (found) return found
      await new Promise((resolve) => setTimeout(resolve, 20))
    }
    const open = this.windows().map((page) => page.url())
    throw new Error(`No window shows "${address}", only: ${open.join(', ') || 'none is open'}\n${this.output}`)
  }

  /**
   * Runs a function in the main process. It can use nothing from outside itself but what it gets.
   * @template Result
   * @template {unknown[]} Args
   * @param {(electron: Electron, ...args: [...Args, TestControls]) => Result} work
   * @param {Args} args
   * @returns {Promise<Awaited<Result>>}
   */
  main(work, ...args) {
    return new Promise((resolve, reject) => {
      const id = ++this.#lastCall
      this.#calls.set(id, { resolve, reject })
      // When it has ended, what it has written tells more than the error.
      this.#child.send({ id, code: `${work}`, args }, (error) => error && this.exited.then(() => reject(error)))
    })
  }

  /** @param {Answer} answer to the box that waits, or else to the next one */
  answer(answer) {
    return this.main((_electron, given, controls) => controls.answer(given), answer)
  }

  /** Every box that was raised so far. @returns {Promise<Box[]>} */
  boxes() {
    return this.main((_electron, controls) => controls.boxes)
  }

  /** Quits as the user does, and returns the exit code. */
  async quit() {
    const open = (await this.boxes()).filter((box) => box.missed || !box.answer)
    this.main(({ app }) => app.quit()).catch(() => {})
    const inTime = await Promise.race([
      this.exited,
      new Promise((resolve) => setTimeout(resolve, 10_000, 'late').unref()),
    ])
    if (inTime === 'late') {
      await this.kill()
      throw new Error(`The application did not quit within 10 s.\n${this.output}`)
    }
    await this.#browser?.close()
    if (open.length > 0) throw new Error(`Nobody has answered: ${JSON.stringify(open)}`)
    return /** @type {number} */ (inTime)
  }

  /** Ends it without asking anybody; does nothing when it has ended. */
  async kill() {
    this.main((_electron, controls) => controls.end()).catch(() => {})
    const impatience = setTimeout(() => this.#child.kill('SIGKILL'), 5000)
    await this.exited
    clearTimeout(impatience)
    await this.#browser?.close()
  }
}
