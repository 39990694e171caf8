import type { CSSProperties } from 'react'
import type { WidgetStyle } from '../../../../shared/schemas/layout'

// Sizes in a layout are meant for a cell of 24 pixels and grow with the cell, so that a page keeps its look on any
// screen. Colours and fonts come from imported files: they go into single properties of an element's own style, where
// a text that is no colour does nothing.

export const REFERENCE_CELL = 24
const DEFAULT_FONT_SIZE = 14

const LINE_HEIGHT = 1.35

const MIN_FONT_PX = 6
const MIN_BORDER_PX = 1

export const scaled = (px: number, cell: number): number => (px * cell) / REFERENCE_CELL

export const fontSizeFor = (style: WidgetStyle, cell: number, fallback = DEFAULT_FONT_SIZE): number =>
  Math.max(MIN_FONT_PX, scaled(style.fontSize ?? fallback, cell))

/** The style with letters that are no higher than the widget: larger ones would be cut, or lie on its neighbours. */
export function fittingStyle(style: WidgetStyle, rows: number): WidgetStyle {
  const highest = (rows * REFERENCE_CELL) / LINE_HEIGHT
  return style.fontSize !== undefined && style.fontSize > highest ? { ...style, fontSize: highest } : style
}

export const textStyle = (style: WidgetStyle, cell: number, fallbackSize = DEFAULT_FONT_SIZE): CSSProperties => ({
  fontFamily: style.fontFamily || undefined,
  fontSize: fontSizeFor(style, cell, fallbackSize),
  fontWeight: style.fontWeight,
  textAlign: style.textAlign,
  color: style.foreground,
})

/** What a kind of widget shows where its style says nothing. */
type SurfaceDefaults = Pick<WidgetStyle, 'background' | 'borderColor' | 'borderWidth' | 'borderRadius'>

export function surfaceStyle(style: WidgetStyle, cell: number, defaults: SurfaceDefaults = {}): CSSProperties {
  const borderWidth = style.borderWidth ?? defaults.borderWidth ?? 0
  const borderColor = style.borderColor ?? defaults.borderColor
  return {
    background: style.background ?? defaults.background,
    borderRadius: scaled(style.borderRadius ?? defaults.borderRadius ?? 0, cell),
    ...(borderWidth > 0 && borderColor !== undefined
      ? { borderStyle: 'solid', borderWidth: Math.max(MIN_BORDER_PX, scaled(borderWidth, cell)), borderColor }
      : { borderStyle: 'none' }),
  }
}

export function justifyFor(textAlign: WidgetStyle['textAlign']): 'flex-start' | 'center' | 'flex-end' {
  if (textAlign === 'left') return 'flex-start'
  return textAlign === 'right' ? 'flex-end' : 'center'
}
