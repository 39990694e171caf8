// @ts-check
import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { boxes, prepareAnswer } from './answers.mjs'
import { app } from './app.mjs'
import { browser } from './browser.mjs'
import { clickMenu } from './menu.mjs'
import { ShellEvent } from './offered.mjs'
import { fromOutside } from './ProtocolPipe.mjs'
import { safeStorage } from './safeStorage.mjs'
import { screen, sideBySide } from './screen.mjs'
import { opened } from './shell.mjs'
import { powerMonitor, systemPreferences } from './system.mjs'

/** What only the world around the application can do, for the functions that a test runs in the main process. */
export const testControls = {
  /** Boxes that were raised, each with its answer. */
  boxes,
  /** Addresses and paths that were opened outside of the application. */
  opened,
  answer: prepareAnswer,
  /** Chooses a menu entry by its label. @param {string} label */
  click: (label) => clickMenu(label, app.windows.find((window) => window.isFocused()) ?? null),
  /** @param {{ width: number, height: number }[]} sizes side by side from the left */
  setDisplays: (sizes) => screen.replace(sideBySide(sizes)),
  /** The user drags or resizes a window. @param {import('./BrowserWindow.mjs').BrowserWindow} window @param {import('./browser.mjs').Bounds} bounds */
  moveWindow: (window, bounds) => window.userMoves(bounds),
  wakeUp: () => powerMonitor.emit('resume'),
  activate: () => app.emit('activate', new ShellEvent(), app.windows.length > 0),
  /** @param {string[]} argv */
  startAgain: (argv = []) => app.emit('second-instance', new ShellEvent(), argv, process.cwd(), {}),
  /** @param {import('./safeStorage.mjs').StorageState} state */
  secureStorage: (state) => safeStorage.pretend(state),
  /** @param {'granted' | 'denied' | 'not-determined'} status */
  microphone: (status) => Object.assign(systemPreferences, { microphone: status }),
  /** Ends the application at once, after its browser: one that is merely cut off leaves files behind. */
  end: () => browser.close().then(() => app.exit(1)),
  /** Where an outside driver reaches the browser. @returns {Promise<string>} */
  browserAddress: async () => {
    for (;;) {
      const file = join(browser.profileDir, 'DevToolsActivePort') // written once the browser listens
      const [port, path] = (await readFile(file, 'utf8').catch(() => '')).split('\n')
      if (port && path) return `ws://127.0.0.1:${port}${path}`
      await new Promise((resolve) => setTimeout(resolve, 20))
    }
  },
}

/** @typedef {typeof testControls} TestControls */

/** Runs the functions that ../driver.mjs sends, one message each. @param {typeof import('../electron.mjs').default} electron */
export function followDriver(electron) {
  process.on('message', (/** @type {{ id: number, code: string, args: unknown[] }} */ { id, code, args }) => {
    fromOutside(async () => {
      try {
        // biome-ignore lint/security/noGlobalEval: the driver started this process and may do all that it can
        const run = globalThis.eval(`(${code})`)
        process.send?.({ id, value: await run(electron, ...args, testControls) })
      } catch (error) {
        process.send?.({ id, error })
      }
    })
  })
  process.once('disconnect', () => app.exit(1)) // the test has gone
}
