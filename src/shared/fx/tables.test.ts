/*
 * Holds the raw tables against fixed totals and against the rules of each parameter kind. The same
 * three tests run for effects and for processors, comparing the parsed models with the rows they
 * came from. Two further tests look at effects alone: their names and families, and the exact
 * spelling of option texts.
 */
import { describe, expect, test } from 'vitest'
import effects from './data/effects.tsv?raw'
import processors from './data/processors.tsv?raw'
import { FX_FAMILIES, WING_FX_MODELS } from './effectModels'
import { WING_PLUGIN_MODELS } from './processorModels'
import { FX_FAMILY_ORDER, type FxParamSpec } from './records'
import { readTable } from './tables'

/** The totals of the console's documentation. They hold for the tables as they stand, so a wrong correction shows. */
const catalogues = [
  {
    name: 'effects',
    rows: readTable(effects),
    models: WING_FX_MODELS,
    sizes: { models: 65, params: 776 },
    kinds: { linear: 393, log: 125, int: 167, enum: 83, fader: 8 },
    units: { dB: 104, '%': 86, Hz: 76, ms: 67, s: 16, none: 427 },
  },
  {
    name: 'processors',
    rows: readTable(processors),
    models: WING_PLUGIN_MODELS,
    sizes: { models: 44, params: 316 },
    kinds: { linear: 187, enum: 44, int: 38, log: 34, values: 13 },
    units: { dB: 73, '%': 29, ms: 26, Hz: 10, s: 2, none: 176 },
  },
]

describe.each(catalogues)('$name', ({ rows, models, sizes, kinds, units }) => {
  // Flattened in the order of the models, so that a parameter and its table row share one index.
  // The tests below rely on this.
  const params = models.flatMap((model) => model.params.map((param) => ({ ...param, model: model.code })))

  test('every row belongs to a model, and the totals are met', () => {
    expect({ models: models.length, params: params.length }).toEqual(sizes)
    // A row whose model is not listed would be missing from the parameters but still count here.
    expect(rows).toHaveLength(sizes.params)
    expect(countBy(params, (param) => param.kind)).toEqual(kinds)
    expect(countBy(params, (param) => param.unit ?? 'none')).toEqual(units)
  })

  test('no row breaks a rule of its kind', () => {
    const broken = rows.filter((row, at) => {
      const param = params[at]
      // The last column tells how well the row is known; "open" means that an enum's texts are
      // not.
      const basis = row.at(-1)
      return !param || !['given', 'estimated', 'open'].includes(`${basis}`) || !isSound(param, basis === 'open')
    })
    // Comparing with an empty list prints the offending rows when it fails.
    expect(broken).toEqual([])
  })

  test('no token stands twice in a model, whatever its case', () => {
    for (const { code, params } of models) {
      // Plugin parameters are found by their token in lower case, so of two that differ only in
      // case one would hide the other.
      expect(new Set(params.map((param) => param.token.toLowerCase())).size, code).toBe(params.length)
    }
  })
})

test('each effect has a code of its own, a name of its own and a family', () => {
  expect(new Set(WING_FX_MODELS.map((model) => model.code)).size).toBe(65)
  expect(new Set(WING_FX_MODELS.map((model) => model.name)).size).toBe(65)
  // Equal sets work both ways: no family outside the picker's order, and no group in it without an
  // effect.
  expect(new Set(FX_FAMILIES.values())).toEqual(new Set(FX_FAMILY_ORDER))
})

test('option texts reach the console letter by letter', () => {
  // The run of spaces is part of the text and must survive in the table.
  expect(effects).toContain('Ballad Vocal      Hall')
  expect(optionsOf('E88', 'hq')).toEqual(['LOW', 'HIG'])
  // Ratios stay texts: as numbers, "1.20" would lose its last zero and no longer match.
  expect(optionsOf('DEQ3', '1-ratio')).toEqual(['1.20', '1.30', '1.50', '2.00', '3.00', '5.00', '10.00'])
  // Only some of its 109 texts are known, and a list of three would hide the others.
  expect(optionsOf('VSS3', 'preset')).toBeUndefined()
})

function optionsOf(code: string, token: string) {
  const model = WING_FX_MODELS.find((model) => model.code === code)
  return model?.params.find((param) => param.token === token)?.options
}

function isSound({ kind, unit, min, max, steps, options, values }: FxParamSpec, open: boolean): boolean {
  // False also when either end is absent, so the kinds that use it need a full range.
  const ranged = min !== undefined && max !== undefined && min < max
  switch (kind) {
    case 'linear':
      return ranged && Number.isInteger(steps)
    case 'log':
      // A logarithmic scale cannot start at zero or below.
      return ranged && min > 0 && Number.isInteger(steps)
    case 'int':
      return ranged && Number.isInteger(min) && Number.isInteger(max)
    case 'enum':
      // An open enum must carry no options at all; a known one needs at least two, none of them
      // blank.
      return open ? options === undefined : options !== undefined && options.length >= 2 && !options.includes('')
    case 'fader':
      // A fader takes its range from the console's scale, so a minimum of its own is an error.
      return unit === 'dB' && min === undefined
    case 'values':
      return values !== undefined && values.length >= 2 && values.every(Number.isFinite)
  }
}

function countBy<Item>(items: readonly Item[], group: (item: Item) => string): Record<string, number> {
  const counts: Record<string, number> = {}
  // A group starts at 0 when first met, so one that never occurs has no entry and the expected
  // totals must leave it out.
  for (const item of items) counts[group(item)] = (counts[group(item)] ?? 0) + 1
  return counts
}
