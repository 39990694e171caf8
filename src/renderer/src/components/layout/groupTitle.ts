/*
 * Sizes the titles of containers and lists the titled ones with the area that their title covers.
 */
import type { Widget, WidgetStyle } from '../../../../shared/schemas/layout'
import type { TitledGroup } from '../../state/placement'
import { fontSizeFor, REFERENCE_CELL } from './widgetStyle'

const FONT_PX = 12
const LINE = 1.9

export const titleFont = (style: WidgetStyle, cell: number): number => fontSizeFor(style, cell, FONT_PX)
export const titleHeight = (style: WidgetStyle, cell: number): number => LINE * titleFont(style, cell)

export const titledGroups = (widgets: readonly Widget[]): TitledGroup[] =>
  widgets.flatMap((widget) => {
    if (widget.type !== 'container' || !widget.title) return []
    const { rect, style } = widget
    // Rounded up to whole rows: a title 1.2 cells high takes 2. The fixed reference cell keeps
    // this independent of the screen.
    const rows = Math.ceil(titleHeight(style, REFERENCE_CELL) / REFERENCE_CELL)
    return [{ rect, title: { ...rect, h: rows } }]
  })
