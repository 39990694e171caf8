import { isFaderOrMute, type ParamChange, type ParamKey, type ParamValue } from '../../../shared/domain/params'
import { isSwitched } from '../../../shared/domain/switches'
import type { ConsoleSnapshot } from '../../../shared/ipc/records'
import { sameValue } from '../../../shared/utils/sameValue'
import { pressedMsAgo } from '../utils/presses'
import { getParam, useConsoleStore } from './consoleStore'
import { noteSaidMeanwhile } from './unansweredWrites'
import { withChanges } from './withChanges'

/** The least time between two hand-overs to the store. */
const APPLY_MS = 33
/** Longer than any write takes to come back. */
const OWN_WRITE_WINS_MS = 300

/** Reported, and on its way into the store. */
let waiting = new Map<ParamKey, ParamValue>()
let handOver: ReturnType<typeof setTimeout> | undefined
let lastHandOver = Number.NEGATIVE_INFINITY

const writtenAt = new Map<ParamKey, number>()
const writtenLast = new Map<ParamKey, ParamValue>()
/** Where this window's own hand has moved a key, until it pauses. */
const movedTo = new Map<ParamKey, Set<ParamValue>>()
const keptBack = new Map<ParamKey, ParamValue>()
/** What was last said of each key that a hand has moved. Nobody answers to a movement. */
const saidOfMoved = new Map<ParamKey, ParamValue>()
/** Faders and mutes alone: nobody hears at once what else a scene has lost. */
const setByScene = new Map<ParamKey, ParamValue>()
/** When somebody else switched it last. */
const switchedAt = new Map<ParamKey, number>()
let release: ReturnType<typeof setTimeout> | undefined

/**
 * What the computer reports of the console, on its way into the window's store.
 *
 * One moving fader brings 80 messages a second and each hand-over copies the whole value map, so changes go in
 * together, latest value first: at once after a quiet spell, then every 33 ms.
 *
 * Every window hears every change, its own included, a little later. Taken in at once, these echoes would
 * pull a moving fader back to where it was and undo the last steps of a wheel. So for a moment after its
 * own write of a key this window keeps back what is said of that key, then takes in the newest of it.
 *
 * Where another hand pulls the same fader, its steps come in at once, so that this one goes on from them. Otherwise the
 * level would jump between the two hands for as long as both move.
 */
