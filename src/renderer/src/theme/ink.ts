import type { Theme } from '@mui/material/styles'

/**
 * A signal colour of the palette, such as "warning.main", as the colour of a text. They are made to shine in
 * the dark: on a light surface their darker shade can be read.
 */
export const ink = (color: string) => (theme: Theme) =>
  theme.palette.mode === 'light' ? color.replace('.main', '.dark') : color

/** Print on the background of the meters, which may be dark or light whatever the theme itself is. */
export const METER_INK = '#8a94a3'
