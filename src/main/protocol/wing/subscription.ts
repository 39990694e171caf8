import { setTimeout as sleep } from 'node:timers/promises'
import {
  aes50Path,
  P,
  type ParamKey,
  type ParamPath,
  type ParamValue,
  paramKey,
  splitParamKey,
  talkPath,
} from '../../../shared/domain/params'
import { clamp } from '../../../shared/utils/faderLaw'
import type { CategoryLogger } from '../../logging/Logger'
import type { OscTransport } from '../../transport/OscUdpTransport'
import type { KnownConsole } from './KnownConsole'
import { pooled } from './pooled'
import { WING_OSC, type WingRequests } from './requests'
import { decodeWingValue } from './valueCodec'
import type { WingBinding } from './WingBinding'

/** The console does not reliably push its own state. */
const STATUS_POLL_MS = 15_000
const STATUS_KEYS = [
  P.clockTime,
  P.clockDate,
  P.clockError,
  P.soloActive,
  P.oscReadOnly,
  P.clockLock,
  P.clockPpm,
  P.stageConnectStatus,
  ...(['A', 'B', 'C'] as const).flatMap((port) =>
    (['status', 'errors', 'errorsUnc'] as const).map((field) => aes50Path(port, field)),
  ),
].map((path) => paramKey('sys', path))

/** The echo of a write is back by then. */
const ECHO_MS = 300

/**
 * The console ends a subscription 10 s after it was last asked for, and it answers nothing: each request is repeated,
 * or a lost one would silence it for seconds.
 */
const RENEW_MS = 8000
const REPEAT_MS = 1500

/**
 * A microphone that somebody has opened at the console must not stay red here, though the network has lost the word of it:
 * all that opens and closes is read again within two heartbeats.
 */
const HEARD_PATHS: ReadonlySet<ParamPath> = new Set([P.fader, P.mute, talkPath('A', 'on'), talkPath('B', 'on')])
const HEARD_BEATS = 2

/** What somebody pulls at the console is read once more, since its last word may be lost. A scene moves far more. */
const TOLD_BATCH = 48

/** The rest of a full console takes six minutes. */
const SWEEP_BATCH = 48
/**
 * A scene may change nothing but the musicians' mixes, and their phones would show the old ones for minutes. So a few
 * levels of sends are looked at too, from all over the console: each is as far from the last as this prime.
 */
const SENDS_BATCH = 16
const SENDS_STRIDE = 104_729
/** Missed updates from which on another client must hold the subscription. */
const CONTENTION_THRESHOLD = 2

/** By then everything has been read again that the console changed while the network was away. */
const AFTER_GAP_MS = 3000

/**
 * A push and the reply to a read look alike. If a push came first it answered the read, and the reply follows as news;
 * if the reply was quicker, the push follows. So a difference counts only when nothing more arrives for this long. The
 * meters take as long to tell of a gap.
 */
const NEWS_MS = { min: 150, max: 250 }

export interface SubscriptionDeps {
  known: KnownConsole
  requests: WingRequests
  transport: OscTransport
  log: CategoryLogger
  concurrency: number
  probeBatch: number
  onContention: (contended: boolean) => void
}

/** What is read again, in turn. */
interface Candidates {
  revision: number
  heard: readonly WingBinding[]
  first: readonly WingBinding[]
  sends: readonly WingBinding[]
  rest: readonly WingBinding[]
}

/**
 * Keeps the console's changes coming. It pushes them to one client only, the last that asked, and tells nobody when
 * another takes over. So a few parameters of the first screen are read again with every heartbeat: differences that we
 * were never told about give the other client away. All others are read in turn too: a change that the network loses
 * is told by nobody, and would stay wrong all night.
 */
export class WingSubscription {
  readonly #deps: SubscriptionDeps
  #statusPoll: NodeJS.Timeout | undefined
  #renewal: NodeJS.Timeout | undefined
  #renewAt = 0
  /** The latest request has yet to be made a second time. */
  #isRepeatDue = false
  #contended = false
  #missedUpdates = 0
  #gapAt = Number.NEGATIVE_INFINITY
  /** The addresses of which the console has told since the last heartbeat. */
  readonly #told = new Set<string>()
  #beats = 0
  #kept: Candidates | undefined

  constructor(deps: SubscriptionDeps) {
    this.#deps = deps
  }

  start(): void {
    this.stop()
    this.#isRepeatDue = false
    this.#subscribe()
    this.#statusPoll = setInterval(() => this.#pollStatus(), STATUS_POLL_MS)
    this.#deps.log.info('OSC subscription started', { renewMs: RENEW_MS })
  }

