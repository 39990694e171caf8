import { type ParamDescriptor, type ParamKey, type ParamValue, splitParamKey } from '../../../../shared/domain/params'
import { RANGES } from '../../../../shared/domain/ranges'
import { getParam, useConsoleStore } from '../../state/consoleStore'
import { parseNumberInput } from '../bound/parseNumberInput'

/** What a parameter takes, as far as it is known. */
export type Taken = Pick<ParamDescriptor, 'type' | 'range' | 'unit' | 'enumValues'>

const LEVEL: Taken = { type: 'float', range: RANGES.fader, unit: 'dB' }

/** Levels are known without a console too: a button that sets one to "off" would open or close a channel. */
export function takenBy(key: ParamKey, told: ParamDescriptor | undefined): Taken | undefined {
  return /^(fader|send\..+\.level)$/.test(splitParamKey(key).path) ? { ...LEVEL, ...told } : told
}

const SWITCH_WORDS = ['true', 'false', 'on', 'off']

/** The value that a typed text stands for; nothing when the parameter doesn't take it. */
export function typedValue(text: string, taken?: Taken): ParamValue | undefined {
  const word = text.trim().toLowerCase()
  // An option of a list may read like a switch's word. The console knows it by its own spelling only.
  if (taken?.enumValues) return taken.enumValues.find((option) => option.toLowerCase() === word)
  if (taken?.type === 'string' || taken?.type === 'enum') return text
  if (taken?.type === 'bool' || (!taken && SWITCH_WORDS.includes(word))) return switchValue(word)
  const number = parseNumberInput(text, taken?.unit, taken?.range)
  if (Number.isFinite(number)) return isWithin(number, taken) ? number : undefined
  return taken ? undefined : text
}

/** Nothing for any other word: a key that sets a mute to "muted" would open the channel. */
function switchValue(word: string): boolean | undefined {
  if (['true', 'on', 'yes', '1'].includes(word)) return true
  return ['false', 'off', 'no', '0'].includes(word) ? false : undefined
}

/** The value that a button had for another parameter, or one that this parameter takes and that changes nothing yet. */
export function fittingValue(key: ParamKey, value: ParamValue, isOn: boolean): ParamValue {
  const taken = takenBy(key, useConsoleStore.getState().descriptors[key])
  const now = getParam(key)
  switch (taken?.type) {
    case undefined:
      return value
    case 'bool':
      return typeof value === 'boolean' ? value : isOn
    case 'string':
    case 'enum':
      return typeof value === 'string' ? value : String(now ?? '')
    default:
      if (typeof value === 'number' && isWithin(value, taken)) return value
      return typeof now === 'number' ? now : (taken?.range?.min ?? 0)
  }
}

const isWithin = (number: number, taken: Taken | undefined): boolean =>
  !taken?.range || (number >= taken.range.min && number <= taken.range.max)
