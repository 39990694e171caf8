import { type OscArg, oscf, osci, oscs } from '../../src/main/transport/oscCodec'
import { FADER_MIN_DB } from '../../src/shared/domain/params'
import { clamp, dbToFaderPos } from '../../src/shared/utils/faderLaw'
import type { Leaf, LeafValue } from './ParameterTree'

/** The console counts these from 1 on its display and from 0 in its whole number. */
const COUNTED_FROM_0 = /\/(\$?col|in|altin)$/

/** How the console reports a value: what its display shows, a position from 0 to 1, and the value itself. */
export function reportLeaf(address: string, { wire, value }: Leaf): OscArg[] {
  if (wire === 'string') return [oscs(String(value))]
  const number = Number(value)
  if (wire === 'float') {
    const shown = number <= FADER_MIN_DB ? '-oo' : number.toFixed(1)
    // The fader law holds for every unit, Hz and ms too.
    return [oscs(shown), oscf(dbToFaderPos(number)), oscf(number)]
  }
  const sent = COUNTED_FROM_0.test(address) ? number - 1 : number
  return [oscs(String(number)), oscf(number === 0 ? 0 : 1), osci(toInt32(sent))]
}

/** A single write rounds what a switch or a whole number gets. */
export function readWrite({ wire }: Leaf, arg: OscArg): LeafValue {
  if (wire === 'string') return String(arg.value)
  const number = typeof arg.value === 'number' ? arg.value : Number.parseFloat(String(arg.value))
  return wire === 'float' ? number : Math.round(number)
}

/** Anybody can write "loud" or 1e12 to a switch: such a value must not end the console. */
const toInt32 = (number: number) => (Number.isNaN(number) ? 0 : clamp(number, -(2 ** 31), 2 ** 31 - 1))