  stop(): void {
    clearTimeout(this.#renewal)
    clearInterval(this.#statusPoll)
    this.#statusPoll = undefined
  }

  /** The console has pushed a change to us, so that the subscription is ours. */
  updateArrived(bindings: readonly WingBinding[]): void {
    // What it repeats of our own is checked by whoever wrote it.
    for (const { key, address } of bindings) if (!this.#deps.known.unverified.has(key)) this.#told.add(address)
    if (!this.#contended) return
    this.#missedUpdates = 0
    this.#setContended(false)
  }

  /** The network was away for a moment: a change that we were not told of is no sign of another client. */
  gapNoticed(): void {
    this.#gapAt = performance.now()
  }

  #subscribe(): void {
    this.#deps.transport.send({ address: WING_OSC.subscribeOsc, args: [] })
    this.#isRepeatDue = !this.#isRepeatDue
    const afterMs = this.#isRepeatDue ? REPEAT_MS : RENEW_MS
    this.#renewAt = performance.now() + afterMs
    clearTimeout(this.#renewal)
    this.#renewal = setTimeout(() => this.#subscribe(), afterMs)
  }

  #pollStatus(): void {
    const { known, requests } = this.#deps
    void requests.refresh(known.params.addressesOf(STATUS_KEYS))
  }

  /** A write that got lost would stand in every window, and the console would never tell. */
  #checkWrites(): void {
    const { known, requests, probeBatch } = this.#deps
    const addresses = known.params.addressesOf(known.unconfirmedSince(performance.now() - ECHO_MS))
    for (const address of addresses.slice(0, probeBatch)) void requests.ask(address)
  }

  #checkTold(): void {
    for (const address of [...this.#told].slice(-TOLD_BATCH)) void this.#deps.requests.ask(address)
    this.#told.clear()
  }

  /** To be called with each heartbeat. */
  async probe(): Promise<void> {
    if (!this.#statusPoll) return
    const { known, requests, concurrency, probeBatch } = this.#deps
    // Ahead of the timer, which is for a console that is still being read: it has no heartbeat yet.
    if (performance.now() > this.#renewAt - 1000) this.#subscribe()
    this.#checkWrites()
    this.#checkTold()
    const { heard, first, sends, rest } = this.#candidates()
    const turn = this.#beats++
    if (!known.syncing) for (const { address } of rotate(rest, turn, SWEEP_BATCH)) void requests.ask(address)
    const batch = [
      ...rotate(heard, turn, Math.ceil(heard.length / HEARD_BEATS)),
      ...rotate(first, turn, probeBatch),
      ...rotate(sends, turn, SENDS_BATCH, SENDS_STRIDE),
    ]
    if (batch.length === 0) return
    const startedAt = performance.now()
    const differing: ParamKey[] = []
    await pooled(batch, concurrency, async (binding) => {
      if (await this.#differs(binding)) differing.push(binding.key)
    })
    if (differing.length > 0) {
      const took = performance.now() - startedAt
      await sleep(clamp(took, NEWS_MS.min, NEWS_MS.max))
    }
    const lately = performance.now() - AFTER_GAP_MS
    if (requests.closed || this.#gapAt > lately || requests.wasSilentSince(lately)) return

    const missed = differing.filter((key) => !known.changedSince(key, startedAt)).length
    this.#missedUpdates = missed > 0 ? this.#missedUpdates + missed : Math.max(0, this.#missedUpdates - 1)
    this.#setContended(this.#missedUpdates >= CONTENTION_THRESHOLD)
  }

  /** Kept while the parameters stay the same: going through all of them would be most of what an idle second costs. */
  #candidates(): Candidates {
    const { params } = this.#deps.known
    if (this.#kept?.revision === params.revision) return this.#kept
    const isFirst = ({ dynamic, descriptor }: WingBinding) => !dynamic && descriptor.syncPriority === 0
    const isHeard = ({ key }: WingBinding) => HEARD_PATHS.has(splitParamKey(key).path)
    const all = params.all()
    const first = all.filter(isFirst)
    this.#kept = {
      revision: params.revision,
      heard: first.filter(isHeard),
      first: first.filter((binding) => !isHeard(binding)),
      sends: all.filter(({ key }) => /^send\.bus\.\d+\.level$/.test(splitParamKey(key).path)),
      rest: all.filter((binding) => !isFirst(binding)),
    }
    return this.#kept
  }

  /** Whether the console holds another value than the one we knew before we asked. */
  async #differs(binding: WingBinding): Promise<boolean> {
    const { known, requests } = this.#deps
    const before = known.isReported(binding) ? known.values.get(binding.key) : undefined
    const reply = await requests.ask(binding.address)
    if (!reply || before === undefined) return false
    const now = decodeWingValue(binding, reply.args)
    return now !== undefined && !valuesEqual(before, now)
  }

  #setContended(contended: boolean): void {
    if (contended === this.#contended) return
    this.#contended = contended
    const { log, onContention } = this.#deps
    if (contended) log.warn('Another client appears to hold the WING OSC subscription; falling back to polling')
    else log.info('OSC subscription updates flowing again')
    onContention(contended)
  }
}

const rotate = (bindings: readonly WingBinding[], turn: number, count: number, stride = 1): WingBinding[] =>
  Array.from(
    { length: Math.min(count, bindings.length) },
    (_, at) => bindings[((turn * count + at) * stride) % bindings.length] as WingBinding,
  )

const valuesEqual = (a: ParamValue, b: ParamValue): boolean =>
  typeof a === 'number' && typeof b === 'number' ? Math.abs(a - b) < 0.001 : a === b
