import { setTimeout as sleep } from 'node:timers/promises'
import {
  isModelPath,
  isPatchPath,
  type ParamChange,
  type ParamKey,
  type ParamValue,
  splitParamKey,
} from '../../../shared/domain/params'
import { isLouder } from '../../../shared/domain/rise'
import type { CategoryLogger } from '../../logging/Logger'
import type { VerifyOptions } from '../consoleDriver'
import type { KnownConsole } from './KnownConsole'
import { pooled } from './pooled'
import { PATIENT_TRIES, type WingRequests } from './requests'
import { decodeWingValue, writtenValueMatches } from './valueCodec'
import type { WingBinding } from './WingBinding'

const SETTLE_MS = 100

export interface VerificationDeps {
  known: KnownConsole
  requests: WingRequests
  writer: {
    /** Done when everything queued has left. */
    drained(): Promise<void>
    resend(changes: readonly ParamChange[]): void
    /** Whether the console says that it has got it. */
    deliver(change: ParamChange, isWanted: () => boolean): Promise<boolean>
  }
  /** The console has heard of a change too late, and stays where it is. */
  onOverruled: (change: ParamChange) => void
  /** Yields whether the console answers. By then a scene has been told that it has loaded while it was away. */
  catchUp: () => Promise<boolean>
  log: CategoryLogger
  concurrency: number
}

/** Yields the keys that the console did not take. What somebody changes meanwhile is left alone. */
export async function verifyWrites(
  changes: readonly ParamChange[],
  deps: VerificationDeps,
  {
    rounds = 2,
    signal,
    since = performance.now(),
    rewriteAfterMs,
    rewrite = [],
    strict = false,
    mayRefuse,
    meantAt,
  }: VerifyOptions = {},
): Promise<ParamKey[]> {
  const { known, requests, writer, log } = deps
  // Who chooses a group and then a number presses twice, and means both.
  const isOurs = ({ key }: ParamChange) =>
    !known.touchedSince(key, since) && (meantAt !== undefined || !known.handledSince(key, since))
  const preamps = new Map<ParamKey, WingBinding>()
  for (const { key } of changes) {
    const binding = known.params.getByKey(key)
    if (binding?.dynamic === 'preamp') preamps.set(key, binding)
  }
  // Patched elsewhere meanwhile, another input would get the phantom power.
  const isInPlace = ({ key }: ParamChange) => {
    const preamp = preamps.get(key)
    return !preamp || known.params.getByKey(key)?.address === preamp.address
  }
  const resend = (wrong: readonly ParamChange[]) => {
    const patch: ParamChange[] = []
    const others: ParamChange[] = []
    for (const change of wrong) {
      const { path } = splitParamKey(change.key)
      if (isPatchPath(path)) patch.push(change)
      // Setting a model again can make the console rebuild it and lose the parameters that were right. One that a hand has
      // chosen comes alone.
      else if (meantAt !== undefined || !isModelPath(path)) others.push(change)
    }
    // First, since it brings the strips' preamps back to their inputs.
    writer.resend(patch)
    writer.resend(others.filter(isInPlace))
  }
  const isTooLate = ({ key, value, held }: Differing) => {
    const binding = known.params.getByKey(key)
    if (meantAt === undefined || !requests.wasSilentSince(meantAt) || !binding || held === undefined) return false
    return isLouder(binding.descriptor, value, held)
  }
  /** Sends each until the console says that it has got it. Yields what it still holds otherwise, but for its own choices. */
  const deliver = async (wrong: readonly ParamChange[], isOwnChoice: (key: ParamKey) => boolean) => {
    const received = new Set<ParamKey>()
    for (const change of wrong) {
      const { key } = change
      if (!isOwnChoice(key) && isModelPath(splitParamKey(key).path)) continue
      if (await writer.deliver(change, () => !isOver() && isOurs(change) && isInPlace(change))) received.add(key)
    }
    await rest(SETTLE_MS)
    const kept = await readBack(wrong, deps, new Set(), signal)
    return kept.filter((change) => isOurs(change) && !(received.has(change.key) && isOwnChoice(change.key)))
  }
  const isOver = () => signal?.aborted || requests.closed
  // Whoever ends the check also ends its waits: the next recall stands in line behind it.
  const rest = (ms: number) => sleep(ms, undefined, signal ? { signal } : {}).catch(() => {})

  if (rewriteAfterMs !== undefined && rewrite.length > 0) {
    await writer.drained()
    await rest(rewriteAfterMs)
    const isThere = await deps.catchUp()
    if (isOver()) return []
    const keys = new Set(isThere ? rewrite : [])
    // Who has muted a microphone since the console confirmed it open may not have been heard of: it would open again.
    const isDue = (change: ParamChange) => keys.has(change.key) && isOurs(change) && !known.hasConfirmed(change)
    resend(changes.filter(isDue))
  }

  const unanswered = new Set<ParamKey>()
  let doubtful = changes
  for (let round = 0; ; round++) {
    await writer.drained()
    await rest(SETTLE_MS)
    if (isOver()) return []
    const wrong = await readBack(doubtful, deps, unanswered, signal)
    if (isOver()) return []
    // A preamp may have gone with its input; anything else has lost its answers, and is asked for again.
    const unheard = doubtful.filter(({ key }) => unanswered.has(key) && !preamps.has(key))
    // A pull that went on has set another value since, and that one may have arrived.
    const given = wrong.filter((change) => isOurs(change) && isTooLate(change))
    const late = given.map(({ key }) => key)
    if (late.length > 0)
      log.warn('User change given up: the console would get louder too late', { keys: late.slice(0, 20) })
    for (const { key, held } of given) if (held !== undefined) deps.onOverruled({ key, value: held })
    // The answer may have been on its way for too long to be shown.
    void requests.refresh(known.params.addressesOf(late))
    doubtful = wrong.filter((change) => isOurs(change) && !late.includes(change.key))
    if (doubtful.length + unheard.length === 0 || round >= rounds) break
    if (signal) await deps.catchUp()
    if (isOver()) return []
    // Asking takes a second on a bad network: by now somebody may have set one of them anew.
    doubtful = doubtful.filter(isOurs)
    const keys = doubtful.map(({ key }) => key)
    if (keys.length > 0)
      log.info('Re-sending values the console did not take', {
        count: keys.length,
        round: round + 1,
        byKind: countKinds(keys),
        sample: keys.slice(0, 20),
      })
    resend(doubtful)
    doubtful = [...doubtful, ...unheard]
  }

  if (mayRefuse && doubtful.length > 0) doubtful = await deliver(doubtful, mayRefuse)
  if (isOver()) return []

  const missed = doubtful.map(({ key }) => key)
  if (unanswered.size > 0) {
    log.info('Console did not answer for some written values (not checked)', {
      count: unanswered.size,
      sample: [...unanswered].slice(0, 10),
    })
  }
  if (missed.length > 0) {
    log.warn('Console did not take some written values', { count: missed.length, sample: missed.slice(0, 10) })
  }
  return strict ? [...missed, ...unanswered] : missed
}

