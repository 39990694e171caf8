import { setTimeout as sleep } from 'node:timers/promises'
import {
  isModelPath,
  isPatchPath,
  P,
  type ParamChange,
  type ParamDescriptor,
  type ParamKey,
  type ParamValue,
  splitParamKey,
} from '../../../shared/domain/params'
import type { CategoryLogger } from '../../logging/Logger'
import type { OscTransport } from '../../transport/OscUdpTransport'
import { type OscMessage, oscs } from '../../transport/oscCodec'
import type { VerifyOptions, WriteMode, WriteReport } from '../consoleDriver'
import type { WingBinding, WingWireType } from './bindings'
import type { WingFollowUps } from './followUps'
import type { KnownConsole } from './KnownConsole'
import { pooled } from './pooled'
import { PATIENT_TRIES, WING_OSC, type WingRequests } from './requests'
import { decodeWingValue, encodeWingValue, formatNodeValue, isSet, toNodePath } from './valueCodec'

const NODE_WRITE_ANSWER_MS = 3000
const SETTLE_MS = 100

interface Written {
  binding: WingBinding
  value: ParamValue
}

/** A message that waits for its burst, with the values that it carries. */
interface Queued {
  message: OscMessage
  values: Written[]
}

export interface WriterDeps {
  known: KnownConsole
  requests: WingRequests
  followUps: WingFollowUps
  transport: OscTransport
  log: CategoryLogger
  concurrency: number
  bulkDatagramBytes: number
  bulkBurst: number
  bulkIntervalMs: number
}

export class WingWriter {
  readonly #deps: WriterDeps
  readonly #queue: Queued[] = []
  #burstTimer: NodeJS.Timeout | undefined
  #drainWaiters: (() => void)[] = []
  /** Packed writes that the console has not answered yet, the oldest first: it answers in their order. */
  readonly #unanswered: { packed: Written[]; sentAt: number }[] = []

  constructor(deps: WriterDeps) {
    this.#deps = deps
  }

  write(changes: readonly ParamChange[], mode: WriteMode): WriteReport {
    // Preamp gain and phantom power live at the input: written together with the patch, they would reach the old one.
    if (changes.length > 1) {
      const patch = changes.filter(isPatch)
      if (patch.length > 0 && patch.length < changes.length) {
        const first = this.write(patch, mode)
        const rest = this.write(
          changes.filter((change) => !isPatch(change)),
          mode,
        )
        return { sent: first.sent + rest.sent, skipped: [...first.skipped, ...rest.skipped] }
      }
    }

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
      if (mode === 'bulk') known.queued(key, value)
      else known.setByHand(key, value, now)
      accepted.push({ binding, value })
    }

    if (mode !== 'bulk') this.#withdraw(accepted)
    if (mode === 'bulk') this.#enqueue(this.#pack(accepted))
    else if (mode === 'coalesced') for (const written of accepted) transport.sendCoalesced(messageOf(written))
    else for (const written of accepted) transport.send(messageOf(written))

