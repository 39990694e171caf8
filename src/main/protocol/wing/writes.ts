import { setTimeout as sleep } from 'node:timers/promises'
import { choiceOf, isPatch, type ParamChange, type ParamKey, type ParamValue } from '../../../shared/domain/params'
import { isLouder } from '../../../shared/domain/rise'
import { sameValue } from '../../../shared/utils/sameValue'
import type { CategoryLogger } from '../../logging/Logger'
import type { OscTransport } from '../../transport/OscUdpTransport'
import { type OscMessage, oscs } from '../../transport/oscCodec'
import type { VerifyOptions, WriteMode, WriteReport } from '../consoleDriver'
import type { WingFollowUps } from './followUps'
import type { KnownConsole } from './KnownConsole'
import { SILENCE_MS, WING_OSC, type WingRequests } from './requests'
import { encodeWingValue, formatNodeValue, toNodePath, writtenValueMatches } from './valueCodec'
import { type VerificationDeps, verifyWrites } from './verification'
import type { WingBinding, WingWireType } from './WingBinding'

const NODE_WRITE_ANSWER_MS = 3000
/** A console says within this time that it has got a value; then it is sent again, so many times in all. */
const DELIVERY_MS = 400
const DELIVERY_TRIES = 3
/** So many times more is a press sent until the console has it: about a second of bad Wi-Fi. */
const PRESS_ROUNDS = 10
/** A step of a gesture that is followed by none for so long is where the hand has left the control. */
const LAST_STEP_MS = 50
/** The console is asked for a control that somebody pulls when it tells nothing of it for so long. */
const UNHEARD_MS = 100
/** After so long nobody knows where it stands. */
const DOUBTFUL_MS = 300
/** Every third question of a bad network gets lost, or its answer. */
const ASK_AGAIN_MS = 50

interface Written {
  binding: WingBinding
  value: ParamValue
}

/** A message that waits for its burst, with the values that it carries. */
interface Queued {
  message: OscMessage
  values: Written[]
  /** For whoever wants to know that the console has got it. */
  onAnswer?: () => void
}

/** The latest step of a pull, until the console has said where the control stands. */
interface WaitingStep {
  value: ParamValue
  /** For so long the console has told nothing of what the hand does. */
  since: number
  /** Where the pull may count from. */
  expected: readonly ParamValue[]
}

export interface WriterDeps {
  known: KnownConsole
  requests: WingRequests
  followUps: WingFollowUps
  transport: OscTransport
  log: CategoryLogger
  /** The console holds this, and a pull that counts from elsewhere has to go on from there. */
  onOverruled: (change: ParamChange) => void
  concurrency: number
  catchUp: VerificationDeps['catchUp']
  bulkDatagramBytes: number
  bulkBurst: number
  bulkIntervalMs: number
}

export class WingWriter {
  readonly #deps: WriterDeps
  readonly #queue: Queued[] = []
  #burstTimer: NodeJS.Timeout | undefined
  #drainWaiters: (() => void)[] = []
  /** For each control that a hand moves, until it rests. */
  readonly #moving = new Map<ParamKey, NodeJS.Timeout>()
  readonly #waiting = new Map<ParamKey, WaitingStep>()
  /** Controls that are pulled while the console tells nothing of them. */
  readonly #unheard = new Set<ParamKey>()
  #asking: NodeJS.Timeout | undefined
  /** Packed writes that the console has not answered yet, the oldest first: it answers in their order. */
  #givesAnswers = false
  readonly #unanswered: { packed: Written[]; sentAt: number; onAnswer: Queued['onAnswer'] }[] = []

  constructor(deps: WriterDeps) {
    this.#deps = deps
  }

  write(changes: readonly ParamChange[], mode: WriteMode): WriteReport {
    const patch = changes.filter(isPatch)
    if (patch.length === 0 || patch.length === changes.length) return this.#write(changes, mode)
    // Preamp gain and phantom power live at the input: written together with the patch, they would reach the old one.
    const first = this.#write(patch, mode)
    const others = changes.filter((change) => !isPatch(change))
    const rest = this.#write(others, mode)
    return { sent: first.sent + rest.sent, skipped: [...first.skipped, ...rest.skipped] }
  }

