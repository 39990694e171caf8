import type { Widget } from '../../../../shared/schemas/layout'

interface OrderedWidget {
  widget: Widget
  /** The number of containers around it. */
  depth: number
  /** It is hidden itself, or lies in a hidden container. */
  effectivelyHidden: boolean
}

/**
 * The widgets as they are painted, each above the ones before it. A container is followed by what it holds, so `z` orders
 * the widgets of one container only. Imported layouts may name parents that are missing, or that hold each other: all
 * their widgets are painted nevertheless.
 */
export function orderWidgets(widgets: readonly Widget[]): OrderedWidget[] {
  const ids = new Set(widgets.map(({ id }) => id))
  const stack = [...widgets].sort((a, b) => a.z - b.z)
  const contents = new Map<string | undefined, Widget[]>()
  for (const widget of stack) {
    const { id, parentId } = widget
    const parent = parentId !== undefined && parentId !== id && ids.has(parentId) ? parentId : undefined
    const siblings = contents.get(parent)
    if (siblings) siblings.push(widget)
    else contents.set(parent, [widget])
  }

  const ordered = new Map<Widget, OrderedWidget>()
  function paint(widget: Widget, depth: number, isInHidden: boolean) {
    if (ordered.has(widget)) return
    const effectivelyHidden = isInHidden || widget.hidden
    ordered.set(widget, { widget, depth, effectivelyHidden })
    for (const inner of contents.get(widget.id) ?? []) paint(inner, depth + 1, effectivelyHidden)
  }
  for (const widget of contents.get(undefined) ?? []) paint(widget, 0, false)
  for (const widget of stack) paint(widget, 0, false)
  return [...ordered.values()]
}
