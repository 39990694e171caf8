// @ts-check
import { spawn } from 'node:child_process'
import { existsSync, statfsSync } from 'node:fs'
import { findBrowser } from '../findBrowser.mjs'
import { ProtocolPipe } from './ProtocolPipe.mjs'

const SWITCHES = [
  '--remote-debugging-pipe',
  '--allow-file-access-from-files', // pages load module scripts from files
  '--autoplay-policy=no-user-gesture-required',
  '--disable-background-timer-throttling',
  '--disable-backgrounding-occluded-windows',
  '--disable-renderer-backgrounding',
  '--disable-background-networking',
  '--disable-component-update',
  '--disable-default-apps',
  '--disable-extensions',
  '--disable-sync',
  `--disable-features=${[
    'CalculateNativeWinOcclusion',
    'MediaRouter',
    'OptimizationHints',
    'PaintHolding',
    'SpareRendererForSitePerProcess',
    'Translate',
    // The address bar would have pages of its own, and nobody sees it.
    'WebUIOmniboxAimPopup',
    'WebUIOmniboxFullPopup',
    'WebUIOmniboxPopup',
  ]}`,
  '--hide-crash-restore-bubble',
  '--no-default-browser-check',
  '--no-first-run',
  '--password-store=basic',
  '--use-mock-keychain',
  ...(hasSmallSharedMemory() ? ['--disable-dev-shm-usage'] : []),
  // Chromium refuses to run as root with its sandbox; --test-type takes away the bar that warns of it.
  ...(process.getuid?.() === 0 ? ['--no-sandbox', '--test-type'] : []),
]

/** As in a container, where pages would crash for want of it. */
function hasSmallSharedMemory() {
  if (process.platform !== 'linux' || !existsSync('/dev/shm')) return false
  const { bavail, bsize } = statfsSync('/dev/shm')
  return bavail * bsize < 512 * 1024 * 1024
}

/** Starts the browser of this computer with storage of its own. @param {string} profileDir @param {string[]} switches */
export function spawnBrowser(profileDir, switches) {
  const program = findBrowser()
  if (!program) {
    console.error('Corvane needs Chromium or Google Chrome on this computer: install one of them and start again.')
    process.exit(1)
  }
  const browser = spawn(program, [...SWITCHES, `--user-data-dir=${profileDir}`, ...switches], {
    // Ctrl+C in the terminal is for the application, which may still have to ask its user. When it ends in any other
    // way, the browser notices that the pipes have closed.
    detached: process.platform !== 'win32',
    stdio: ['ignore', 'ignore', process.env.CORVANE_BROWSER_LOG ? 'inherit' : 'pipe', 'pipe', 'pipe'],
  })
  browser.once('error', (error) => {
    console.error(`The browser ${program} could not be started: ${error.message}`)
    process.exit(1)
  })
  const [, , , writable, readable] = browser.stdio
  tellWhenItNeverWorks(program, browser)
  const pipe = new ProtocolPipe(
    /** @type {import('node:stream').Writable} */ (writable),
    /** @type {import('node:stream').Readable} */ (readable),
  )
  return { browser, pipe }
}

/** Once a browser has answered, the application can do without the next one: tablets go on. */
let hasAnswered = false

/** @param {string} program @param {import('node:child_process').ChildProcess} browser */
function tellWhenItNeverWorks(program, browser) {
  let lastLines = ''
  browser.stderr?.setEncoding('utf8').on('data', (/** @type {string} */ text) => {
    if (!hasAnswered) lastLines = (lastLines + text).slice(-2000)
  })
  browser.stdio[4]?.once('data', () => {
    hasAnswered = true
  })
  browser.once('close', (_code, signal) => {
    if (hasAnswered || signal === 'SIGKILL') return // the latter is our own doing
    console.error(`The browser ${program} ended at once. CORVANE_BROWSER can name another one.\n${lastLines.trim()}`)
    process.exit(1)
  })
}
