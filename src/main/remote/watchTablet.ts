import type { WebSocket } from 'ws'

/** What a finger pulls while its network stands still is heard all at once, and on ears a second of it hurts. */
const ASK_EVERY_MS = 500
/** Whoever held a button has to press it again anyway, and a microphone must not stay open for the time between. */
const MISSED_ANSWERS = 6

interface TabletWatchers {
  /** A question is still unanswered when the next one is due: what comes now may have waited for the network. */
  onLate(): void
  /** An answer follows all that the tablet said before it, so that from now on it is heard in time. */
  onCaughtUp(): void
  onSilent(): void
}

/** A tablet whose network or power has gone doesn't say so. One that only slept goes on over the same link. */
export function watchTablet(ws: WebSocket, { onLate, onCaughtUp, onSilent }: TabletWatchers): void {
  let unanswered = 0
  let asked = 0
  let answered = 0
  let awakeAt = Date.now()
  const ask = () => ws.ping(String(++asked))
  /** What a tablet said while this computer slept lies here as if it were new: only a new question tells where it ends. */
  const noticeSleep = () => {
    const sleptMs = Date.now() - awakeAt
    awakeAt = Date.now()
    if (sleptMs < ASK_EVERY_MS * MISSED_ANSWERS) return
    ask()
    onLate()
    onSilent()
  }
  const hear = () => {
    noticeSleep()
    unanswered = 0
  }
  ws.on('message', hear)
  // Browsers answer by themselves, however busy the page is.
  ws.on('pong', (question) => {
    hear()
    answered = Number(question)
    if (answered === asked) onCaughtUp()
  })
  const timer = setInterval(() => {
    noticeSleep()
    if (answered < asked) onLate()
    if (unanswered === MISSED_ANSWERS) onSilent()
    unanswered++
    ask()
  }, ASK_EVERY_MS)
  ws.on('close', () => clearInterval(timer))
}