interface Differing extends ParamChange {
  held: ParamValue | undefined
}

/** Yields the changes that the console holds otherwise, and notes the keys for which it doesn't answer. */
async function readBack(
  changes: readonly ParamChange[],
  { known, requests, concurrency }: VerificationDeps,
  unanswered: Set<ParamKey>,
  signal: AbortSignal | undefined,
): Promise<Differing[]> {
  const wrong = new Map<ParamChange, Differing>()
  const check = async (change: ParamChange) => {
    const binding = known.params.getByKey(change.key)
    if (!binding || binding.descriptor.readOnly) return
    const reply = await requests.ask(binding.address, PATIENT_TRIES)
    if (!reply) {
      unanswered.add(change.key)
      return
    }
    unanswered.delete(change.key)
    const held = decodeWingValue(binding, reply.args)
    if (held === undefined || !writtenValueMatches(binding.descriptor, change.value, held))
      wrong.set(change, { ...change, held })
  }
  await pooled(changes, concurrency, check, signal)
  return changes.flatMap((change) => wrong.get(change) ?? [])
}

/** Which kinds of parameters are concerned, for the log: "ch/send.bus.N.level" 40 times. */
function countKinds(keys: readonly ParamKey[]): Record<string, number> {
  const counts = new Map<string, number>()
  for (const key of keys) {
    const { entity, path } = splitParamKey(key)
    const owner = entity.startsWith('in.') ? 'in' : entity.replace(/\.\d+$/, '')
    const kind = `${owner}/${path.replace(/\d+/g, 'N')}`
    counts.set(kind, (counts.get(kind) ?? 0) + 1)
  }
  const mostFrequent = [...counts].sort(([, a], [, b]) => b - a).slice(0, 15)
  return Object.fromEntries(mostFrequent)
}
