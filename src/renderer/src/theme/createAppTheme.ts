import { createTheme, decomposeColor, type Theme } from '@mui/material/styles'
import type { ThemeDefinition } from '../../../shared/schemas/theme'
import { clamp } from '../../../shared/utils/faderLaw'
import { legible } from './ink'
import { openingPress } from './openingPress'
import { typedNames } from './typedNames'

declare module '@mui/material/styles' {
  interface Theme {
    /** The record that the theme was made from: meter, mute and strip colours come from here. */
    wing: ThemeDefinition
  }
  interface ThemeOptions {
    wing?: ThemeDefinition
  }
}

/** For the entries of lists, which are lower under a mouse: more of them are in sight. */
const FINGER_HIGH = { '@media (pointer: coarse)': { minHeight: 44 } }

/** Throws when the record holds a value that pages could not be drawn with. */
export function createAppTheme(def: ThemeDefinition): Theme {
  refuseUnusable(def)
  const { colors, backgrounds, fonts, buttons } = def
  return createTheme({
    wing: def,
    palette: {
      mode: def.base,
      // Print on a colour can be read; the library's own limit of 3 is for large letters.
      contrastThreshold: 4.5,
      primary: { main: colors.primary },
      secondary: { main: colors.secondary },
      error: { main: colors.danger },
      warning: { main: colors.warning },
      success: { main: colors.success },
      text: { primary: colors.text, secondary: colors.textMuted },
      divider: colors.border,
      background: { default: backgrounds.app, paper: backgrounds.surface },
    },
    typography: {
      fontFamily: fonts.ui,
      fontSize: fonts.baseSize,
      button: { textTransform: 'none', fontWeight: 600 },
    },
    shape: { borderRadius: buttons.radius },
    components: {
      MuiCssBaseline: { styleOverrides: pageStyles(def) },
      MuiButtonBase: {
        defaultProps: { disableRipple: true },
        // Without the ripple nothing else shows where the keyboard is.
        styleOverrides: {
          root: { '&.Mui-focusVisible': { outline: `2px solid ${colors.primary}`, outlineOffset: -2 } },
        },
      },
      MuiButton: {
        defaultProps: { size: 'large' },
        styleOverrides: {
          // On its own colour the outline would not be seen.
          contained: { '&.Mui-focusVisible': { outlineOffset: 2 } },
          root: {
            minHeight: 36,
            '@media (pointer: coarse)': { minHeight: 40 },
            variants: (['secondary', 'danger', 'warning', 'success'] as const).map((signal) => ({
              props: { color: signal === 'danger' ? 'error' : signal },
              style: {
                '--variant-textColor': legible(colors[signal], def.base),
                '--variant-outlinedColor': legible(colors[signal], def.base),
              },
            })),
          },
        },
      },
      MuiTextField: { defaultProps: { size: 'small' } },
      MuiAutocomplete: {
        defaultProps: { size: 'small' },
        styleOverrides: {
          listbox: ({ theme }) => ({
            '& .MuiAutocomplete-option': FINGER_HIGH,
            // What Enter takes is marked after typing too, and not only after an arrow key.
            '& .MuiAutocomplete-option.Mui-focused': { backgroundColor: theme.palette.action.focus },
          }),
        },
      },
      // Its cross is the library's smallest button.
      MuiAlert: {
        styleOverrides: {
          action: { '@media (pointer: coarse)': { '& > .MuiIconButton-root': { width: 40, height: 40 } } },
        },
      },
      MuiMenuItem: { styleOverrides: { root: FINGER_HIGH } },
      MuiToggleButton: { styleOverrides: { sizeMedium: { minHeight: 44, paddingBlock: 0 } } },
      // As high as the lists beside them, and as a finger needs them.
      MuiOutlinedInput: {
        styleOverrides: {
          root: { minHeight: 44 },
          // Older Safaris draw a field of their own into ours.
          input: { '&[type=search]': { appearance: 'none' } },
        },
      },
      MuiInputLabel: {
        styleOverrides: {
          outlined: { '&.MuiInputLabel-sizeSmall:not(.MuiInputLabel-shrink)': { transform: 'translate(14px, 11px)' } },
        },
      },
      // While it fades, a list that was closed would still take the click that was meant for what lies below.
      MuiModal: {
        styleOverrides: {
          root: ({ ownerState: { open } }) => !open && { '& > :not(.MuiBackdrop-root)': { pointerEvents: 'none' } },
        },
      },
      MuiMenuList: { defaultProps: { ...typedNames, ...openingPress } },
      // Names can be long, and without a space.
      MuiDialog: { styleOverrides: { paper: { overflowWrap: 'break-word' } } },
      // In line with what stands above them.
      MuiDialogActions: { styleOverrides: { root: { padding: '8px 24px 20px' } } },
      MuiSlider: {
        styleOverrides: {
          thumb: {
            '&.Mui-focusVisible': { boxShadow: `0 0 0 3px ${backgrounds.surface}, 0 0 0 5px ${colors.primary}` },
          },
        },
      },
      MuiTooltip: { defaultProps: { enterDelay: 600, disableInteractive: true } },
      // Otherwise the dark mode tints surfaces by their elevation.
      MuiPaper: { styleOverrides: { root: { backgroundImage: 'none' } } },
    },
  })
}

