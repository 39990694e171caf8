import type { WidgetType } from '../../../../shared/schemas/layout'

/** What is dragged from the palette onto the canvas. */
export interface PaletteDragItem {
  widgetType: WidgetType
}

export const PALETTE_ITEM = 'corvane-layout-widget'
