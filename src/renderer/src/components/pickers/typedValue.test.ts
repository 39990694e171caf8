/*
 * Checks what typedValue makes of a text for switches, levels, numbers with a unit, lists, plain
 * texts and unknown parameters. An expected undefined means that the text is refused.
 */
import { expect, test } from 'vitest'
import type { ParamValue } from '../../../../shared/domain/params'
import { type Taken, takenBy, typedValue } from './typedValue'

/**
 * Without a descriptor the path alone makes this a level in dB with the fader's range, which is
 * why "1000" is refused below.
 */
const level = takenBy('ch.1/fader', undefined)

test.each<[text: string, taken: Taken | undefined, value: ParamValue | undefined]>([
  [' On ', { type: 'bool' }, true],
  ['yes', { type: 'bool' }, true],
  ['muted', { type: 'bool' }, undefined],
  ['-6 dB', level, -6],
  ['5,5', level, 5.5],
  ['-inf', level, -144],
  ['off', level, undefined],
  ['', level, undefined],
  ['1000', level, undefined],
  ['10 ms', { type: 'float', unit: 'Hz' }, undefined],
  ['off', { type: 'enum' }, 'off'],
  [' pre', { type: 'enum', enumValues: ['PRE', 'POST'] }, 'PRE'],
  ['pree', { type: 'enum', enumValues: ['PRE', 'POST'] }, undefined],
  [' 12 ', { type: 'string' }, ' 12 '],
  ['OFF', undefined, false],
  ['1', undefined, 1],
  [' PRE', undefined, ' PRE'],
])('%j for %j is %j', (text, taken, value) => {
  expect(typedValue(text, taken)).toBe(value)
})
