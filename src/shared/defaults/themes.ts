/*
 * Holds the two built-in themes and the list that offers them. The dark theme is written out in
 * full, and the light one is spread from it and replaces what differs. A changed dark value
 * therefore shows in the light theme too, unless that one sets its own.
 */
import type { ThemeDefinition } from '../schemas/theme'

/**
 * Both themes refer to this same array, so a change here reaches both.
 */
export const WING_STRIP_PALETTE = [
  '#2f6fdb', // blue-grey
  '#3b8be8', // light blue
  '#1f4fbf', // blue
  '#7b3fe4', // purple
  '#c23fd0', // pink
  '#e04662', // red
  '#f07a2d', // orange
  '#e5c02a', // yellow
  '#6fcf3a', // green
  '#2fb67a', // teal
  '#28b4c8', // cyan
  '#9aa3ad', // grey
]

export const DARK_THEME: ThemeDefinition = {
  schemaVersion: 1,
  id: 'builtin-dark',
  name: 'Dark',
  base: 'dark',
  builtIn: true,
  colors: {
    primary: '#3d9cff',
    secondary: '#9c7bff',
    text: '#e8ecf1',
    textMuted: '#8a94a3',
    border: '#2a313b',
    danger: '#ff4d5e',
    warning: '#ffb020',
    success: '#35c46a',
    mute: '#e5323f',
    solo: '#f5c518',
    select: '#3d9cff',
    sendsOnFader: '#b14dff',
  },
  backgrounds: {
    app: '#0d1014',
    surface: '#151a20',
    surfaceRaised: '#1d242c',
    strip: '#171c22',
    stripSelected: '#1f2a38',
    designerGrid: '#20262e',
  },
  fonts: {
    ui: '"Inter", system-ui, sans-serif',
    mono: '"Roboto Mono", ui-monospace, monospace',
    baseSize: 14,
  },
  meter: {
    background: '#0a0c0f',
    low: '#2ecc71',
    mid: '#f1c40f',
    high: '#e67e22',
    clip: '#ff2d3d',
    gainReduction: '#ff9f1a',
    midThresholdDb: -18,
    highThresholdDb: -6,
    peakHoldMs: 1500,
  },
  buttons: {
    radius: 6,
    minTouchSize: 44,
    muteOn: '#e5323f',
    muteOff: '#2a313b',
    soloOn: '#f5c518',
    soloOff: '#2a313b',
  },
  stripPalette: WING_STRIP_PALETTE,
}

/**
 * A spread copies one level deep, so colors, meter and buttons each spread the dark group again:
 * without that, naming a new primary would drop danger, mute and the rest. The backgrounds are
 * replaced as a whole, and fonts stay the dark theme's own object.
 */
export const LIGHT_THEME: ThemeDefinition = {
  ...DARK_THEME,
  id: 'builtin-light',
  name: 'Light',
  base: 'light',
  colors: {
    ...DARK_THEME.colors,
    primary: '#0f6fdc',
    text: '#141a21',
    textMuted: '#5b6573',
    border: '#cfd6de',
  },
  backgrounds: {
    app: '#eef1f5',
    surface: '#ffffff',
    surfaceRaised: '#f6f8fa',
    strip: '#ffffff',
    stripSelected: '#dbe9fb',
    designerGrid: '#e3e8ee',
  },
  meter: { ...DARK_THEME.meter, background: '#1a1f26' },
  buttons: { ...DARK_THEME.buttons, muteOff: '#dde3ea', soloOff: '#dde3ea' },
}

/**
 * New profiles copy this list and select the dark theme by its id, so that theme has to stay in
 * it.
 */
export const BUILT_IN_THEMES: readonly ThemeDefinition[] = [DARK_THEME, LIGHT_THEME]
