/*
 * Runs coerce over a table of descriptor, typed text and expected result, which is either a value
 * or a problem in words.
 */
import { expect, test } from 'vitest'
import type { ParamDescriptor, ParamValue } from '../../shared/domain/params'
import { coerce } from './coerce'

/**
 * The minimum is also what "-oo" becomes, while 99 is refused and not clamped to 60.
 */
const range = { min: -3, max: 60, step: 0.5, scale: 'linear' } as const
const GAIN = { type: 'float', range } as const
/**
 * Without a range "-inf" has no minimum to fall to, so it is no number here. The fraction 2.5 is
 * rounded to 3.
 */
const INDEX = { type: 'int' } as const
const TAP = { type: 'enum', enumValues: ['PRE', 'POST'] } as const
/**
 * Only for a string is an empty text a value.
 */
const NAME = { type: 'string' } as const
const SWITCH = { type: 'bool' } as const

test.each<
  [Pick<ParamDescriptor, 'type' | 'range' | 'enumValues'>, string, { value: ParamValue } | { problem: string }]
>([
  [GAIN, ' -2.5 dB ', { value: -2.5 }],
  [GAIN, '−2.5', { value: -2.5 }],
  [GAIN, '-oo', { value: -3 }],
  [GAIN, '99', { problem: '99 is outside -3..60' }],
  [GAIN, 'loud', { problem: '"loud" is not a number' }],
  [GAIN, 'dB', { problem: '"dB" is not a number' }],
  [GAIN, '0x10', { problem: '"0x10" is not a number' }],
  [GAIN, '', { problem: 'no value given' }],
  [INDEX, '2.5', { value: 3 }],
  [INDEX, '-inf', { problem: '"-inf" is not a number' }],
  [TAP, 'post', { value: 'POST' }],
  [TAP, 'mid', { problem: '"mid" is not one of PRE, POST' }],
  [TAP, '', { problem: 'no value given' }],
  [NAME, '', { value: '' }],
  [NAME, ' Kick ', { value: 'Kick' }],
  [SWITCH, 'On', { value: true }],
  [SWITCH, '0', { value: false }],
  [SWITCH, 'maybe', { problem: '"maybe" is not true/false' }],
])('%o: %s', (about, text, read) => {
  expect(coerce({ key: 'ch.1/any', syncPriority: 1, snapshot: true, ...about }, text)).toEqual(read)
})
