/*
 * Tests for naming, exporting, importing and checking themes, run without a window. They start
 * from the shipped Dark theme and change only what a case is about, so a failure points at that
 * one change. Import is tested through its returned theme or error text, never through a thrown
 * error.
 */
import { expect, test } from 'vitest'
import { BUILT_IN_THEMES, DARK_THEME } from '../../../../../shared/defaults/themes'
import type { ThemeDefinition } from '../../../../../shared/schemas/theme'
import {
  duplicateTheme,
  parseThemeJson,
  themeExportJson,
  themeFileName,
  uniqueThemeName,
  validateTheme,
} from './themeFile'

/**
 * Keeps the Dark theme's id unless another is given, so the result counts as taken wherever the
 * built-in themes are listed.
 */
const named = (name: string, more: Partial<ThemeDefinition> = {}): ThemeDefinition => ({ ...DARK_THEME, name, ...more })
/**
 * Has an id and a name that the built-in themes don't use, so an import has no reason to change
 * either.
 */
const withPrimary = (primary: string) => named('Tour', { id: 'shared-1', colors: { ...DARK_THEME.colors, primary } })

// In turn: names are compared without regard to case, and counting goes on past 2 and 3; a blank
// name gets the fallback; 70 letters are cut to 58 even when nothing is taken.
test.each([
  ['DARK', ['Dark', 'Dark 2', 'dark 3'], 'DARK 4'],
  ['  ', [], 'Custom theme'],
  ['x'.repeat(70), [], 'x'.repeat(58)],
])('the name "%s" beside %j becomes "%s"', (wanted, taken, expected) => {
  expect(
    uniqueThemeName(
      wanted,
      taken.map((name) => named(name)),
    ),
  ).toBe(expected)
})

test('an exported theme comes back as one of the user’s own, whatever it was', () => {
  // Both the id and the name are taken by the built-in theme itself, hence a new id and the number
  // 2.
  const read = parseThemeJson(themeExportJson(DARK_THEME), BUILT_IN_THEMES)
  expect(read).toMatchObject({ theme: { name: 'Dark 2', builtIn: false, id: expect.stringMatching(/^custom-/) } })
  // Written without the export wrapper, to show that a bare theme is read too and comes back
  // unchanged.
  const shared = withPrimary('#ff0000')
  expect(parseThemeJson(JSON.stringify({ ...shared, builtIn: false }), BUILT_IN_THEMES)).toEqual({
    theme: { ...shared, builtIn: false },
  })
  expect(duplicateTheme(DARK_THEME, [named('Dark copy')]).name).toBe('Dark copy 2')
  // Each run of other characters turns into one underscore: É, é and the exclamation mark are
  // replaced, while t, the space and the digits stay.
  expect(themeFileName(named('Été 2024!'))).toBe('_t_ 2024_.corvanetheme.json')
})

// The third case changes the format mark, so the wrapper is no longer opened and is itself judged
// as a theme. The last one begins like a proper rgb() colour, which the pattern for mixable
// colours lets through; a further check has to catch it.
test.each([
  ['a torn file', '{', /^The file is not valid JSON\.$/],
  ['something else', '{"a":1}', /^Not a valid Corvane theme \(/],
  ['another format', themeExportJson(DARK_THEME).replace('corvane-theme', 'other'), /^Not a valid Corvane theme \(/],
  [
    'a colour name in the palette',
    JSON.stringify(withPrimary('red')),
    /\(colors\.primary: use a hex, rgb\(\) or hsl\(\) colour\)\.$/,
  ],
  [
    'a style rule in a colour',
    JSON.stringify(withPrimary('rgb(1 2 3); } body { display: none')),
    /^Not a valid Corvane theme \(/,
  ],
])('%s is no theme', (_, text, error) => {
  // An exact match, so the result must not carry a theme beside the error.
  expect(parseThemeJson(text, BUILT_IN_THEMES)).toEqual({ error: expect.stringMatching(error) })
})

test('the editor names what is wrong, and lets plain style colours be', () => {
  const { colors, fonts, meter } = DARK_THEME
  // mute isn't among the colours that get mixed, so a plain colour name will do there.
  expect(validateTheme(named('Fine', { colors: { ...colors, mute: 'red' } }))).toEqual([])
  const problems = validateTheme(
    named('Wrong', { fonts: { ...fonts, baseSize: 40 }, meter: { ...meter, midThresholdDb: -6 } }),
  )
  // The whole list in its order: schema problems come before the one about the thresholds.
  expect(problems).toEqual([
    expect.stringMatching(/^fonts\.baseSize: /),
    'meter: the mid threshold must be below the high threshold',
  ])
})
