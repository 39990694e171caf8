/*
 * Checks how a section's models and parameters are found, ordered and recognised, against the real
 * processor tables. The cases for one parameter follow the order of the search: the model itself,
 * the section's common ones, the standard model, then the first EQ band.
 */
import { describe, expect, test } from 'vitest'
import { isPluginList, pluginModel, pluginModelName, pluginParamOrder, pluginParamSpec } from './plugins'

test('a model is looked up within its section, in any case', () => {
  expect(pluginModel('dyn', 'comp')?.code).toBe('COMP')
  expect(pluginModel('gate', 'COMP')).toBeUndefined()
  expect(pluginModel('gate', 'LA')?.params.map((param) => param.token)).toEqual(['ingain', 'peak', 'mode'])
  // A number is never taken for a code, even where its digits spell one: the model is found by the
  // text "2250".
  expect(pluginModel('dyn', 2250)).toBeUndefined()
  expect(pluginModelName('gate', 'ds902')).toBe('DBX 902 De-Esser')
  expect(pluginModelName('gate', 'WHAT')).toBe('WHAT')
  expect(pluginModelName('gate', 1)).toBe('')
})

describe('a parameter comes from', () => {
  test.each([
    ['its model', 'dyn', 'D241', 'att', { label: 'attack', min: 0.5, max: 100 }],
    ['its model, in the spelling of the console', 'dyn', '2250', 'type', { token: 'Type', options: ['OLD', 'NEW'] }],
    ['what every model of the section has', 'gate', 'DS902', 'mix', { unit: '%', min: 0, max: 100 }],
    ['what every model of the section has', 'eq', 'WHAT', 'tilt', { unit: 'dB', min: -6, max: 6 }],
    ['the standard model', 'dyn', 'D241', 'det', { options: ['PEAK', 'RMS'] }],
    ['the standard model', 'gate', undefined, 'thr', { min: -80, max: 0 }],
    ['the first EQ band', 'eq', 'STD', '6q', { token: '6q', label: 'q 6', kind: 'log', min: 0.442, steps: 181 }],
    ['the first EQ band', 'eq', 'SOUL', '5G', { token: '5g', label: 'gain 5', min: -15, max: 15 }],
  ] as const)('%s: %s %s %s', (_source, section, model, token, spec) => {
    // Matches only the fields that a case names, so the rest of a table row may change freely.
    expect(pluginParamSpec(section, model, token)).toMatchObject(spec)
  })

  test('nowhere when no model of the section has it', () => {
    expect(pluginParamSpec('dyn', 'D241', 'nope')).toBeUndefined()
    // Only bands 5 and 6 are derived from the first one, and only in the EQ: 7g fails the pattern,
    // and 5g in a gate fails the section.
    expect(pluginParamSpec('eq', 'STD', '7g')).toBeUndefined()
    expect(pluginParamSpec('gate', 'GATE', '5g')).toBeUndefined()
  })
})

test('a panel shows the model’s parameters first, then the common ones, then what nobody knows', () => {
  expect(pluginParamOrder('gate', 'DS902', ['mode', 'zzz', 'mix', 'f', 'range'])).toEqual([
    'f',
    'range',
    'mode',
    'mix',
    'zzz',
  ])
  // Unknown tokens share the last rank, and the sort is stable, so b stays before a as it came.
  expect(pluginParamOrder('dyn', 'WHAT', ['b', 'gain', 'a', 'mix'])).toEqual(['mix', 'gain', 'b', 'a'])
})

test.each([
  ['DS902', ['f', 'range', 'mode', 'mix'], true],
  ['DS902', [], false],
  ['GATE', ['f', 'range', 'mode', 'mix'], false],
  ['GATE', ['mix'], true],
])('whether the list of a gate can be that of %s: %j %s', (code, listed, expected) => {
  // A list must hold all of a model's own parameters and no foreign ones, with common ones such as
  // mix left out of the count. The empty list therefore fails for DS902, while GATE, a standard
  // model, passes without any of its own.
  expect(isPluginList('gate', code, listed)).toBe(expected)
})
