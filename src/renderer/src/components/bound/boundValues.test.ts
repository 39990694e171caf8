/*
 * Pins down how typed numbers are read and how values are written out, each as a table of
 * examples.
 */
import { expect, test } from 'vitest'
import { RANGES } from '../../../../shared/domain/ranges'
import { fmt } from './fmt'
import { parseNumberInput } from './parseNumberInput'

// NaN stands for text that is refused. A comma can be a decimal point ("2,5" is 2.5) or group
// thousands ("20,000" is 20000), and the same "2.5" means 2500 in a field in Hz.
test.each<[text: string, value: number, unit?: string]>([
  ['120', 120],
  [' -3.5 dB', -3.5],
  ['+3', 3],
  ['2,5', 2.5],
  ['.5', 0.5],
  ['440 Hz', 440],
  ['2.5 kHz', 2500],
  ['.5k', 500],
  ['1k2', 1200],
  ['-1k5', -1500],
  ['-∞ dB', -144],
  ['-inf', -144],
  ['−6.5 dB', -6.5],
  ['– 6,5', -6.5],
  ['－６．５', -6.5],
  ['', Number.NaN],
  ['-', Number.NaN],
  ['1e3', Number.NaN],
  ['1.2.3', Number.NaN],
  ['+2.5k', Number.NaN],
  ['1.5 s', Number.NaN],
  ['abc', Number.NaN],
  ['2,5 m', 2.5, 'm'],
  ['10 ms', Number.NaN, 'm'],
  ['2.5 kHz', 2500, 'Hz'],
  ['2.5', 2500, 'Hz'],
  ['20,000', 20_000, 'Hz'],
  ['20', 20, 'Hz'],
  ['8ms', 8, 'ms'],
  ['3:1', 3, 'ratio'],
])('"%s" typed means %d', (text, value, unit?: string) => {
  // `toBe` compares with `Object.is`, so an expected NaN matches NaN.
  expect(parseNumberInput(text, unit, RANGES.eqFreq)).toBe(value)
})

// The values sit at the edges: 999 ms stays in milliseconds while 1000 turns into seconds, and a
// pan of -0.5 is still centre where 0.5 is already R1.
test.each<[keyof typeof fmt, [value: number, text: string][]]>([
  [
    'db',
    [
      [3, '+3.0 dB'],
      [0, '0.0 dB'],
      [-12.25, '-12.3 dB'],
    ],
  ],
  [
    'ms',
    [
      [4.5, '4.5 ms'],
      [999, '999 ms'],
      [1000, '1.00 s'],
    ],
  ],
  [
    'hz',
    [
      [440, '440 Hz'],
      [1234, '1.23k Hz'],
      [12_500, '12.5k Hz'],
    ],
  ],
  [
    'ratio',
    [
      [9.9, '9.9:1'],
      [10, '10:1'],
    ],
  ],
  [
    'pan',
    [
      [-0.5, 'C'],
      [0.4, 'C'],
      [0.5, 'R1'],
      [-0.6, 'L1'],
      [-1.5, 'L2'],
      [100, 'R100'],
    ],
  ],
  [
    'num',
    [
      [99.94, '99.9'],
      [-100, '-100'],
    ],
  ],
])('%s', (format, cases) => {
  expect(cases.map(([value]) => fmt[format](value))).toEqual(cases.map(([, text]) => text))
})
