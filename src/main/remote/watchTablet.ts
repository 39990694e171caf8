import type { WebSocket } from 'ws'

/** Together as long as a tablet waits before it takes the computer for lost. */
const ASK_EVERY_MS = 2500
const MISSED_ANSWERS = 4

/** A tablet whose network or power has gone doesn't say so. One that only slept goes on over the same link. */
export function watchTablet(ws: WebSocket, onSilent: () => void): void {
  let unanswered = 0
  const hear = () => {
    unanswered = 0
  }
  ws.on('message', hear)
  ws.on('pong', hear) // browsers answer by themselves, however busy the page is
  const timer = setInterval(() => {
    if (unanswered === MISSED_ANSWERS) onSilent()
    unanswered++
    ws.ping()
  }, ASK_EVERY_MS)
  ws.on('close', () => clearInterval(timer))
}
