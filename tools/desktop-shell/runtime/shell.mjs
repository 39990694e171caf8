// @ts-check
import { spawn } from 'node:child_process'
import { existsSync } from 'node:fs'
import { dirname } from 'node:path'
import { launch } from './launch.mjs'
import { offered } from './offered.mjs'

/** Addresses, folders and files that the application has handed to the system. @type {string[]} */
export const opened = []

// The system's own opener. An address or path is one argument and never goes through a command line.
const OPENERS = /** @type {Record<string, { open: string[], reveal: (file: string) => string[] }>} */ ({
  darwin: { open: ['open'], reveal: (file) => ['open', '-R', file] },
  win32: { open: ['rundll32', 'url.dll,FileProtocolHandler'], reveal: (file) => ['explorer', `/select,${file}`] },
  linux: { open: ['xdg-open'], reveal: (file) => ['xdg-open', dirname(file)] },
})
const opener = OPENERS[process.platform] ?? OPENERS.linux

class Shell extends offered('shell') {
  /** @param {string} url */
  async openExternal(url) {
    const problem = await run([...(opener?.open ?? []), new URL(url).href])
    if (problem) throw new Error(problem)
  }

  /** @param {string} path @returns {Promise<string>} what went wrong, or '' */
  async openPath(path) {
    if (!existsSync(path)) return `There is nothing at ${path}.`
    return run([...(opener?.open ?? []), path])
  }

  /** @param {string} file */
  showItemInFolder(file) {
    run(opener?.reveal(file) ?? [])
  }
}

export const shell = new Shell()

/** @param {string[]} command @returns {Promise<string>} */
function run([program = '', ...args]) {
  opened.push(args.at(-1) ?? '')
  if (launch.test || !launch.hasDisplay) return Promise.resolve('')
  return new Promise((resolve) => {
    const child = spawn(program, args, { detached: true, stdio: 'ignore' })
    child.once('error', (error) => resolve(`${program} could not be started: ${error.message}`))
    child.once('spawn', () => resolve(''))
    child.unref()
  })
}