export const reportedChanges = {
  /** This window has just written these. */
  noteWrites(changes: readonly ParamChange[]): void {
    const now = performance.now()
    for (const { key, value } of changes) {
      writtenAt.set(key, now)
      writtenLast.set(key, value)
      movedTo.delete(key)
      setByScene.delete(key)
    }
  },

  /** A hand moves these keys. */
  noteMoves(changes: readonly ParamChange[]): void {
    const now = performance.now()
    for (const { key, value } of changes) {
      const said = getParam(key)
      if (said !== undefined && !saidOfMoved.has(key)) saidOfMoved.set(key, said)
      const places = (isHeld(key, now) && movedTo.get(key)) || new Set()
      movedTo.set(key, places.add(value))
      writtenAt.set(key, now)
      writtenLast.set(key, value)
      setByScene.delete(key)
    }
  },

  /** What the console holds in place of movements that it was never said to have taken. */
  lostMoves: (): ParamChange[] =>
    [...saidOfMoved].filter(([key, value]) => !sameValue(getParam(key), value)).map(([key, value]) => ({ key, value })),

  /** A scene sets these keys: where a hand has moved them to is no echo any more. */
  noteScene(changes: readonly ParamChange[]): void {
    for (const { key, value } of changes) {
      movedTo.get(key)?.clear()
      if (isFaderOrMute(key)) setByScene.set(key, value)
    }
  },

  /** What a scene has set it to last, whatever the console holds by now, unless this window has set it since. */
  meantByScene: (key: ParamKey): ParamValue | undefined => setByScene.get(key) ?? getParam(key),

  /** Since this window has set it last. */
  setMsAgo: (key: ParamKey): number => performance.now() - (writtenAt.get(key) ?? Number.NEGATIVE_INFINITY),

  /** What this window has set it to last, whoever has moved it since. */
  lastSetTo: (key: ParamKey): ParamValue | undefined => writtenLast.get(key),

  /** By somebody else. Whoever had his finger down by then means what was shown before, however late he lets go. */
  switchedMsAgo(key: ParamKey): number {
    const ago = performance.now() - (switchedAt.get(key) ?? Number.NEGATIVE_INFINITY)
    return ago < pressedMsAgo() ? 0 : ago
  },

  push(changes: readonly ParamChange[]): void {
    for (const { key, value } of changes) waiting.set(key, value)
    if (handOver !== undefined) return
    const wait = APPLY_MS - (performance.now() - lastHandOver)
    if (wait <= 0) reportedChanges.flush()
    else handOver = setTimeout(reportedChanges.flush, wait)
  },

  /** What waits goes in now. */
  flush(): void {
    clearTimeout(handOver)
    handOver = undefined
    if (waiting.size === 0) return
    const changes = [...waiting].map(([key, value]) => ({ key, value }))
    waiting = new Map()
    lastHandOver = performance.now()
    takeIn(changes)
  },

  /** The whole state, read anew. It says no more of a key just written than any other report does. */
  hydrate({ values, topology, fromCache }: ConsoleSnapshot): void {
    dropWaiting()
    keptBack.clear()
    noteSaidMeanwhile((key) => values[key])
    for (const [key, said] of saidOfMoved) saidOfMoved.set(key, values[key] ?? said)
    const now = performance.now()
    const { values: shown, hydrate } = useConsoleStore.getState()
    const own: ParamChange[] = []
    for (const key of writtenAt.keys()) {
      const reported = values[key]
      const value = shown[key]
      if (reported === undefined || value === undefined || !isHeld(key, now)) continue
      keptBack.set(key, reported)
      own.push({ key, value })
    }
    hydrate(withChanges(values, own), topology, fromCache)
    scheduleRelease(now)
  },

  /** Another console's state comes: nothing said or written before belongs to it. */
  forget(): void {
    dropWaiting()
    keptBack.clear()
    saidOfMoved.clear()
    writtenAt.clear()
    writtenLast.clear()
    movedTo.clear()
    setByScene.clear()
    switchedAt.clear()
    clearTimeout(release)
    release = undefined
  },
}

/** The next change shows at once. */
function dropWaiting(): void {
  clearTimeout(handOver)
  handOver = undefined
  waiting = new Map()
  lastHandOver = Number.NEGATIVE_INFINITY
}

function takeIn(changes: readonly ParamChange[]): void {
  noteSaidMeanwhile((key) => changes.find((change) => change.key === key)?.value)
  for (const { key, value } of changes) if (saidOfMoved.has(key)) saidOfMoved.set(key, value)
  const now = performance.now()
  const free = changes.filter(({ key, value }) => {
    // A late timer must not bring an older value back afterwards.
    keptBack.delete(key)
    if (!isHeld(key, now) || movedTo.get(key)?.has(value) === false) return true
    keptBack.set(key, value)
    return false
  })
  show(free, now)
  scheduleRelease(now)
}

function show(changes: readonly ParamChange[], now: number): void {
  const switched = changes.filter(({ key, value }) => isSwitched(getParam(key), value))
  for (const { key } of switched) switchedAt.set(key, now)
  useConsoleStore.getState().apply(changes)
  if (switched.length > 0) requestAnimationFrame(() => noteShown(switched, now))
}

/** A whole scene takes a busy computer long to draw, and until then the old one is pressed. */
function noteShown(switched: readonly ParamChange[], at: number): void {
  for (const { key } of switched) if (switchedAt.get(key) === at) switchedAt.set(key, performance.now())
}

function isHeld(key: ParamKey, now: number): boolean {
  const at = writtenAt.get(key)
  if (at === undefined) return false
  if (now - at < OWN_WRITE_WINS_MS) return true
  movedTo.delete(key)
  return false
}

function scheduleRelease(now: number): void {
  if (release !== undefined || keptBack.size === 0) return
  const next = Math.min(...[...keptBack.keys()].map((key) => (writtenAt.get(key) ?? now) + OWN_WRITE_WINS_MS))
  release = setTimeout(releaseDue, Math.max(0, next - now))
}

function releaseDue(): void {
  release = undefined
  const now = performance.now()
  const due = [...keptBack].filter(([key]) => !isHeld(key, now))
  for (const [key] of due) keptBack.delete(key)
  show(
    due.map(([key, value]) => ({ key, value })),
    now,
  )
  scheduleRelease(now)
}
