import { deskReading } from '../../../../shared/domain/connection'
import type { EntityId, StripId } from '../../../../shared/domain/entities'
import {
  isOn,
  P,
  type ParamChange,
  type ParamKey,
  type ParamPath,
  type ParamValue,
  type ParamValues,
  paramKey,
  sendPath,
  splitParamKey,
} from '../../../../shared/domain/params'
import { consoleService } from '../../services/consoleService'
import { notify } from '../../services/notices'
import { useConnectionStore } from '../../state/connectionStore'
import { useConsoleStore } from '../../state/consoleStore'
import { useSessionStore } from '../../state/sessionStore'
import { type OscDestination, type OscillatorRun, type OutputRun, record, useOscillatorStore } from './oscillatorStore'

const PROCESSING_SWITCHES = [P.lowCutOn, P.highCutOn, P.gateOn, P.eqOn, P.dynOn, P.preInsertOn, P.postInsertOn] as const

const SOURCE_PATHS = [P.inputAltSourceGroup, P.inputAltSourceIndex, P.inputAltSourceOn] as const

/** The oscillator that a strip hears right now. */
export function carrierOscillator(values: Readonly<ParamValues>, carrier: StripId): number | undefined {
  const [group, index, on] = SOURCE_PATHS.map((path) => values[paramKey(carrier, path)])
  if (!isOn(on) || group !== 'OSC') return undefined
  return typeof index === 'number' && index >= 1 ? index : 1
}

/**
 * The console can't send an oscillator to a mix. A spare channel carries it there: its alternative source is the
 * oscillator, and everything that this changes on it is put back in the end. Each operation is one write.
 */
export const oscillatorService = {
  /** Starts a run, or changes the one that is on. Every other of `all` is switched off. */
  async send(
    carrier: StripId,
    osc: number,
    destinations: readonly OscDestination[],
    all: readonly OscDestination[],
  ): Promise<boolean> {
    const before = useOscillatorStore.getState().run
    if (before && before.carrier !== carrier && !(await oscillatorService.stop())) return false
    const run = useOscillatorStore.getState().run
    if (run && run.carrier !== carrier) return false // another desk came meanwhile

    const changes = known(carrierChanges(carrier, osc, destinations, all))
    if (!mayWrite(changes)) {
      notify('error', 'Your permissions do not cover every setting the oscillator needs on this channel')
      return false
    }
    record({ run: { carrier, osc, destinations: [...destinations], saved: run?.saved ?? carrierState(carrier, all) } })
    return consoleService.setMany(changes)
  },

  /** Takes the oscillator off these mixes at once; the carrier stays on it. */
  async removeDestinations(carrier: StripId, destinations: readonly OscDestination[]): Promise<boolean> {
    if (destinations.length === 0) return true
    const { run } = useOscillatorStore.getState()
    if (run?.carrier === carrier) {
      record({ run: { ...run, destinations: run.destinations.filter((each) => !destinations.includes(each)) } })
    }
    return consoleService.setMany(
      known(destinations.map((each) => ({ key: paramKey(carrier, sendPath(each, 'on')), value: false }))),
    )
  },

  /** Puts the carrier back. One that somebody else put on an oscillator can only be switched off it. */
  async stop(liveCarrier?: StripId): Promise<boolean> {
    const { run } = useOscillatorStore.getState()
    if (run) return putBack('run', restoredCarrier(run))
    return !liveCarrier || consoleService.set(paramKey(liveCarrier, P.inputAltSourceOn), false)
  },

  /** Points outputs straight at an oscillator. Those that are no longer among them get their own feed back. */
  async sendToOutputs(osc: number, outputs: readonly EntityId[]): Promise<boolean> {
    const { values } = useConsoleStore.getState()
    const saved = { ...useOscillatorStore.getState().outputRun?.saved }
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
    record({ outputRun: run })
    if (changes.length > 0 && !(await consoleService.setMany(changes))) return false
    if (useOscillatorStore.getState().outputRun !== run) return true
    const kept = Object.fromEntries(
      entries(saved)
        .filter(isChosen)
        .map(({ key, value }) => [key, value]),
    )
    record({ outputRun: outputs.length > 0 ? { ...run, saved: kept } : undefined })
    return true
  },

  async stopOutputs(): Promise<boolean> {
    const { outputRun } = useOscillatorStore.getState()
    return !outputRun || putBack('outputRun', entries(outputRun.saved))
  },
}

