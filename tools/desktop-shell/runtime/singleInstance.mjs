// @ts-check
import { spawnSync } from 'node:child_process'
import { createHash } from 'node:crypto'
import { rmSync } from 'node:fs'
import { createServer } from 'node:net'
import { tmpdir, userInfo } from 'node:os'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'

// Hands over a second start to the copy that runs already. Its exit code tells whether that copy has taken it; one that
// is about to end doesn't answer, and is waited for.
const HAND_OVER = `
const socket = require('node:net').connect(process.argv[1])
socket.on('error', () => process.exit(1))
socket.on('data', () => process.exit(0))
socket.on('close', () => process.exit(1))
socket.end(process.argv[2])`

/**
 * @typedef {(argv: string[], directory: string, additionalData: object) => void} OnSecond
 *
 * Claims the right to be the only copy that works on a folder of user data. Whoever comes second hands its arguments to
 * the first and gets false.
 * @param {string} userData
 * @param {object} additionalData
 * @param {() => boolean} isEnding
 * @param {OnSecond} onSecond
 */
export function claimSingleInstance(userData, additionalData, isEnding, onSecond) {
  const address = addressFor(userData)
  if (listen(address, isEnding, onSecond)) return true
  const start = JSON.stringify([process.argv, process.cwd(), additionalData])
  if (spawnSync(process.execPath, ['-e', HAND_OVER, address, start]).status === 0) return false
  rmSync(address, { force: true }) // left behind by a copy that was killed
  return listen(address, isEnding, onSecond)
}

/** @param {string} address @param {() => boolean} isEnding @param {OnSecond} onSecond */
function listen(address, isEnding, onSecond) {
  const server = createServer({ allowHalfOpen: true }, (socket) => {
    let text = ''
    socket.setEncoding('utf8')
    socket.on('error', () => {})
    socket.on('data', (part) => {
      text += part
    })
    socket.on('end', async () => {
      while (isEnding()) await sleep(50)
      socket.end('taken')
      const [argv, directory, additionalData] = JSON.parse(text)
      onSecond(argv, directory, additionalData)
    })
  })
  server.on('error', () => {})
  server.listen(address)
  server.unref()
  if (!server.listening) return false // known at once: only the event comes later
  process.once('exit', () => rmSync(address, { force: true }))
  return true
}

/** The name of a socket can't be long. @param {string} userData */
function addressFor(userData) {
  const near = join(userData, 'running')
  if (process.platform !== 'win32' && Buffer.byteLength(near) < 100) return near
  const id = createHash('sha256').update(`${userInfo().username}\n${userData}`).digest('hex').slice(0, 16)
  return process.platform === 'win32' ? `\\\\.\\pipe\\desktop-shell-${id}` : join(tmpdir(), `desktop-shell-${id}`)
}
