// @ts-check
import { execFile, spawnSync } from 'node:child_process'
import { fileURLToPath } from 'node:url'
import { answerInTime, answerNow } from './answers.mjs'
import { launch } from './launch.mjs'
import { offered } from './offered.mjs'

/** @typedef {import('./answers.mjs').Answer} Answer */
/** @typedef {import('./answers.mjs').BoxKind} BoxKind */

const BOX_PROGRAM = fileURLToPath(new URL('../box/box.mjs', import.meta.url))

/**
 * Boxes for the person at the screen. Each is a small window of a program of its own, so that it can be answered while
 * the application waits, and before it has opened a window. A parent window in front of the options changes nothing.
 */
class Dialog extends offered('dialog') {
  /** @param {any[]} args @returns {Promise<{ response: number, checkboxChecked: boolean }>} */
  async showMessageBox(...args) {
    const { signal, ...options } = args.at(-1)
    return pressed(await ask('message', options, signal), options)
  }

  /** @param {any[]} args */
  showMessageBoxSync(...args) {
    const options = args.at(-1)
    return pressed(askNow('message', options), options).response
  }

  /** @param {string} title @param {string} content */
  showErrorBox(title, content) {
    console.error(`${title}\n${content}`)
    askNow('error', { title, message: content })
  }

  /** @param {any[]} args @returns {Promise<{ canceled: boolean, filePaths: string[] }>} */
  async showOpenDialog(...args) {
    const answer = await ask('open', args.at(-1) ?? {})
    if (answer === 'cancel' || !('filePaths' in answer)) return { canceled: true, filePaths: [] }
    return { canceled: false, filePaths: answer.filePaths }
  }

  /** @param {any[]} args @returns {Promise<{ canceled: boolean, filePath: string }>} */
  async showSaveDialog(...args) {
    const answer = await ask('save', args.at(-1) ?? {})
    if (answer === 'cancel' || !('filePath' in answer)) return { canceled: true, filePath: '' }
    return { canceled: false, filePath: answer.filePath }
  }
}

export const dialog = new Dialog()

/** @param {Answer} answer @param {{ buttons?: string[], cancelId?: number }} options */
function pressed(answer, { buttons = ['OK'], cancelId }) {
  if (answer !== 'cancel' && 'response' in answer) return { checkboxChecked: false, ...answer }
  const cancelling = buttons.findIndex((label) => /^(cancel|no)$/i.test(label))
  return { response: cancelId ?? Math.max(0, cancelling), checkboxChecked: false }
}

/** @param {BoxKind} kind @param {object} options @returns {Answer} */
function askNow(kind, options) {
  if (launch.test || !launch.hasDisplay) return answerNow(kind, options)
  return read(spawnSync(process.execPath, boxArguments(kind, options), { encoding: 'utf8' }).stdout)
}

/** @param {BoxKind} kind @param {object} options @param {AbortSignal} [signal] @returns {Promise<Answer>} */
async function ask(kind, options, signal) {
  if (signal?.aborted) return 'cancel'
  if (launch.test || !launch.hasDisplay) return answerInTime(kind, options, signal)
  return new Promise((resolve) => {
    execFile(process.execPath, boxArguments(kind, options), signal ? { signal } : {}, (_error, output) =>
      resolve(read(output)),
    )
  })
}

/** @param {BoxKind} kind @param {object} options */
function boxArguments(kind, options) {
  return [BOX_PROGRAM, kind, JSON.stringify({ title: launch.name, ...options })]
}

/** A box that was closed or taken away says nothing. @param {string} output @returns {Answer} */
function read(output) {
  return output ? JSON.parse(output) : 'cancel'
}
