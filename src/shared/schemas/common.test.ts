/*
 * Checks that old spellings of keys and strip ids are still read and come out in today's form,
 * while new entries have to meet a stricter one.
 */
import { expect, test } from 'vitest'
import { isParamKeyText } from '../domain/paramKeyText'
import { paramKeySchema, paramValuesSchema, stripIdSchema } from './common'

// Undefined in the second column means refused. "ch.00" becomes "ch.0", not "ch.", because a zero
// is stripped only when a digit follows. "fx.0/mix" can be read but no longer entered.
test.each([
  // stored, read as, may be entered now
  ['ch.1/fader', 'ch.1/fader', true],
  ['ch.01/fader', 'ch.1/fader', false],
  ['ch.010/fader', 'ch.10/fader', false],
  ['ch.00/fader', 'ch.0/fader', false],
  ['ch.01/send.bus.04.level', 'ch.1/send.bus.04.level', false],
  ['in.A.007/name', 'in.A.7/name', false],
  ['out.$BUS.3/name', 'out.$BUS.3/name', true],
  ['sys/talk.A.bus.3', 'sys/talk.A.bus.3', true],
  ['fx.0/mix', 'fx.0/mix', false],
  ['ch.1/', undefined, false],
  ['ch.1/fader\nx', undefined, false],
  ['foo.1/fader', undefined, false],
  ['in.a.1/name', undefined, false],
  [7, undefined, false],
])('stored key %j', (stored, read, enterable) => {
  expect(paramKeySchema.safeParse(stored).data).toBe(read)
  expect(isParamKeyText(String(stored))).toBe(enterable)
})

test('a strip that can’t be read says so in our own words', () => {
  expect(stripIdSchema.parse('ch.01')).toBe('ch.1')
  for (const bad of ['ch.1x', 'fx.1', 3, undefined]) {
    expect(stripIdSchema.safeParse(bad).error?.issues[0]?.message).toBe('Invalid strip id')
  }
})

test('stored values are read with the keys of today, or not at all', () => {
  const read = (values: unknown) => paramValuesSchema.safeParse(values).data
  expect(read({ 'ch.01/fader': -10, 'ch.2/name': 'Vox' })).toEqual({ 'ch.1/fader': -10, 'ch.2/name': 'Vox' })
  // One bad key or value refuses the whole record; nothing is dropped alone here.
  for (const bad of [{ 'ch.1/fader': null }, { 'ch.1/fader': Number.NaN }, { fader: 1 }, [], null]) {
    expect(read(bad)).toBeUndefined()
  }
})