  #write(changes: readonly ParamChange[], mode: WriteMode): WriteReport {
    const { known, followUps, transport } = this.#deps
    const accepted: Written[] = []
    const skipped: ParamKey[] = []
    const now = performance.now()
    for (const { key, value } of changes) {
      const binding = known.params.getByKey(key)
      if (!binding || binding.descriptor.readOnly || !fitsWire(binding.wire, value)) {
        skipped.push(key)
        continue
      }
      if (mode === 'coalesced' && this.#mustWait(binding, now)) {
        this.#wait(key, value, now)
        continue
      }
      this.#waiting.delete(key)
      if (mode === 'bulk') known.recalled(key, value, now)
      else known.setByHand(key, value, now, { isHeld: mode === 'held' })
      accepted.push({ binding, value })
    }

    if (mode === 'bulk') this.#enqueue(this.#pack(accepted))
    else {
      this.withdraw(new Set(accepted.map(({ binding }) => binding.key)))
      for (const message of accepted.map(messageOf)) {
        if (mode === 'coalesced') transport.sendCoalesced(message)
        else transport.send(message)
      }
    }

    followUps.written(accepted.map(({ binding }) => binding.key))
    if (mode === 'immediate' || mode === 'held') this.#assure(accepted)
    if (mode === 'coalesced') for (const step of accepted) this.#assureLast(step)
    return { sent: changes.length - skipped.length, skipped }
  }

  /** The console tells where a control stands. Yields whether somebody's pull has waited for that. */
  found({ key, descriptor }: WingBinding, held: ParamValue): boolean {
    const step = this.#waiting.get(key)
    if (!step) return false
    this.#waiting.delete(key)
    const { value, since, expected } = step
    const isThere = expected.some((place) => writtenValueMatches(descriptor, place, held))
    // Whoever hears nothing pulls on: once the console is back, all of it would come at once.
    const isTooLate = performance.now() - since >= SILENCE_MS && isLouder(descriptor, value, held)
    if (isThere && !isTooLate) this.write([{ key, value }], 'coalesced')
    else this.#deps.onOverruled({ key, value: held })
    return true
  }

  /** Behind everything that is still to leave: the rest of a recall must not change a scene loaded after it. */
  sendInTurn(message: OscMessage): void {
    this.#enqueue([{ message, values: [] }])
  }

  /** One message each, so that a bad value costs nothing but itself. */
  resend(changes: readonly ParamChange[]): void {
    const { known, followUps } = this.#deps
    const messages: Queued[] = []
    const sent: ParamKey[] = []
    const now = performance.now()
    for (const { key, value } of changes) {
      const binding = known.params.getByKey(key)
      if (!binding || binding.descriptor.readOnly) continue
      known.sentAgain(key, value, now)
      messages.push(alone({ binding, value }))
      sent.push(key)
    }
    this.#enqueue(messages)
    followUps.written(sent)
  }

  /**
   * Sends a value by itself until the console says that it has got it, and yields whether it does. One that never gave an
   * answer has got it after so many times. Texts that can't be packed, such as the DCAs of a strip, have no answer either,
   * but every console takes them: one that it doesn't hold then was lost. The console may load a scene meanwhile, or
   * somebody set the value anew: then it is wanted no longer.
   */
  async deliver({ key, value }: ParamChange, isWanted: () => boolean): Promise<boolean> {
    const { known, followUps } = this.#deps
    const binding = known.params.getByKey(key)
    if (!binding) return false
    const [queued = alone({ binding, value })] = this.#pack([{ binding, value }])
    const isPacked = queued.message.address === '/'
    const isAnswered = isPacked && this.#givesAnswers
    for (let tries = 0; tries < DELIVERY_TRIES && isWanted(); tries++) {
      known.queued(key, value)
      // Those to earlier writes have come by now, or never will: they must not be taken for this one's.
      this.#unanswered.length = 0
      const answered = new Promise<true>((resolve) => {
        this.#enqueue([{ ...queued, onAnswer: () => resolve(true) }])
      })
      followUps.written([key])
      if (!isAnswered) await this.drained()
      else if (await Promise.race([answered, sleep(DELIVERY_MS, false, { ref: false })])) return true
    }
    return isPacked && !isAnswered && isWanted()
  }

  /** The console has loaded a scene of its own: half of an older one would still go out over it. */
  callOff(): void {
    const now = performance.now()
    const actions: Queued[] = []
    for (const queued of this.#queue.splice(0)) {
      if (queued.values.length === 0) actions.push(queued)
      for (const { binding } of queued.values) this.#deps.known.left(binding.key, now)
    }
    this.#queue.push(...actions)
  }

  /** What somebody sets by hand stays so: an older value must not leave after it. */
  withdraw(keys: ReadonlySet<ParamKey>): void {
    if (this.#queue.length === 0) return
    const withdrawn = new Set([...keys].flatMap(choiceOf))
    const queue = this.#queue.flatMap((queued) => {
      const left = queued.values.filter(({ binding }) => !withdrawn.has(binding.key))
      return left.length === queued.values.length ? queued : this.#pack(left)
    })
    this.#queue.splice(0, Number.POSITIVE_INFINITY, ...queue)
  }

  /** Everything queued has left. */
  drained(): Promise<void> {
    if (this.#queue.length === 0 && !this.#burstTimer) return Promise.resolve()
    return new Promise((resolve) => this.#drainWaiters.push(resolve))
  }

  /** The console's answer to a packed write, or its complaint about anything else. */
  statusArrived(address: string, status: string): void {
    const answered = address === WING_OSC.statusReply ? this.#takeAnswered() : undefined
    if (answered) this.#givesAnswers = true
    answered?.onAnswer?.()
    if (status === 'OK') return
    const { known, log } = this.#deps
    log.warn('Console rejected a command', { address, status, ...(answered && { values: answered.packed.length }) })
    if (!answered) return
    // One bad value costs all that travelled with it. What was touched since the write stays as it is now.
    const { packed, sentAt, onAnswer } = answered
    if (onAnswer) return
    this.resend(
      packed
        .filter(({ binding }) => !known.touchedSince(binding.key, sentAt))
        .map(({ binding, value }) => ({ key: binding.key, value })),
    )
  }

  /** Yields the keys that the console did not take. What somebody changes meanwhile is left alone. */
  verifyWrites(changes: readonly ParamChange[], options?: VerifyOptions): Promise<ParamKey[]> {
    return verifyWrites(changes, { ...this.#deps, writer: this }, options)
  }

  dispose(): void {
    clearTimeout(this.#burstTimer)
    for (const rest of this.#moving.values()) clearTimeout(rest)
    this.#moving.clear()
    clearInterval(this.#asking)
    this.#waiting.clear()
    this.#burstTimer = undefined
    this.#queue.length = 0
    this.#unanswered.length = 0
    this.#releaseDrained()
  }

  /** Each is a press or a choice that nobody repeats: lost on the way, a mute would stay off, and a talkback closed. */
  #assure(written: readonly Written[]): void {
    if (written.length === 0) return
    const changes = written.map(({ binding, value }) => ({ key: binding.key, value }))
    const now = performance.now()
    // A pull counts from where the console has last heard of it.
    const meantAt = Math.min(...changes.map(({ key }) => this.#deps.known.unheard(key)?.since ?? now))
    void this.verifyWrites(changes, { rounds: PRESS_ROUNDS, meantAt }).then((missed) => {
      // A level may be one that the console has rounded; a mute that it hasn't taken is heard.
      const isMissed = ({ key, value }: ParamChange) => typeof value === 'boolean' && missed.includes(key)
      for (const { key } of changes.filter(isMissed)) {
        const value = this.#deps.known.values.get(key)
        if (value !== undefined) this.#deps.onOverruled({ key, value })
      }
    })
  }

  /**
   * What is shown may be long past: somebody has moved it at the surface while the network was away, and the first pixel of
   * a pull would throw it back.
   */
  #mustWait({ key, address }: WingBinding, now: number): boolean {
    const { known, requests } = this.#deps
    const unheardMs = now - known.heardAt(key)
    // It may tell another client of its changes.
    if (unheardMs >= UNHEARD_MS && !this.#unheard.has(key)) {
      this.#unheard.add(key)
      void requests.ask(address)
      this.#asking ??= setInterval(() => this.#askAgain(), ASK_AGAIN_MS)
    }
    // What a recall has yet to bring there is withdrawn.
    const isQueued = known.changedSince(key, Number.POSITIVE_INFINITY)
    return this.#waiting.has(key) || (unheardMs >= DOUBTFUL_MS && !isQueued)
  }

  #wait(key: ParamKey, value: ParamValue, now: number): void {
    const { known } = this.#deps
    const { since = known.unheard(key)?.since ?? now, expected = known.expected(key) } = this.#waiting.get(key) ?? {}
    this.#waiting.set(key, { value, since, expected })
    // An earlier step is no longer the last one.
    clearTimeout(this.#moving.get(key))
  }

  #askAgain(): void {
    const { known, requests } = this.#deps
    const now = performance.now()
    for (const key of this.#unheard) {
      const binding = known.params.getByKey(key)
      if (binding && (this.#waiting.has(key) || now - known.heardAt(key) >= UNHEARD_MS)) requests.urge(binding.address)
      else {
        this.#unheard.delete(key)
        // The parameter itself has gone.
        this.#waiting.delete(key)
      }
    }
    if (this.#unheard.size > 0) return
    clearInterval(this.#asking)
    this.#asking = undefined
  }

  /** Of a gesture only the last step has to arrive: without it a fader would spring back to where the hand came by. */
  #assureLast(step: Written): void {
    const { known } = this.#deps
    const { key } = step.binding
    clearTimeout(this.#moving.get(key))
    const now = performance.now()
    const rest = setTimeout(() => {
      this.#moving.delete(key)
      const isHeard = !known.unverified.has(key) && sameValue(known.values.get(key), step.value)
      // Patched elsewhere meanwhile, another microphone would get the gain.
      const isInPlace = known.params.getByKey(key)?.address === step.binding.address
      if (!isHeard && isInPlace && !known.touchedSince(key, now)) this.#assure([step])
    }, LAST_STEP_MS)
    this.#moving.set(key, rest)
  }

  /** As few datagrams as the console accepts, in the order of the changes. */
  #pack(changes: readonly Written[]): Queued[] {
    const messages: Queued[] = []
    let parts: string[] = []
    let packed: Written[] = []
    let size = 0
    const close = () => {
      if (parts.length > 0) messages.push({ message: { address: '/', args: [oscs(parts.join(','))] }, values: packed })
      parts = []
      packed = []
      size = 0
    }
    for (const written of changes) {
      const text = formatNodeValue(written.binding, written.value)
      if (text === undefined) {
        close()
        messages.push(alone(written))
        continue
      }
      const part = `/${toNodePath(written.binding.address)}=${text}`
      if (size + part.length + 1 > this.#deps.bulkDatagramBytes) close()
      parts.push(part)
      packed.push(written)
      size += part.length + 1
    }
    close()
    return messages
  }

  #enqueue(messages: readonly Queued[]): void {
    for (const message of messages) this.#queue.push(message)
    if (!this.#burstTimer && this.#queue.length > 0) this.#sendBurst()
  }

  /** Paced, so that a recall of hundreds of datagrams does not overrun the console. */
  #sendBurst(): void {
    const { known, transport, bulkBurst, bulkIntervalMs } = this.#deps
    this.#burstTimer = undefined
    for (const { message, values, onAnswer } of this.#queue.splice(0, bulkBurst)) {
      const sentAt = performance.now()
      if (message.address === '/') {
        this.#forgetUnanswered(sentAt)
        this.#unanswered.push({ packed: values, sentAt, onAnswer })
      }
      for (const { binding } of values) known.left(binding.key, sentAt)
      transport.send(message)
    }
    // Behind all that has come in: a hand that has just muted a microphone takes the scene's own value out of the queue.
    const sendNext = () => setImmediate(() => this.#sendBurst())
    if (this.#queue.length > 0) this.#burstTimer = setTimeout(sendNext, bulkIntervalMs)
    else this.#releaseDrained()
  }

  #takeAnswered() {
    this.#forgetUnanswered(performance.now())
    return this.#unanswered.shift()
  }

  /** An answer that got lost must not shift the pairing for long. */
  #forgetUnanswered(now: number): void {
    while (this.#unanswered[0] && now - this.#unanswered[0].sentAt > NODE_WRITE_ANSWER_MS) this.#unanswered.shift()
  }

  #releaseDrained(): void {
    for (const release of this.#drainWaiters.splice(0)) release()
  }
}

const messageOf = ({ binding, value }: Written): OscMessage => ({
  address: binding.address,
  args: [encodeWingValue(binding, value)],
})

const alone = (written: Written): Queued => ({ message: messageOf(written), values: [written] })

const MAX_INT = 2 ** 31 - 1

function fitsWire(wire: WingWireType, value: ParamValue): boolean {
  switch (wire) {
    case 'float':
      return isNumeric(value)
    case 'int':
      return isNumeric(value) && Math.abs(Number(value)) <= MAX_INT
    case 'bool':
      return typeof value === 'boolean' || value === 0 || value === 1 || value === '0' || value === '1'
    case 'string':
      return typeof value === 'string' || Number.isFinite(value)
  }
}

/** What is finite here may still be infinite in the console's 32 bits. */
const isNumeric = (value: ParamValue): boolean =>
  (typeof value !== 'string' || value.trim() !== '') && Number.isFinite(Math.fround(Number(value)))
