/*
 * Table-driven checks of how console values are read from OSC arguments and written back, either
 * as a single argument or as text inside a packed write. Reading comes first, since a reply can
 * change how the same binding is written afterwards. The remaining cases need no order, because
 * each builds its own binding.
 */
import { expect, test } from 'vitest'
import type { ParamValue } from '../../../shared/domain/params'
import { type OscArg, oscf, osci, oscs } from '../../transport/oscCodec'
import { decodeWingValue, encodeWingValue, formatNodeValue, toNodePath } from './valueCodec'
import type { WingBinding, WingWireType } from './WingBinding'

/**
 * Makes a new object per call: the offset mark hangs on object identity, not on the key, so it
 * can't leak between cases.
 */
const bound = (wire: WingWireType): WingBinding => ({
  key: 'fx.1/param.x',
  address: '/fx/1/x',
  wire,
  descriptor: { key: 'fx.1/param.x', type: wire, syncPriority: 2, snapshot: true },
})

// For floats the last number wins over the text, so -2 is read, not the position 0.7. If that last
// number is infinite, the text decides: "-oo" gives -144.
test.each([
  ['float', [oscs('-2.0'), oscf(0.7), oscf(-2)], -2],
  ['float', [oscs('-oo')], -144],
  ['float', [oscs('12 ms')], 12],
  ['float', [oscs('-oo'), oscf(0), oscf(Number.NEGATIVE_INFINITY)], -144],
  ['float', [oscf(0.5), oscf(Number.NaN)], undefined],
  ['float', [], undefined],
  ['int', [oscs('10'), oscf(0.5), osci(9)], 10], // colours and inputs count from 0 inside the console
  ['int', [oscs('OFF'), oscf(0), osci(0)], 0],
  ['int', [oscf(-2.5)], -2],
  ['bool', [oscs('1'), oscf(1), osci(1)], true],
  ['bool', [oscs('0'), oscf(0), osci(0)], false],
  ['bool', [oscs(' on')], true],
  ['string', [oscs('Kick In')], 'Kick In'],
  ['string', [osci(1)], undefined],
] as [WingWireType, OscArg[], ParamValue | undefined][])('reads %s %j as %s', (wire, args, value) => {
  expect(decodeWingValue(bound(wire), args)).toBe(value)
})

test('a number that the console shows with an offset is written as it is shown', () => {
  const offset = bound('int')
  expect(encodeWingValue(offset, 25)).toEqual(osci(25))
  // Shown 0 against stored 50 is neither equal nor one less, so this read marks the binding and 25
  // then leaves as text.
  expect(decodeWingValue(offset, [oscs('0'), oscf(0.5), osci(50)])).toBe(0)
  expect(encodeWingValue(offset, 25)).toEqual(oscs('25'))
  expect(encodeWingValue(bound('int'), 25)).toEqual(osci(25))
})

// Packed floats are rounded to four decimals, and -0.00001 would become "-0" without the added 0.
test.each([
  ['float', -1.23456, oscf(-1.23456), '-1.2346'],
  ['float', -0.00001, oscf(-0.00001), '0'],
  ['int', 4.6, osci(5), '5'],
  ['int', true, osci(1), '1'],
  ['bool', '1', osci(1), '1'],
  ['bool', false, osci(0), '0'],
  ['string', 8, oscs('8'), '8'],
  ['string', 'Vox', oscs('Vox'), 'Vox'],
  // These would lose their blanks or write to somewhere else.
  ['string', 'Lead Vox', oscs('Lead Vox'), undefined],
  ['string', 'x,/main.1.fdr=10', oscs('x,/main.1.fdr=10'), undefined],
  ['string', 'MAIN.1', oscs('MAIN.1'), undefined],
  ['string', '', oscs(''), undefined],
] as [WingWireType, ParamValue, OscArg, string | undefined][])('writes %s %j', (wire, value, arg, packed) => {
  expect(encodeWingValue(bound(wire), value)).toEqual(arg)
  expect(formatNodeValue(bound(wire), value)).toBe(packed)
})

test('a packed write names an address with points', () => {
  expect(toNodePath('/ch/3/send/MX2/lvl')).toBe('ch.3.send.MX2.lvl')
})
