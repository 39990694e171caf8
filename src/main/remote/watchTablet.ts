import type { WebSocket } from 'ws'

/** What a finger pulls while its network stands still is heard all at once, and on ears a second of it hurts. */
const ASK_EVERY_MS = 500
/** Whoever held a button has to press it again anyway, and a microphone must not stay open for the time between. */
const MISSED_ANSWERS = 6
/**
 * A network that is slow all the time delays a pull evenly, which does no harm: so many answers tell how slow it is. Beyond
 * so many open questions nobody could mix by it.
 */
const USUAL = { answers: 8, mostOpen: 3 }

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
  let answeredAt = Number.NEGATIVE_INFINITY
  const askedAt = new Map<number, number>()
  const delays: number[] = []
  const ask = () => {
    askedAt.set(++asked, performance.now())
    ws.ping(String(asked))
  }
  /** More questions are open than the network's usual delay accounts for. */
  const isLate = () => {
    // One answer alone may have come behind a gap.
    const usualMs = delays.length > 1 ? Math.min(...delays) : 0
    return asked - answered > Math.min(USUAL.mostOpen, Math.round(usualMs / ASK_EVERY_MS))
  }
  const learnDelay = (question: number) => {
    const now = performance.now()
    const since = askedAt.get(question)
    // Behind a gap the answers come all at once.
    if (since !== undefined && now - answeredAt > ASK_EVERY_MS / 2) delays.unshift(now - since)
    delays.splice(USUAL.answers)
    answeredAt = now
    askedAt.delete(question)
  }
  /** What a tablet said while this computer slept lies here as if it were new: only a new question tells where it ends. */
  const noticeSleep = () => {
    const sleptMs = Date.now() - awakeAt
    awakeAt = Date.now()
    if (sleptMs < ASK_EVERY_MS * MISSED_ANSWERS) return
    askedAt.clear()
    delays.length = 0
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
    learnDelay(answered)
    if (!isLate()) onCaughtUp()
  })
  const timer = setInterval(() => {
    noticeSleep()
    if (isLate()) onLate()
    if (unanswered === MISSED_ANSWERS) onSilent()
    unanswered++
    ask()
  }, ASK_EVERY_MS)
  ws.on('close', () => clearInterval(timer))
}
