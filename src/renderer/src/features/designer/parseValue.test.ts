/*
 * Pins down how typed text is read: trimmed and regardless of case for switches, untouched for
 * strings and enums, and judged by its looks where the type is unknown.
 */
import { expect, test } from 'vitest'
import type { ParamType, ParamValue } from '../../../../shared/domain/params'
import { parseValue } from './parseValue'

test.each<[text: string, type: ParamType | undefined, value: ParamValue]>([
  [' On ', 'bool', true],
  ['1', 'bool', true],
  ['yes', 'bool', false],
  ['-6.25', 'float', -6.25],
  ['off', 'enum', 'off'],
  [' 12 ', 'string', ' 12 '],
  ['OFF', undefined, false],
  ['1', undefined, 1],
  [' PRE', undefined, ' PRE'],
  ['', undefined, ''],
])('%j for a parameter of type %s is %j', (text, type, value) => {
  expect(parseValue(text, type)).toBe(value)
})