    followUps.written(accepted.map(({ binding }) => binding.key))
    if (mode === 'immediate') this.#assure(accepted)
    return { sent: accepted.length, skipped }
  }

  /** Behind everything that is still to leave: the rest of a recall must not change a scene loaded after it. */
  sendInTurn(message: OscMessage): void {
    this.#enqueue([{ message, values: [] }])
  }

  /** Everything queued has left. */
  drained(): Promise<void> {
    if (this.#queue.length === 0 && !this.#burstTimer) return Promise.resolve()
    return new Promise((resolve) => this.#drainWaiters.push(resolve))
  }

  /** The console's answer to a packed write, or its complaint about anything else. */
  statusArrived(address: string, status: string): void {
    const answered = address === WING_OSC.statusReply ? this.#takeAnswered() : undefined
    if (status === 'OK') return
    const { known, log } = this.#deps
    log.warn('Console rejected a command', { address, status, ...(answered && { values: answered.packed.length }) })
    if (!answered) return
    // One bad value costs all that travelled with it. What was touched since the write stays as it is now.
    const { packed, sentAt } = answered
    this.#resend(
      packed
        .filter(({ binding }) => !known.touchedSince(binding.key, sentAt))
        .map(({ binding, value }) => ({ key: binding.key, value })),
    )
  }

  /** Yields the keys that the console did not take. What somebody changes meanwhile is left alone. */
  async verifyWrites(changes: readonly ParamChange[], options: VerifyOptions = {}): Promise<ParamKey[]> {
    const { rounds = 2, signal, rewriteAfterMs, rewrite = [] } = options
    const { known, requests, log } = this.#deps
    const startedAt = performance.now()
    const isOurs = ({ key }: ParamChange) => !known.touchedSince(key, startedAt)
    // Setting a model again can make the console rebuild it and lose the parameters that were right.
    const resend = (wrong: readonly ParamChange[]) => this.#resend(wrong.filter((change) => !isModel(change)))
    const isOver = () => signal?.aborted || requests.closed
    // Whoever ends the check also ends its waits: the next recall stands in line behind it.
    const rest = (ms: number) => sleep(ms, undefined, signal ? { signal } : {}).catch(() => {})

    if (rewriteAfterMs !== undefined && rewrite.length > 0) {
      await this.drained()
      await rest(rewriteAfterMs)
      if (isOver()) return []
      const keys = new Set(rewrite)
      resend(changes.filter((change) => keys.has(change.key) && isOurs(change)))
    }

    const unanswered = new Set<ParamKey>()
    let pending = changes
    for (let round = 0; ; round++) {
      await this.drained()
      await rest(SETTLE_MS)
      if (isOver()) return []
      const wrong = (await this.#readBack(pending, unanswered, signal)).filter(isOurs)
      if (isOver()) return []

      if (wrong.length === 0 || round >= rounds) {
        if (unanswered.size > 0) {
          log.info('Console did not answer for some written values (not checked)', {
            count: unanswered.size,
            sample: [...unanswered].slice(0, 10),
          })
        }
        const keys = wrong.map(({ key }) => key)
        if (keys.length > 0) {
          log.warn('Console did not take some written values', { count: keys.length, sample: keys.slice(0, 10) })
        }
        return keys
      }
      log.info('Re-sending values the console did not take', {
        count: wrong.length,
        round: round + 1,
        ...describeKeys(wrong.map(({ key }) => key)),
      })
      resend(wrong)
      pending = wrong
    }
  }

  dispose(): void {
    clearTimeout(this.#burstTimer)
    this.#burstTimer = undefined
    this.#queue.length = 0
    this.#unanswered.length = 0
    this.#releaseDrained()
  }

  async #readBack(
    changes: readonly ParamChange[],
    unanswered: Set<ParamKey>,
    signal: AbortSignal | undefined,
  ): Promise<ParamChange[]> {
    const { known, requests, concurrency } = this.#deps
    const wrong = new Set<ParamChange>()
    const check = async (change: ParamChange) => {
      const binding = known.params.getByKey(change.key)
      if (!binding || binding.descriptor.readOnly) return
      const reply = await requests.ask(binding.address, PATIENT_TRIES)
      if (!reply) {
        unanswered.add(change.key)
        return
      }
      const held = decodeWingValue(binding, reply.args)
      if (held === undefined || !writtenValueMatches(binding.descriptor, change.value, held)) wrong.add(change)
    }
    await pooled(changes, concurrency, check, signal)
    return changes.filter((change) => wrong.has(change))
  }

  /**
   * Each is a press or a choice that nobody repeats: lost on the way, a mute would stay off. What only acts, such as a
   * tap, is never sent twice.
   */
  #assure(written: readonly Written[]): void {
    const lasting = written.filter(({ binding: { key, descriptor } }) => descriptor.snapshot || isSolo(key))
    if (lasting.length > 0) void this.verifyWrites(lasting.map(({ binding, value }) => ({ key: binding.key, value })))
  }

  /** One message each, so that a bad value costs nothing but itself. */
  #resend(changes: readonly ParamChange[]): void {
    const { known, followUps } = this.#deps
    const messages: Queued[] = []
    const sent: ParamKey[] = []
    for (const { key, value } of changes) {
      const binding = known.params.getByKey(key)
      if (!binding || binding.descriptor.readOnly) continue
      known.queued(key, value)
      messages.push(alone({ binding, value }))
      sent.push(key)
    }
    this.#enqueue(messages)
    followUps.written(sent)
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

  /** What somebody sets by hand stays so: an older value must not leave after it. */
  #withdraw(touched: readonly Written[]): void {
    if (this.#queue.length === 0) return
    const keys = new Set(touched.map(({ binding }) => binding.key))
    const queue = this.#queue.flatMap((queued) => {
      const left = queued.values.filter(({ binding }) => !keys.has(binding.key))
      return left.length === queued.values.length ? queued : this.#pack(left)
    })
    this.#queue.splice(0, Number.POSITIVE_INFINITY, ...queue)
  }

  /** Paced, so that a recall of hundreds of datagrams does not overrun the console. */
  #sendBurst(): void {
    const { known, transport, bulkBurst, bulkIntervalMs } = this.#deps
    this.#burstTimer = undefined
    for (const { message, values } of this.#queue.splice(0, bulkBurst)) {
      const sentAt = performance.now()
      if (message.address === '/') {
        this.#forgetUnanswered(sentAt)
        this.#unanswered.push({ packed: values, sentAt })
      }
      for (const { binding } of values) known.left(binding.key, sentAt)
      transport.send(message)
    }
    if (this.#queue.length > 0) this.#burstTimer = setTimeout(() => this.#sendBurst(), bulkIntervalMs)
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

const isPatch = ({ key }: ParamChange): boolean => isPatchPath(splitParamKey(key).path)
const isSolo = (key: ParamKey): boolean => splitParamKey(key).path === P.solo
const isModel = ({ key }: ParamChange): boolean => isModelPath(splitParamKey(key).path)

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

const isNumeric = (value: ParamValue): boolean =>
  (typeof value !== 'string' || value.trim() !== '') && Number.isFinite(Number(value))

/** The console keeps times and frequencies on a logarithmic grid, everything else on a finer one. */
function writtenValueMatches({ unit, range }: ParamDescriptor, written: ParamValue, held: ParamValue): boolean {
  if (typeof written === 'number' && typeof held === 'number') {
    const isLogarithmic = unit === 'ms' || unit === 'Hz' || range?.scale === 'log'
    return Math.abs(written - held) <= Math.max(0.05, Math.abs(written) * (isLogarithmic ? 0.03 : 0.005))
  }
  if (typeof written === 'boolean' || typeof held === 'boolean') return isSet(written) === isSet(held)
  return written === held
}

/** Which kinds of parameters are concerned, for the log: "ch/send.bus.N.level" 40 times. */
function describeKeys(keys: readonly ParamKey[]): { byKind: Record<string, number>; sample: ParamKey[] } {
  const counts = new Map<string, number>()
  for (const key of keys) {
    const { entity, path } = splitParamKey(key)
    const owner = entity.startsWith('in.') ? 'in' : entity.replace(/\.\d+$/, '')
    const kind = `${owner}/${path.replace(/\d+/g, 'N')}`
    counts.set(kind, (counts.get(kind) ?? 0) + 1)
  }
  const mostFrequent = [...counts].sort(([, a], [, b]) => b - a).slice(0, 15)
  return { byKind: Object.fromEntries(mostFrequent), sample: keys.slice(0, 20) }
}
