import { expect, test } from 'vitest'
import type { ParamValues } from './params'
import { shownStripColor, shownStripName } from './strips'

const lookup = (values: ParamValues) => (key: keyof ParamValues) => values[key]

test('a strip has the colour that the console shows, or its own, or the first', () => {
  const colorOf = (values: ParamValues) => shownStripColor('ch.1', lookup(values))
  expect(colorOf({ 'ch.1/color': 6, 'ch.1/shown.color': 0 })).toBe(0)
  expect(colorOf({ 'ch.1/color': 6 })).toBe(6)
  expect(colorOf({ 'ch.1/shown.color': 'red' })).toBe(1)
})

test.each<[string, ParamValues, string]>([
  ['the source’s name wins', { 'ch.1/name': 'Own', 'ch.1/shown.name': 'Source' }, 'Source'],
  ['an old offline copy has no shown name', { 'ch.1/name': 'Own' }, 'Own'],
  [
    'a linked source without a name stays blank',
    { 'ch.1/name': 'Own', 'ch.1/shown.name': '', 'ch.1/link': 1, 'ch.1/input.source.group': 'A' },
    '',
  ],
  [
    'a linked strip without a source keeps its own',
    { 'ch.1/name': 'Own', 'ch.1/shown.name': '', 'ch.1/link': 1, 'ch.1/input.source.group': 'OFF' },
    'Own',
  ],
  ['so does an unlinked one', { 'ch.1/name': 'Own', 'ch.1/shown.name': '', 'ch.1/input.source.group': 'A' }, 'Own'],
])('%s', (_, values, name) => {
  expect(shownStripName('ch.1', lookup(values))).toBe(name)
})
