import { type EntityId, ioId, type StripId, stripDefaultLabel } from '../../../../shared/domain/entities'
import {
  isOn,
  P,
  type ParamChange,
  type ParamKey,
  paramKey,
  sendPath,
  splitParamKey,
} from '../../../../shared/domain/params'
import { sameValue } from '../../../../shared/utils/sameValue'
import { isLoadedSince, loadsUntilNow } from '../../components/scenes/heldScene'
import { consoleService } from '../../services/consoleService'
import { notify } from '../../services/notices'
import { useConsoleStore } from '../../state/consoleStore'
import { useSessionStore } from '../../state/sessionStore'
import { carrierOscillator } from '../../utils/carriers'
import {
  carrierChanges,
  carrierState,
  entries,
  isOnlyStopped,
  keepsSends,
  restoredCarrier,
  savedOrCloser,
  savedOrNewer,
  stopped,
} from './carrier'
import { hasLeft, isDeskRead, isTakenOver, playsOscillator } from './liveRuns'
import { type OscDestination, type OscillatorRun, type OutputRun, record, useOscillatorStore } from './oscillatorStore'

/**
 * The console can't send an oscillator to a mix. A spare channel carries it there: its alternative source is the
 * oscillator, and everything that this changes on it is put back in the end. All answer once the console has taken it.
 */
export const oscillatorService = {
  /** Starts a run, or changes the one that is on. Every other of `all` is switched off. */
  send: (
    carrier: StripId,
    osc: number,
    destinations: readonly OscDestination[],
    all: readonly OscDestination[],
  ): Promise<boolean> => inTurn(() => starting(() => send(carrier, osc, destinations, all))),

  /** Takes the oscillator off these mixes at once; the carrier stays on it. */
  async removeDestinations(carrier: StripId, destinations: readonly OscDestination[]): Promise<boolean> {
    if (destinations.length === 0) return true
    const { run } = useOscillatorStore.getState()
    if (run?.carrier === carrier) {
      void record({ run: { ...run, destinations: run.destinations.filter((each) => !destinations.includes(each)) } })
    }
    return consoleService.setMany(
      known(destinations.map((each) => ({ key: paramKey(carrier, sendPath(each, 'on')), value: false }))),
    )
  },

  /** Puts the carrier back. One that somebody else put on an oscillator can only be muted and taken off it. */
  stop: (liveCarrier?: StripId): Promise<boolean> => inTurn(() => stop(liveCarrier)),

  /** For a run that was ended elsewhere. */
  endLeft: (): Promise<void> => inTurn(endLeft),

  /** Points outputs straight at an oscillator. Those that are no longer among them get their own feed back. */
  sendToOutputs: (osc: number, outputs: readonly EntityId[]): Promise<boolean> =>
    inTurn(() => starting(() => sendToOutputs(osc, outputs))),

  stopOutputs: (): Promise<boolean> =>
    inTurn(async () => {
      const { outputRun } = useOscillatorStore.getState()
      return !outputRun || putBack('outputRun', [stillPlaying(entries(outputRun.saved))])
    }),
}

async function send(
  carrier: StripId,
  osc: number,
  destinations: readonly OscDestination[],
  all: readonly OscDestination[],
): Promise<boolean> {
  const before = useOscillatorStore.getState().run
  if (before && before.carrier !== carrier && !(await stop())) return false
  const run = useOscillatorStore.getState().run
  if (run && run.carrier !== carrier) return false // another desk came meanwhile

  const wanted = { carrier, osc, destinations: [...destinations] }
  const [prepared, opened] = carrierChanges(wanted, all).map(known) as [ParamChange[], ParamChange[]]
  if (!mayWrite([...prepared, ...opened])) {
    notify('error', 'Your permissions do not cover every setting the oscillator needs on this channel')
    return false
  }
  const { saved, loads } =
    run && !hasLeft('run')
      ? { saved: savedOrCloser(run), loads: run.loads }
      : { saved: carrierState(carrier, all), loads: loadsUntilNow() }
  // Recorded first: a window that closes in the middle of it must still be able to put the carrier back.
  const started = { ...wanted, saved, loads, isTakenOver: isTakenOver(carrier) }
  await record({ run: started })
  if (useOscillatorStore.getState().run !== started) return false // another desk came meanwhile
  const playing = carrierOscillator(useConsoleStore.getState().values, carrier)
  const missing = await missingOf(prepared)
  if (missing.length > 0 && playing !== undefined) {
    notify('error', `The update of OSC ${playing} has failed: the console has not confirmed it.`)
    // Otherwise the mixes that were to be added would pass for closed by hand, and a Stop not give them back.
    if (run && useOscillatorStore.getState().run === started) await record({ run })
    return false
  }
  if (missing.length > 0) {
    if (missing.length < prepared.length)
      await consoleService.setMany(known(restoredCarrier({ carrier, saved }).slice(1).flat()))
    notify('error', `OSC ${osc} is not on: the console has not taken it.`)
    return false
  }
  if ((await missingOf(opened)).length === 0) return true
  notify('error', `The console has not taken everything for OSC ${osc}. Send it again, or press Stop.`)
  return false
}

