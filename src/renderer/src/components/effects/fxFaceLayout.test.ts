/*
 * Checks the effect panels from two sides. The first group compares the drawn layouts with the
 * catalog, so a model that gains a parameter or arrives without a panel fails here. The table and
 * the last test feed short token lists to fxFaceLayout, and outline turns the sections it returns
 * into text that is easy to compare.
 */
import { describe, expect, test } from 'vitest'
import { fxModel, modelsForSlot } from '../../../../shared/fx/catalog'
import type { FaceLayout } from '../panel/face'
import { FX_LAYOUTS } from './faces/fxLayouts'
import { fxFaceLayout } from './fxFaceLayout'
import { PCORR_NOTES } from './shapes/pitch'

const models = modelsForSlot(1).filter(({ code }) => code !== 'NONE')
const tokensOf = (code: string) => fxModel(code)!.params.map(({ token }) => token)

/** "Reverb/3: pdel size" is a section of three rows, "Gate[g_on]: …" one with a switch of its own. */
const outline = ({ sections }: FaceLayout) =>
  sections.map(
    ({ title, rows, enable, controls }) =>
      `${title}${rows ? `/${rows}` : ''}${enable ? `[${enable.token}]` : ''}: ${controls.map(({ token }) => token).join(' ')}`,
  )

describe('the drawn panels', () => {
  test('there is one for every effect, with each of its parameters once', () => {
    expect([...FX_LAYOUTS.keys()].sort()).toEqual(models.map(({ code }) => code).sort())
    for (const { code } of models) {
      const sections = FX_LAYOUTS.get(code)!
      // A section's switch counts as a placed parameter, so a token that is both a switch and a
      // control shows up twice and fails the comparison.
      const placed = sections.flatMap(({ controls, enable }) => [...controls, ...(enable ? [enable] : [])])
      const notes: readonly string[] = code === 'PCORR' ? PCORR_NOTES : []
      const expected = tokensOf(code).filter((token) => !notes.includes(token))
      // Sorting leaves duplicates in, which a set would hide. The code is the message, to name the
      // model that failed.
      expect(placed.map(({ token }) => token).sort(), code).toEqual(expected.sort())
    }
  })

  test('each control says what it is', () => {
    const texts = [...FX_LAYOUTS.values()]
      .flat()
      .flatMap(({ title, controls, enable }) => [
        title,
        ...controls.map(({ label }) => label),
        ...(enable?.label === undefined ? [] : [enable.label]),
      ])
    // Comparing the filtered list with an empty one makes a failure print the offending texts.
    expect(texts.filter((text) => text === '' || text.includes('_'))).toEqual([])
  })

  test('the bands of the graphic EQ read as they are printed', () => {
    const labels = FX_LAYOUTS.get('GEQ')!.map(({ controls }) => controls.map(({ label }) => label))
    expect(labels[1]?.slice(-4)).toEqual(['1 kHz', '1.25 kHz', '1.6 kHz', '2 kHz'])
    expect(labels.map(({ length }) => length)).toEqual([11, 10, 10, 2])
  })
})

// The columns are name, model, listed tokens, skipped tokens and expected outline. For '*EVEN*'
// with only g_on and mix, Gate has no control left and is dropped, yet g_on does not turn up under
// More, because switches count as placed even then. G_ON matches g_on since case is ignored.
test.each<[string, string, string[], string[], string[]]>([
  ['what the console lacks is gone', 'HALL', ['pdel', 'dcy'], [], ['Reverb/3: pdel dcy', 'Output: $fxmix']],
  ['what it has besides comes last', 'CHORUS', ['mix', 'sw_c'], [], ['Output: mix $fxmix', 'More/3: sw_c']],
  ['an effect that we don’t know', 'NEW', ['b', 'a'], [], ['Controls/3: b a', 'Output: $fxmix']],
  ['nothing read yet', 'HALL', [], [], ['Output: $fxmix']],
  ['bands that are drawn elsewhere', 'GEQ', ['type', '20', '1k', 'TRIM'], ['20', '1k'], ['Output: type TRIM $fxmix']],
  ['notes that are drawn elsewhere', 'PCORR', ['spd', 'sw_c'], [], ['Correction: spd', 'Output: $fxmix']],
  ['a switch without its section', '*EVEN*', ['g_on', 'mix'], [], ['Output: mix $fxmix']],
  ['a section without its switch', '*EVEN*', ['g_thr'], [], ['Gate/3: g_thr', 'Output: $fxmix']],
  ['a section with its switch', '*EVEN*', ['G_ON', 'g_thr'], [], ['Gate/3[g_on]: g_thr', 'Output: $fxmix']],
])('%s', (_name, model, tokens, skip, expected) => {
  expect(outline(fxFaceLayout(model, tokens, new Set(skip)))).toEqual(expected)
})

test('a control that no panel knows has a readable name', () => {
  const [controls] = fxFaceLayout('NEW', ['g_thr']).sections
  // With no label to be had, the token itself is used: g_thr loses its underscore and gets a
  // capital, "G thr".
  expect(controls?.controls).toEqual([{ token: 'g_thr', label: 'G thr', cap: '#8d949c' }])
})
