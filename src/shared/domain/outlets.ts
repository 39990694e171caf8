import { SILENT_DB } from '../utils/faderLaw'
import { ALL_STRIPS } from './console'
import { isInputStrip, type StripId, stripIndexOf, stripKindOf } from './entities'
import { groupSilence, isDown } from './groupSilence'
import { groupsInTags } from './groupTags'
import { isOn, P, type ParamValues, paramKey, sendPath } from './params'

type Values = Readonly<ParamValues>

/** What silences a whole strip, by its own controls or by those of its groups. */
export function stripSilence(values: Values, strip: StripId): 'muted' | 'down' | undefined {
  const tags = values[paramKey(strip, P.tags)]
  const text = typeof tags === 'string' ? tags : ''
  const group = groupSilence(values, { dca: groupsInTags(text, 'dca'), mgrp: groupsInTags(text, 'mgrp') })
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
  isOn(values[on]) && Number(values[level]) > SILENT_DB

/** Taken before the fader. */
export const isEarly = (values: Values, { mode, pre }: SendKeys): boolean => values[mode] === 'PRE' || isOn(values[pre])

export const isMain = (strip: StripId): boolean => stripKindOf(strip) === 'main'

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
export const INPUTS = ALL_STRIPS.filter(isInputStrip).map((strip) => ({
  strip,
  group: paramKey(strip, P.inputSourceGroup),
  index: paramKey(strip, P.inputSourceIndex),
  altGroup: paramKey(strip, P.inputAltSourceGroup),
  altIndex: paramKey(strip, P.inputAltSourceIndex),
}))

/** Open, or taken by a wedge before its fader. */
export const isStripHeard = (values: Values, strip: StripId): boolean =>
  isStripOpen(values, strip) || outletsOf(values, strip).length > 0

/** The channels that have a mix as their source, of which it has two: left and right. */
function playersOf(values: Values, mix: StripId): StripId[] {
  const [kind, number] = [stripKindOf(mix).toUpperCase(), stripIndexOf(mix)]
  return INPUTS.filter(
    ({ group, index }) => values[group] === kind && Math.ceil(Number(values[index]) / 2) === number,
  ).map(({ strip }) => strip)
}

/**
 * Where a mix is heard: by itself, and behind the mixes that it feeds and the channels that play it. All the way down it
 * may still feed mixes.
 */
export function outletsOf(values: Values, mix: StripId, seen = new Set<StripId>()): StripId[] {
  const silence = stripSilence(values, mix)
  if (silence === 'muted' || seen.has(mix)) return []
  seen.add(mix)
  const beyond = sendsOf(mix)
    .filter((send) => isSent(values, send) && (!silence || isEarly(values, send)))
    .flatMap((send) => outletsOf(values, send.mix, seen))
  if (silence || isInputStrip(mix)) return beyond
  return [mix, ...beyond, ...playersOf(values, mix).flatMap((strip) => outletsOf(values, strip, seen))]
}
