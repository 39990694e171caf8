/*
 * Checks how the parameters of a model are turned into a front panel, both for models with a drawn
 * layout and for those grouped by role. Layouts are compared as short strings, one for each
 * section, so that a case shows the titles, the rows and the order of the tokens at once.
 */
import { expect, test } from 'vitest'
import { pluginModel } from '../../../../shared/fx/plugins'
import type { ProcessorSection } from '../../../../shared/fx/records'
import type { FaceLayout } from './face'
import { autoScale, faceLayout } from './faceLayout'

/**
 * The assertion lets a code that the catalogue doesn't know throw here, so the test fails instead
 * of comparing two empty lists.
 */
const tokensOf = (section: ProcessorSection, model: string) =>
  pluginModel(section, model)!.params.map(({ token }) => token)

/** "Timing/2: att rel" is a section of two rows, "Low: lf lg" a single column. */
const outline = ({ sections }: FaceLayout) =>
  sections.map(
    ({ title, rows, controls }) => `${title}${rows ? `/${rows}` : ''}: ${controls.map(({ token }) => token).join(' ')}`,
  )

// The tokens go in with the output first to show that its section still moves to the end. The
// lower-case e88 also covers the lookup of a drawn panel regardless of case, and NEW keeps its
// spelling under More.
test.each<[string, ProcessorSection, string, string[], string[]]>([
  [
    'the bands of an EQ stand as columns, its output last',
    'eq',
    'E84',
    ['mix', 'g', 'lf', 'lg', 'mf', 'mg', 'hf', 'hg'],
    ['Low: lf lg', 'Mid: mf mg', 'High: hf hg', 'Output/2: mix g'],
  ],
  [
    'a compressor goes by what its controls do',
    'dyn',
    'D241',
    ['mix', 'gain', 'thr', 'ratio', 'att', 'rel', 'lim', 'lrel', 'auto'],
    ['Compression/2: thr ratio', 'Timing/2: att rel auto', 'Limiter/2: lim lrel', 'Output/2: mix gain'],
  ],
  ['a gate too', 'gate', 'GATE', ['thr', 'range', 'acc'], ['Threshold/2: thr range acc']],
  [
    'what has no role is still there',
    'eq',
    'F110',
    ['peq', 'shv', 'lmf', 'lmg'],
    ['Controls/2: peq shv', 'Low mid: lmf lmg'],
  ],
  [
    'a drawn panel leaves out what the console lacks and adds what it has besides',
    'eq',
    'e88',
    ['mix', 'NEW', 'lf'],
    ['Low: lf', 'Output: mix', 'More/2: NEW'],
  ],
])('%s', (_name, section, model, tokens, expected) => {
  expect(outline(faceLayout(section, model, tokens))).toEqual(expected)
})

// Both lists are sorted, so the order on the panel is free, but a parameter that is left out or
// drawn twice fails the test.
test('the drawn panels hold every parameter of their models', () => {
  for (const model of ['E88', 'PULSAR', 'MACH4']) {
    const tokens = tokensOf('eq', model)
    const { sections } = faceLayout('eq', model, tokens)
    expect(sections.map(({ title }) => title)).not.toContain('More')
    expect(sections.flatMap(({ controls }) => controls.map(({ token }) => token)).sort()).toEqual([...tokens].sort())
  }
})

// The gain is in the second section because the output comes last. Its range from -6 to 12 crosses
// 0, which gives it three marks and makes it bipolar.
test('an automatic control says in full what the console abbreviates, and prints its range', () => {
  const { sections } = faceLayout('dyn', 'COMP', ['gain', 'thr', 'ratio'])
  expect(sections[0]?.controls.map(({ label }) => label)).toEqual(['Threshold', 'Ratio'])
  expect(sections[1]?.controls).toEqual([
    { token: 'gain', label: 'Gain', cap: '#e4e6e8', scale: ['-6', '0', '12'], bipolar: true },
  ])
})

// Small ends are rounded to one decimal, so 0.442 reads 0.4 and 0.04 reads 0. A parameter with
// options but no range gets no print.
test.each([
  [{ unit: 'dB', min: -6, max: 12 }, ['-6', '0', '12']],
  [{ unit: '%', min: 0, max: 100 }, ['0', '100']],
  [{ unit: 'Hz', min: 800, max: 8000 }, ['800', '8k']],
  [{ min: 0.442, max: 10 }, ['0.4', '10']],
  [{ unit: 'ms', min: 0.04, max: 4000 }, ['0', '4000']],
  [{ options: ['A', 'B'] }, undefined],
] as const)('round a knob over %j stands %j', (range, printed) => {
  expect(autoScale({ token: 'x', kind: 'linear', label: 'x', ...range })).toEqual(printed)
})
