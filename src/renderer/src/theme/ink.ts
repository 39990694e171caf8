import { darken, type Theme } from '@mui/material/styles'

type Signal = 'secondary' | 'info' | 'success' | 'warning' | 'error'

/** Signal colours are made to shine in the dark: as a text on a light surface, only a darker shade can be read. */
export const legible = (color: string, mode: Theme['palette']['mode']): string =>
  mode === 'light' ? darken(color, 0.45) : color

/** A colour of the palette, such as "warning.main", as the colour of a text. */
export const ink =
  (color: string) =>
  ({ palette }: Theme) =>
    color.endsWith('.main') ? legible(palette[color.slice(0, -5) as Signal].main, palette.mode) : color

/** Print on the background of the meters, which may be dark or light whatever the theme itself is. */
export const METER_INK = '#8a94a3'
