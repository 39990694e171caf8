// @ts-check
// Loaded before the code of a utility process: gives it `process.parentPort`.
import { EventEmitter } from 'node:events'

class ParentPort extends EventEmitter {
  /** @param {unknown} message */
  postMessage(message) {
    process.send?.(message)
  }
}

const port = new ParentPort()
/** @type {unknown[]} */
const early = []

process.on('message', (message) => {
  if (!port.emit('message', { data: message, ports: [] })) early.push(message)
})
port.on('newListener', (name, listener) => {
  if (name === 'message') for (const data of early.splice(0)) setImmediate(listener, { data, ports: [] })
})
process.once('disconnect', () => process.exit()) // the application has gone

Object.defineProperty(process, 'parentPort', { value: port, enumerable: true })
