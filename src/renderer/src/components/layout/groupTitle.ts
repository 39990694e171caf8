import type { Rect, WidgetOf, WidgetStyle } from '../../../../shared/schemas/layout'
import { fontSizeFor, REFERENCE_CELL } from './widgetStyle'

const FONT_PX = 12
const LINE = 1.9

export const titleFont = (style: WidgetStyle, cell: number): number => fontSizeFor(style, cell, FONT_PX)
export const titleHeight = (style: WidgetStyle, cell: number): number => LINE * titleFont(style, cell)

/** The cells that a group's title covers. */
export function titleRect({ title, rect, style }: WidgetOf<'container'>): Rect | undefined {
  return title ? { ...rect, h: Math.ceil(titleHeight(style, REFERENCE_CELL) / REFERENCE_CELL) } : undefined
}