/** What was saved is forgotten only when all of it is back on the console. */
async function putBack(kind: 'run' | 'outputRun', changes: readonly ParamChange[]): Promise<boolean> {
  const run = useOscillatorStore.getState()[kind]
  const there = known(changes)
  // What a console that has been read in full doesn't have can't be put back either: its software has changed.
  if (there.length < changes.length && deskReading(useConnectionStore.getState().connection) !== 'complete') {
    notify('warning', 'The console has not been read yet; try again in a few seconds.')
    return false
  }
  if (there.length > 0 && !((await consoleService.setMany(there)) && mayWrite(there))) return false
  if (useOscillatorStore.getState()[kind] !== run) return true
  record({ [kind]: undefined })
  recoverWithLink(() => {
    if (!useOscillatorStore.getState()[kind]) record({ [kind]: run })
  })
  return true
}

/** Longer than a dead link goes unnoticed. */
const LINK_DOUBT_MS = 5000

/** The console confirms no write. When the link turns out to be dead just after one, that one has not arrived. */
function recoverWithLink(recover: () => void): void {
  const forget = useConnectionStore.subscribe(({ connection }) => {
    if (connection.status === 'connected') return
    end()
    if (connection.status === 'reconnecting') recover()
  })
  const timer = setTimeout(forget, LINK_DOUBT_MS)
  const end = () => {
    clearTimeout(timer)
    forget()
  }
}

/** What is not to hear the oscillator is off before it comes, and the carrier opens last: nothing bursts into the PA. */
function carrierChanges(
  carrier: StripId,
  osc: number,
  destinations: readonly OscDestination[],
  all: readonly OscDestination[],
): ParamChange[] {
  const set = (path: ParamPath, value: ParamValue) => ({ key: paramKey(carrier, path), value })
  return [
    ...all.filter((each) => !destinations.includes(each)).map((each) => set(sendPath(each, 'on'), false)),
    set(P.inputAltSourceGroup, 'OSC'),
    set(P.inputAltSourceIndex, osc),
    set(P.inputAltSourceOn, true),
    ...PROCESSING_SWITCHES.map((path) => set(path, false)),
    set(P.pan, 0),
    ...destinations.flatMap((each) => [set(sendPath(each, 'level'), 0), set(sendPath(each, 'on'), true)]),
    set(P.fader, 0),
    set(P.mute, false),
  ]
}

/** Everything that a run may change. */
function carrierState(carrier: StripId, all: readonly OscDestination[]): ParamValues {
  const { values, descriptors } = useConsoleStore.getState()
  const saved: ParamValues = {}
  for (const path of [
    ...SOURCE_PATHS,
    P.fader,
    P.mute,
    P.pan,
    ...PROCESSING_SWITCHES,
    ...all.flatMap((each) => [sendPath(each, 'on'), sendPath(each, 'level')]),
  ]) {
    const key = paramKey(carrier, path)
    const value = values[key]
    if (key in descriptors && value !== undefined) saved[key] = value
  }
  // It plays an oscillator already, so its own source is unknown: putting that state back would leave the tone on.
  if (carrierOscillator(values, carrier)) saved[paramKey(carrier, P.inputAltSourceOn)] = false
  return saved
}

/** First off the oscillator, then the rest. */
function restoredCarrier({ carrier, saved }: OscillatorRun): ParamChange[] {
  const [group, index, on] = SOURCE_PATHS.map((path) => paramKey(carrier, path)) as [ParamKey, ParamKey, ParamKey]
  const own = (key: ParamKey) => entries(saved).filter((each) => each.key === key)
  const rest = entries(saved).filter(({ key }) => key !== group && key !== index && key !== on)
  const source = [...own(group), ...own(index)]
  return isOn(saved[on])
    ? [...source, { key: on, value: true }, ...rest]
    : [{ key: on, value: false }, ...source, ...rest]
}

const outputKeys = (output: EntityId): ParamKey[] => [
  paramKey(output, P.outputSourceGroup),
  paramKey(output, P.outputSourceIndex),
]

const outputChanges = (output: EntityId, osc: number): ParamChange[] => [
  { key: paramKey(output, P.outputSourceGroup), value: 'OSC' },
  { key: paramKey(output, P.outputSourceIndex), value: osc },
]

const entries = (saved: ParamValues): ParamChange[] =>
  Object.entries(saved).map(([key, value]) => ({ key: key as ParamKey, value }))

/** The console skips what it doesn't have, and still answers that all went well. */
const known = (changes: readonly ParamChange[]): ParamChange[] => {
  const { descriptors } = useConsoleStore.getState()
  return changes.filter(({ key }) => key in descriptors)
}

const mayWrite = (changes: readonly ParamChange[]): boolean => {
  const { canWrite } = useSessionStore.getState()
  return changes.every(({ key }) => canWrite(key))
}
