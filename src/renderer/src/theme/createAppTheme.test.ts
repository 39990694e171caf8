/*
 * Builds themes from the shared dark and light records, and checks the palette, the refusals and
 * the lookup of strip colours.
 */
import { expect, test } from 'vitest'
import { DARK_THEME, LIGHT_THEME } from '../../../shared/defaults/themes'
import type { ThemeDefinition } from '../../../shared/schemas/theme'
import { createAppTheme, stripColor } from './createAppTheme'

test('a theme carries its record and the console’s colours', () => {
  const theme = createAppTheme(DARK_THEME)
  expect(theme.wing).toEqual(DARK_THEME)
  expect(theme.palette).toMatchObject({
    mode: 'dark',
    primary: { main: '#3d9cff' },
    background: { default: '#0d1014', paper: '#151a20' },
  })
  // Braces and a semicolon pass here because `id` and `name` are left out of the search for style
  // characters.
  expect(createAppTheme({ ...LIGHT_THEME, name: 'Day {1}; matinee' }).palette.mode).toBe('light')
})

// The main colour gets past `refuseUnusable` and throws inside `createTheme`; the text colour
// throws in `decomposeColor`, the last two at their semicolon.
test.each<[string, Partial<ThemeDefinition>]>([
  ['a main colour that is none', { colors: { ...DARK_THEME.colors, primary: 'blueish' } }],
  ['a text colour that is none', { colors: { ...DARK_THEME.colors, text: 'blueish' } }],
  ['a style of its own', { colors: { ...DARK_THEME.colors, mute: 'red; } body { display: none' } }],
  ['a style in its fonts', { fonts: { ...DARK_THEME.fonts, mono: 'x; background: url(http://elsewhere)' } }],
])('a theme with %s is refused', (_, part) => {
  expect(() => createAppTheme({ ...DARK_THEME, ...part })).toThrow()
})

test.each([
  [1, 0],
  [12, 11],
  [0, 0],
  [13, 11],
])('colour number %d is entry %d of the palette', (index, entry) => {
  expect(stripColor(DARK_THEME, index)).toBe(DARK_THEME.stripPalette[entry])
  // 2.5 is within 1 to 12, but entry 1.5 doesn't exist, so the primary colour steps in.
  expect(stripColor(DARK_THEME, 2.5)).toBe(DARK_THEME.colors.primary)
})
