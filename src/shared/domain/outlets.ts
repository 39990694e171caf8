import { isOnAlt } from './altSources'
import { ALL_STRIPS } from './console'
import { type EntityId, ioId, isInputStrip, isStripId, type StripId, stripKindOf } from './entities'
import { groupSilence, groupsOf, INAUDIBLE_DB, isDown } from './groupSilence'
import { isOn, P, type ParamPath, type ParamValue, type ParamValues, paramKey, sendPath } from './params'

type Values = Readonly<ParamValues>

/** What silences a whole strip, by its own controls or by those of its groups. */
export function stripSilence(values: Values, strip: StripId): 'muted' | 'down' | undefined {
  const group = groupSilence(values, groupsOf(values, strip))
  if (isOn(values[paramKey(strip, P.mute)]) || group === 'mgrp' || group === 'dca') return 'muted'
  return group === 'dcaDown' || isDown(values, strip) ? 'down' : undefined
}

export const isStripOpen = (values: Values, strip: StripId): boolean => !stripSilence(values, strip)

export type SendKeys = ReturnType<typeof sendKeys>

export const sendKeys = (strip: StripId, mix: StripId) => ({
  mix,
  on: paramKey(strip, sendPath(mix, 'on')),
  mode: paramKey(strip, sendPath(mix, 'mode')),
  pre: paramKey(strip, sendPath(mix, 'pre')),
  level: paramKey(strip, sendPath(mix, 'level')),
})

export const isSent = (values: Values, { on, level }: SendKeys): boolean =>
  isOn(values[on]) && Number(values[level]) > INAUDIBLE_DB

export const feeds = (values: Values, strip: StripId, mix: EntityId): boolean =>
  sendsOf(strip).some((send) => send.mix === mix && isSent(values, send))

/** Taken before the fader. */
export const isEarly = (values: Values, { mode, pre }: SendKeys): boolean => values[mode] === 'PRE' || isOn(values[pre])

export const isMain = (strip: StripId): boolean => stripKindOf(strip) === 'main'

/** A new console sends everything there. The other mains may be a stream's, or the subs. */
export const HALL: StripId = 'main.1'

const MIXES = ALL_STRIPS.filter((strip) => ['bus', 'main', 'mtx'].includes(stripKindOf(strip)))

/** Of each strip that can feed others, made once: every strip looks at them whenever one of them moves. */
const SENDS = new Map(
  ALL_STRIPS.filter((strip) => !['mtx', 'dca'].includes(stripKindOf(strip))).map((from) => [
    from,
    MIXES.filter((mix) => mix !== from).map((mix) => sendKeys(from, mix)),
  ]),
)

export const sendsOf = (strip: StripId): readonly SendKeys[] => SENDS.get(strip) ?? []

/** Where each input strip keeps its source, made once as well. */
const INPUTS = ALL_STRIPS.filter(isInputStrip).map((strip) => ({
  strip,
  group: paramKey(strip, P.inputSourceGroup),
  index: paramKey(strip, P.inputSourceIndex),
  altGroup: paramKey(strip, P.inputAltSourceGroup),
  altIndex: paramKey(strip, P.inputAltSourceIndex),
}))

/** Nothing comes in, whatever its own controls say. */
export const playsNothing = (values: Values, strip: StripId): boolean =>
  values[paramKey(strip, isOnAlt(values, strip) ? P.inputAltSourceGroup : P.inputSourceGroup)] === 'OFF'

/** Open, or taken by a wedge before its fader. */
export const isStripHeard = (values: Values, strip: StripId): boolean =>
  isStripOpen(values, strip) || outletsOf(values, strip).length > 0

/** What an input strip plays at this moment. */
interface Played {
  strip: StripId
  group: ParamValue | undefined
  readonly index: number
}

/** Read anew by whoever asks: a value that he has not read himself could change without his hearing of it. */
export const playedIn = (values: Values): readonly Played[] =>
  INPUTS.map(({ strip, group, index, altGroup, altIndex }) => {
    const isAlt = isOnAlt(values, strip)
    return {
      strip,
      group: values[isAlt ? altGroup : group],
      // Few who look for an input get so far.
      get index() {
        return Number(values[isAlt ? altIndex : index])
      },
    }
  })

/** The strip whose signal that is: a mix, of which there are two, left and right, or that of a user signal. */
function tapOf(
  values: Values,
  played: Pick<Played, 'group' | 'index'>,
): { from: string; isEarly?: boolean } | undefined {
  const { group } = played
  if (group === 'BUS' || group === 'MAIN' || group === 'MTX') {
    return { from: `${group.toLowerCase()}.${Math.ceil(played.index / 2)}` }
  }
  if (group !== 'USR') return undefined
  const user = (path: ParamPath) => values[paramKey(ioId('in', group, played.index), path)]
  const from = `${user(P.userSignalGroup)}.${user(P.userSignalIndex)}`.toLowerCase()
  return { from, isEarly: user(P.userSignalTap) === 'PRE' }
}

/** Nothing where it plays an input, or is switched off. */
export function stripAtOutput(values: Values, output: EntityId): StripId | undefined {
  const group = values[paramKey(output, P.outputSourceGroup)]
  const index = Number(values[paramKey(output, P.outputSourceIndex)])
  const { from = '' } = tapOf(values, { group, index }) ?? {}
  return isStripId(from) ? from : undefined
}

/**
 * Where a strip is heard: a mix by itself, and both kinds behind the mixes that they feed and the channels that play them.
 */
export function outletsOf(values: Values, strip: StripId, seen = new Set<StripId>()): StripId[] {
  if (seen.has(strip)) return []
  seen.add(strip)
  const silence = stripSilence(values, strip)
  const beyond = nextTo(values, strip, silence).flatMap((next) => outletsOf(values, next, seen))
  return silence || isInputStrip(strip) ? beyond : [strip, ...beyond]
}

/** Whom a strip feeds. All the way down, those who take it before its fader. */
export function nextTo(values: Values, strip: StripId, silence = stripSilence(values, strip)): StripId[] {
  if (silence === 'muted' || playsNothing(values, strip)) return []
  const sent = sendsOf(strip).filter((send) => isSent(values, send) && (!silence || isEarly(values, send)))
  const playing = playedIn(values).filter((played) => {
    const tap = tapOf(values, played)
    return tap?.from === strip && (!silence || tap.isEarly)
  })
  return [...sent.map(({ mix }) => mix), ...playing.map((played) => played.strip)]
}