async function stop(liveCarrier?: StripId): Promise<boolean> {
  const { run } = useOscillatorStore.getState()
  const { values } = useConsoleStore.getState()
  const carrier = run?.carrier ?? liveCarrier
  const heard = carrier && carrierOscillator(values, carrier)
  if (heard && !mayWrite([{ key: paramKey(carrier, P.mute), value: true }])) return muteOscillator(heard, carrier)
  if (run && !hasLeft('run')) return hasNewScene(run) ? endMuted(run) : end(run)
  if (run) void record({ run: undefined })
  const isHeard = liveCarrier && carrierOscillator(values, liveCarrier) !== undefined
  if (!isHeard) return true
  // Its own input would burst into the mixes that had the tone.
  const [mute, ...source] = entries(stopped(liveCarrier)) as [ParamChange, ...ParamChange[]]
  if (mayWrite([mute]) && !(await isTaken(known([mute])))) return false
  return isTaken(source)
}

async function end(run: OscillatorRun): Promise<boolean> {
  const { carrier } = run
  const saved = savedOrCloser(run)
  const closer = entries(saved).filter(({ key, value }) => !sameValue(run.saved[key], value))
  const isBack = await putBack('run', restoredCarrier({ carrier, saved }))
  if (isBack && run.isTakenOver) {
    notify('warning', `${stripDefaultLabel(carrier)} stays muted: it had a tone from elsewhere before.`)
  } else if (isBack && closer.length > 0) {
    const how = closer.some(({ key }) => key === paramKey(carrier, P.mute)) ? 'muted' : 'turned down'
    notify('warning', `${stripDefaultLabel(carrier)} stays ${how}: it was ${how} while it had the tone.`)
  }
  return isBack
}

/** A cue that has closed the carrier since, or set another level, would be undone for all to hear. */
async function endMuted(run: OscillatorRun): Promise<boolean> {
  const { carrier } = run
  const saved = { ...savedOrNewer(run), [paramKey(carrier, P.mute)]: true }
  const isBack = await putBack('run', restoredCarrier({ carrier, saved }))
  if (isBack) notify('warning', `${stripDefaultLabel(carrier)} stays muted: a scene was loaded while it had the tone.`)
  return isBack
}

/**
 * Whoever stops a tone on another device can't know how its carrier was: it would stay open to the mixes that had the
 * tone, and closed to the hall. All but the mute comes back, unless a scene or a hand has set the channel since.
 */
async function endLeft(): Promise<void> {
  const { run } = useOscillatorStore.getState()
  if (!run || !hasLeft('run')) return // it has been sent again
  const mute = paramKey(run.carrier, P.mute)
  const saved = hasNewScene(run) ? savedOrNewer(run) : run.saved
  const own = known(entries(saved).filter(({ key }) => key !== mute))
  const isDue = isOnlyStopped(run)
  // A borrowed phone may be its musician's again, for songs to come, and nothing else knows how the carrier was.
  if (isDue && !mayWrite(own)) return
  void record({ run: undefined })
  const carrier = stripDefaultLabel(run.carrier)
  if (!isDue) {
    // A scene that brings the music's source, but no sends, would leave it in a singer's wedge instead of the PA.
    if (!hasNewScene(run) && keepsSends(run))
      notify('warning', `${carrier} still has the oscillator's settings: look at its sends.`)
    return
  }
  if ((await missingOf(own)).length > 0)
    notify('warning', `${carrier} still has the oscillator's settings: look at its sends before you unmute it.`)
  else if (!isOn(run.saved[mute])) notify('warning', `${carrier} stays muted: its tone was stopped elsewhere.`)
}

/** Whoever takes over the desk may lack the right to the carrier, and the hall must not go on hearing the tone. */
async function muteOscillator(osc: number, carrier: StripId): Promise<boolean> {
  if (!(await isTaken([{ key: paramKey(ioId('in', 'OSC', osc), P.mute), value: true }]))) return false
  notify('warning', `OSC ${osc} is muted, but still on ${stripDefaultLabel(carrier)}, which you may not change.`)
  return false
}

