import { ALT_SWITCH } from '../../../../shared/domain/altSources'
import type { StripId } from '../../../../shared/domain/entities'
import {
  isLevelPath,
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
import { sameValue } from '../../../../shared/utils/sameValue'
import { useConsoleStore } from '../../state/consoleStore'
import { carrierOscillator } from '../../utils/carriers'
import type { OscDestination, OscillatorRun } from './oscillatorStore'

const PROCESSING_SWITCHES = [P.lowCutOn, P.highCutOn, P.gateOn, P.eqOn, P.dynOn, P.preInsertOn, P.postInsertOn] as const

/** Of the carrier's fader and its sends. */
const TONE_DB = 0
const TONE_PAN = 0

const SOURCE_PATHS = [P.inputAltSourceGroup, P.inputAltSourceIndex, P.inputAltSourceOn] as const

/**
 * Two steps, of which the second begins once the console has taken the first: nothing bursts into the PA, and the
 * carrier never opens with its own input on it.
 */
export function carrierChanges(
  { carrier, osc, destinations }: Omit<OscillatorRun, 'saved'>,
  all: readonly OscDestination[],
): [prepared: ParamChange[], opened: ParamChange[]] {
  const set = (path: ParamPath, value: ParamValue) => ({ key: paramKey(carrier, path), value })
  const isCarried = carrierOscillator(useConsoleStore.getState().values, carrier) !== undefined
  return [
    [
      ...(isCarried ? [] : [set(P.mute, true)]),
      ...all.filter((each) => !destinations.includes(each)).map((each) => set(sendPath(each, 'on'), false)),
      set(P.inputAltSourceGroup, 'OSC'),
      set(P.inputAltSourceIndex, osc),
      set(P.inputAltSourceOn, true),
    ],
    [
      ...PROCESSING_SWITCHES.map((path) => set(path, false)),
      set(P.pan, TONE_PAN),
      ...destinations.flatMap((each) => [set(sendPath(each, 'level'), TONE_DB), set(sendPath(each, 'on'), true)]),
      set(P.fader, TONE_DB),
      set(P.mute, false),
    ],
  ]
}

/** Everything that a run may change. */
export function carrierState(carrier: StripId, all: readonly OscDestination[]): ParamValues {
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
  // It plays an oscillator already, so its own state is unknown: put back as it is, it would leave the tone on, or its own
  // input open to the mixes that had the tone.
  if (carrierOscillator(values, carrier)) Object.assign(saved, stopped(carrier))
  return saved
}

/** What a Stop leaves behind where nobody knows how the carrier was. */
export const stopped = (carrier: StripId): ParamValues => ({
  [paramKey(carrier, P.mute)]: true,
  [paramKey(carrier, P.inputAltSourceOn)]: false,
  // With all channels on alt source its own switch is not enough: unmuted, it would have the tone again.
  ...(isOn(useConsoleStore.getState().values[ALT_SWITCH]) && { [paramKey(carrier, P.inputAltSourceGroup)]: 'OFF' }),
})

/**
 * Stopped like that, and nobody has set it anew since: it still has the run's switches. Its levels may have been moved,
 * being those of the tone.
 */
export function isOnlyStopped(run: OscillatorRun): boolean {
  const { carrier, saved } = run
  const { values } = useConsoleStore.getState()
  const isSentTo = (each: OscDestination) => isOn(values[paramKey(carrier, sendPath(each, 'on'))])
  const changes = carrierChanges({ ...run, destinations: run.destinations.filter(isSentTo) }, []).flat()
  const left: ParamValues = {
    ...Object.fromEntries(changes.map(({ key, value }) => [key, value])),
    ...stopped(carrier),
  }
  // All other sends are off.
  return entries(saved).every(
    ({ key }) => isLevelPath(splitParamKey(key).path) || sameValue(values[key], left[key] ?? false),
  )
}

/**
 * What was saved, but for what somebody has closed or turned down since, perhaps because of the tone: a Stop must not open
 * a microphone there.
 */
export function savedOrCloser({ carrier, destinations, saved }: OscillatorRun): ParamValues {
  const { values } = useConsoleStore.getState()
  const sent = destinations.map((each) => paramKey(carrier, sendPath(each, 'on')))
  const closer: ParamValues = {}
  for (const { key, value } of entries(saved)) {
    const { path } = splitParamKey(key)
    const now = values[key]
    if (path === P.mute && isOn(now)) closer[key] = true
    else if (sent.includes(key) && !isOn(now)) closer[key] = false
    else if (isLevelPath(path) && Number(now) < Math.min(TONE_DB, Number(value))) closer[key] = Number(now)
  }
  return { ...saved, ...closer }
}

/** Whether a mix still has the carrier, or lacks it, since the tone went there and not elsewhere. */
export function keepsSends({ carrier, destinations, saved }: OscillatorRun): boolean {
  const { values } = useConsoleStore.getState()
  const sent = new Set(destinations.map((each) => paramKey(carrier, sendPath(each, 'on'))))
  return entries(saved).some(({ key, value }) => {
    const isOnNow = isOn(values[key])
    return /\/send\..*\.on$/.test(key) && isOn(value) !== isOnNow && isOnNow === sent.has(key)
  })
}

/** What was saved, but for what a scene has set otherwise since: unmuted, it has to play as in that one. */
export function savedOrNewer({ carrier, destinations, saved }: OscillatorRun): ParamValues {
  const { values } = useConsoleStore.getState()
  const sent = new Set(destinations.map((each) => paramKey(carrier, sendPath(each, 'on'))))
  const isOfTone = ({ key }: ParamChange) => {
    const { path } = splitParamKey(key)
    if (isLevelPath(path)) return sameValue(values[key], TONE_DB)
    if (path === P.pan) return sameValue(values[key], TONE_PAN)
    const isSwitched = path.startsWith('send.') || PROCESSING_SWITCHES.some((each) => each === path)
    return !isSwitched || isOn(values[key]) === sent.has(key)
  }
  const newer = entries(saved).flatMap((each) => {
    const now = values[each.key]
    return now === undefined || isOfTone(each) ? [] : [[each.key, now]]
  })
  return { ...saved, ...Object.fromEntries(newer) }
}

/**
 * Three steps: muted, then all that the oscillator must not be heard through, then its own source. Until the last one it
 * is still known to carry the oscillator, so that a Stop that got stuck can be pressed again.
 */
export function restoredCarrier({
  carrier,
  saved,
}: Pick<OscillatorRun, 'carrier' | 'saved'>): [muted: ParamChange[], rest: ParamChange[], source: ParamChange[]] {
  const [group, index, on] = SOURCE_PATHS.map((path) => paramKey(carrier, path)) as [ParamKey, ParamKey, ParamKey]
  const mute = paramKey(carrier, P.mute)
  const own = (key: ParamKey) => entries(saved).filter((each) => each.key === key)
  const rest = entries(saved).filter(({ key }) => ![group, index, on, mute].includes(key))
  const source = [...own(group), ...own(index)]
  const isOwnOn = isOn(saved[on])
  return [
    [{ key: mute, value: true }],
    rest,
    [...(isOwnOn ? source : []), { key: on, value: isOwnOn }, ...(isOwnOn ? [] : source), ...own(mute)],
  ]
}

export const entries = (saved: ParamValues): ParamChange[] =>
  Object.entries(saved).map(([key, value]) => ({ key: key as ParamKey, value }))
