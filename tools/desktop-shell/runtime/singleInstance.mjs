// @ts-check
import { spawnSync } from 'node:child_process'
import { createHash } from 'node:crypto'
import { rmSync } from 'node:fs'
import { createServer } from 'node:net'
import { tmpdir, userInfo } from 'node:os'
import { join } from 'node:path'

// Hands over a second start to the copy that runs already; its exit code tells whether there is one.
const HAND_OVER = `
const socket = require('node:net').connect(process.argv[1])
socket.on('error', () => process.exit(1))
socket.on('connect', () => socket.end(process.argv[2], () => process.exit(0)))`

/**
 * Claims the right to be the only copy that works on a folder of user data. Whoever comes second hands its arguments to
 * the first and gets false.
 * @param {string} userData
 * @param {object} additionalData
 * @param {(argv: string[], directory: string, additionalData: object) => void} onSecond
 */
export function claimSingleInstance(userData, additionalData, onSecond) {
  const id = createHash('sha256').update(`${userInfo().username}\n${userData}`).digest('hex').slice(0, 16)
  const address =
    process.platform === 'win32' ? `\\\\.\\pipe\\desktop-shell-${id}` : join(tmpdir(), `desktop-shell-${id}`)
  if (listen(address, onSecond)) return true
  const start = JSON.stringify([process.argv, process.cwd(), additionalData])
  if (spawnSync(process.execPath, ['-e', HAND_OVER, address, start]).status === 0) return false
  rmSync(address, { force: true }) // left behind by a copy that was killed
  return listen(address, onSecond)
}

/** @param {string} address @param {(argv: string[], directory: string, additionalData: object) => void} onSecond */
function listen(address, onSecond) {
  const server = createServer((socket) => {
    let text = ''
    socket.setEncoding('utf8')
    socket.on('error', () => {})
    socket.on('data', (part) => {
      text += part
    })
    socket.on('end', () => {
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
