/*
 * Draws a button that opens another page of the layout or a screen of the app, depending on the
 * kind of its target.
 */
import { isRoute } from '../../../utils/screens'
import { LayoutButton } from '../LayoutButton'
import { useLayoutRuntime } from '../layoutRuntime'
import { useOpenRoute } from '../widgetActions'
import type { WidgetRenderProps } from '../widgetProps'

export function NavButtonWidget({ widget, mode, cell, height }: WidgetRenderProps<'navButton'>) {
  const { label, target, style } = widget
  // Compared with the target, so that a button leading to the current page is lit; one that leads
  // to a route never is.
  const { pageId, navigatePage } = useLayoutRuntime()
  const openRoute = useOpenRoute()
  return (
    <LayoutButton
      label={label}
      aria-label={widget.name || label}
      active={target.kind === 'page' && target.pageId === pageId}
      disabled={target.kind === 'page' ? target.pageId === '' : !isRoute(target.route)}
      mode={mode}
      cell={cell}
      height={height}
      style={style}
      onClick={() => (target.kind === 'page' ? navigatePage(target.pageId) : openRoute(target.route))}
    />
  )
}
