/*
 * Checks how a parameter's value is written out, how a bank of bands is recognised from a model's
 * parameters, and how an effect's own mix is labelled.
 */
import { expect, test } from 'vitest'
import { fxModel, fxParamSpec } from '../../../../shared/fx/catalog'
import type { FxParamSpec } from '../../../../shared/fx/records'
import { isBandBank } from './BandBank'
import { formatFxValue } from './formatFxValue'
import { mixLabelled } from './fxLabels'

test.each<[number, Partial<FxParamSpec> | undefined, string]>([
  [-3, { unit: 'dB' }, '-3.0 dB'],
  [1.5, { unit: 'dB' }, '+1.5 dB'],
  [2500, { unit: 'Hz' }, '2.50k Hz'],
  [0.4, { unit: 'Hz' }, '0.40 Hz'],
  [20, { unit: 'ms' }, '20 ms'],
  [1500, { unit: 'ms' }, '1.50 s'],
  [2.5, { unit: 's' }, '2.50 s'],
  [40.4, { unit: '%' }, '40%'],
  [6.6, { kind: 'int' }, '7'],
  [0, { kind: 'int', unit: 'ms' }, '0 ms'],
  [150.4, undefined, '150'],
  [Math.fround(0.5), {}, '0.5'],
  [-0.25, undefined, '-0.25'],
  [-0.004, {}, '0'],
])('%d of %j reads "%s"', (value, spec, text) => {
  // A row without a spec passes undefined on. Spread last, a row's own kind replaces the linear
  // one.
  expect(formatFxValue(value, spec && { token: 'x', label: 'x', kind: 'linear', ...spec })).toBe(text)
})

test('graphic EQs are told by their bands, and a mix of an effect from the mix of its slot', () => {
  const isBank = (model: string) => isBandBank(fxModel(model)?.params ?? [])
  expect(['GEQ', 'PIA', 'ROOM'].map(isBank)).toEqual([true, true, false])
  // Only the token "mix" gets the model's name in front. "depth" keeps its catalogue label, lower
  // case included, as capitals are put on elsewhere.
  expect(['mix', 'depth'].map((token) => mixLabelled(fxParamSpec('PHASER', token), 'PHASER')?.label)).toEqual([
    'Phaser mix',
    'depth',
  ])
})
