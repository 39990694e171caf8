import type { WidgetOf, WidgetType } from '../../../../shared/schemas/layout'

/** In "run" a widget is live. In "design" it is a picture: it writes nothing and starts no drawing loop. */
export type WidgetMode = 'run' | 'design'

export interface WidgetRenderProps<Type extends WidgetType> {
  widget: WidgetOf<Type>
  mode: WidgetMode
  /** The size of a grid cell on this screen, in pixels with fractions. */
  cell: number
  /** Of the widget's box, in pixels. */
  width: number
  height: number
}
