// @ts-check
import { fork } from 'node:child_process'
import { offered } from './offered.mjs'
import { fromOutside } from './ProtocolPipe.mjs'

const PARENT_PORT = new URL('./parentPort.mjs', import.meta.url).href

class UtilityProcess extends offered('utilityProcess', ['spawn', 'message', 'exit']) {
  #child

  /** @param {string} path @param {string[]} args @param {{ serviceName?: string, env?: NodeJS.ProcessEnv }} options */
  constructor(path, args, { env = process.env }) {
    super()
    this.#child = fork(path, args, { env, execArgv: ['--import', PARENT_PORT], serialization: 'advanced' })
    const stop = () => this.#child.kill()
    process.once('exit', stop)
    this.#child.once('spawn', () => this.emit('spawn'))
    this.#child.on('message', (message) => fromOutside(() => this.emit('message', message)))
    this.#child.once('error', (error) => console.error(`${path} could not be started: ${error.message}`))
    this.#child.once('exit', (code) => {
      process.removeListener('exit', stop)
      fromOutside(() => this.emit('exit', code ?? 1))
    })
  }

  get pid() {
    return this.#child.pid
  }

  /** @param {unknown} message */
  postMessage(message) {
    if (this.#child.connected) this.#child.send(/** @type {import('node:child_process').Serializable} */ (message))
  }

  kill() {
    return this.#child.kill()
  }
}

export const utilityProcess = {
  /** @param {string} path @param {string[]} [args] @param {{ serviceName?: string, env?: NodeJS.ProcessEnv }} [options] */
  fork: (path, args = [], options = {}) => new UtilityProcess(path, args, options),
}