async function sendToOutputs(osc: number, outputs: readonly EntityId[]): Promise<boolean> {
  const { values } = useConsoleStore.getState()
  // An output that plays something else by now has a newer feed of its own.
  const saved = Object.fromEntries(
    stillPlaying(entries(useOscillatorStore.getState().outputRun?.saved ?? {})).map(({ key, value }) => [key, value]),
  )
  for (const key of outputs.flatMap(outputKeys)) {
    const value = values[key]
    if (!(key in saved) && value !== undefined) saved[key] = value
  }
  const isChosen = ({ key }: ParamChange) => outputs.includes(splitParamKey(key).entity)
  const dropped = entries(saved).filter((feed) => !isChosen(feed))
  const changes = known([...outputs.flatMap((output) => outputChanges(output, osc)), ...dropped])
  if (!mayWrite(changes)) {
    notify('error', 'Your permissions do not cover patching outputs')
    return false
  }
  // Until it is written, the feeds of the dropped ones are known nowhere else.
  const run: OutputRun = { osc, outputs: [...outputs], saved }
  await record({ outputRun: run })
  if (useOscillatorStore.getState().outputRun !== run) return false // another desk came meanwhile
  if (!(await isTaken(changes))) return false
  if (useOscillatorStore.getState().outputRun !== run) return true
  const kept = Object.fromEntries(
    entries(saved)
      .filter(isChosen)
      .map(({ key, value }) => [key, value]),
  )
  void record({ outputRun: outputs.length > 0 ? { ...run, saved: kept } : undefined })
  return true
}

/** What was saved is forgotten only when all of it is back on the console. Each step waits for the one before. */
async function putBack(kind: 'run' | 'outputRun', steps: readonly ParamChange[][]): Promise<boolean> {
  const run = useOscillatorStore.getState()[kind]
  // What a console that has been read in full doesn't have can't be put back either: its software has changed.
  if (!isDeskRead() && known(steps.flat()).length < steps.flat().length) {
    notify('warning', 'The console has not been read yet; try again in a few seconds.')
    return false
  }
  for (const step of steps) if (!(await isTaken(known(step)))) return false
  if (useOscillatorStore.getState()[kind] === run) void record({ [kind]: undefined })
  return true
}

async function isTaken(changes: readonly ParamChange[]): Promise<boolean> {
  const isDone = (await missingOf(changes)).length === 0
  if (!isDone) notify('error', 'The console has not taken it: try again.')
  return isDone
}

const missingOf = async (changes: readonly ParamChange[]): Promise<ParamKey[]> =>
  changes.length === 0 ? [] : (await consoleService.setConfirmed(changes)).missing

/** A Stop that overtakes a start would leave the carrier open. */
let lastTurn: Promise<unknown> = Promise.resolve()
function inTurn<T>(work: () => Promise<T>): Promise<T> {
  const turn = lastTurn.then(work, work)
  lastTurn = turn
  return turn
}

async function starting(work: () => Promise<boolean>): Promise<boolean> {
  useOscillatorStore.setState({ isStarting: true })
  return work().finally(() => useOscillatorStore.setState({ isStarting: false }))
}

const stillPlaying = (feeds: readonly ParamChange[]): ParamChange[] => {
  const { values } = useConsoleStore.getState()
  return feeds.filter(({ key }) => playsOscillator(values, splitParamKey(key).entity))
}

const outputKeys = (output: EntityId): ParamKey[] => [
  paramKey(output, P.outputSourceGroup),
  paramKey(output, P.outputSourceIndex),
]

const outputChanges = (output: EntityId, osc: number): ParamChange[] => [
  { key: paramKey(output, P.outputSourceGroup), value: 'OSC' },
  { key: paramKey(output, P.outputSourceIndex), value: osc },
]

/** The console skips what it doesn't have, and still answers that all went well. */
const known = (changes: readonly ParamChange[]): ParamChange[] => {
  const { descriptors } = useConsoleStore.getState()
  return changes.filter(({ key }) => key in descriptors)
}

const mayWrite = (changes: readonly ParamChange[]): boolean => {
  const { canWrite } = useSessionStore.getState()
  return changes.every(({ key }) => canWrite(key))
}

const hasNewScene = ({ loads }: OscillatorRun): boolean => loads !== undefined && isLoadedSince(loads)