/** The theme's colour for a colour number of the console, 1 to 12. */
export function stripColor(def: ThemeDefinition, index: number): string {
  return def.stripPalette[clamp(index, 1, 12) - 1] ?? def.colors.primary
}

const pageStyles = ({ base, colors, backgrounds, fonts, buttons }: ThemeDefinition) => ({
  ':root': {
    // What the browser draws itself: without it an iPad marks the place in a list in black on black.
    colorScheme: base,
    '--cv-mono': fonts.mono,
    '--cv-mute': colors.mute,
    '--cv-solo': colors.solo,
    '--cv-select': colors.select,
    '--cv-sof': colors.sendsOnFader,
    '--cv-strip-bg': backgrounds.strip,
    '--cv-strip-selected': backgrounds.stripSelected,
    '--cv-surface-raised': backgrounds.surfaceRaised,
    '--cv-touch': `${buttons.minTouchSize}px`,
  },
  'html, body, #root': { height: '100%', overscrollBehavior: 'none' },
  body: {
    userSelect: 'none',
    WebkitUserSelect: 'none',
    WebkitTapHighlightColor: 'transparent',
    // A finger that rests on a link would open an iPad's preview of it.
    WebkitTouchCallout: 'none',
    // No zoom: two hands on two faders would cause it, and with a double tap's each tap would answer only after a wait.
    touchAction: 'pan-x pan-y',
  },
  // On every element: the two fingers may land on faders alone.
  'body[data-zoomed], body[data-zoomed] *': { touchAction: 'pan-x pan-y pinch-zoom !important' },
  // Pages for reading. Apart from the rule before it, which older browsers would ignore with this one.
  'body:has([data-reading])': { touchAction: 'pan-x pan-y pinch-zoom' },
  // Older Safaris keep a distance around each button, and put what is in it to one side.
  button: { margin: 0, alignItems: 'normal' },
  '::-webkit-scrollbar': { width: 10, height: 10 },
  '::-webkit-scrollbar-thumb': { background: colors.border, borderRadius: 5 },
  // The corner where two bars meet is white otherwise.
  '::-webkit-scrollbar-corner': { background: 'transparent' },
  // Firefox colours its scroll bars by this property alone; other browsers would ignore the three rules above for it.
  '@supports (-moz-appearance: none)': { ':root': { scrollbarColor: `${colors.border} transparent` } },
})

function refuseUnusable({ id, name, ...def }: ThemeDefinition): void {
  // Themes are imported from files, and their texts end up in style sheets.
  for (const text of texts(def)) {
    if (/[;{}]/.test(text)) throw new Error(`Theme "${name}" (${id}) holds a value that is no style: ${text}`)
  }
  // Controls mix these with others. One that can't be mixed would throw there, and take the page with it.
  const { text, textMuted, border } = def.colors
  for (const color of [text, textMuted, border, def.backgrounds.app, def.backgrounds.surface]) decomposeColor(color)
}

const texts = (value: unknown): string[] => {
  if (typeof value === 'string') return [value]
  return typeof value === 'object' && value !== null ? Object.values(value).flatMap(texts) : []
}
