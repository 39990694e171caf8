import { isOn, type ParamKey, type ParamValue, splitParamKey } from './params'

/** Nobody sees what another hand has just switched, and answers it, sooner. */
export const UNSEEN_MS = 400

/** What is read for the first time, nobody has switched. */
export const isSwitched = (before: ParamValue | undefined, after: ParamValue): boolean =>
  before !== undefined && isOn(before) !== isOn(after)

/**
 * What a press makes of a switch that somebody else switched so long ago. Two people press MUTE as it begins to howl: the
 * second means what the first has done already.
 */
export function afterPress(key: ParamKey, value: ParamValue | undefined, switchedMsAgo: number): boolean {
  const isUnseen = opensOrCloses(key) && switchedMsAgo < UNSEEN_MS
  return isUnseen ? isOn(value) : !isOn(value)
}

/** Not a solo: at some desks one ends the other, and who compares two strips presses them in turn. */
const opensOrCloses = (key: ParamKey) => /^(?:mute$|send\.|talk\.)/.test(splitParamKey(key).path)
