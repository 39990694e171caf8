import { type MouseEvent, type PointerEvent, type SyntheticEvent, useLayoutEffect, useRef } from 'react'
import { notify } from '../../services/notices'

/** A finger that was on its way when the page changed has come down by then. */
const LATE_MS = 1000

/**
 * A colleague may save a layout while somebody plays on it. Just after it, a press on what has got another place or task
 * does nothing: it would mute the church in place of the headset. Takes the identity of each widget by its id.
 */
export function useLatePresses(widgets: ReadonlyMap<string, string>) {
  const seen = useRef(widgets)
  const changed = useRef({ ids: new Set<string>(), at: Number.NEGATIVE_INFINITY })
  useLayoutEffect(() => {
    const ids = new Set([...widgets.keys()].filter((id) => widgets.get(id) !== seen.current.get(id)))
    seen.current = widgets
    if (ids.size > 0) changed.current = { ids, at: performance.now() }
  }, [widgets])

  const isRefused = useRef(false)
  const refuse = (event: SyntheticEvent) => {
    if (isRefused.current) event.stopPropagation()
  }
  return {
    onPointerDownCapture(event: PointerEvent) {
      const { ids, at } = changed.current
      const widget = event.target instanceof Element && event.target.closest<HTMLElement>('[data-widget-id]')
      isRefused.current = performance.now() - at < LATE_MS && Boolean(widget && ids.has(`${widget.dataset.widgetId}`))
      if (isRefused.current) notify('warning', 'This page has just been changed: look, and press again.')
      refuse(event)
    },
    onClickCapture(event: MouseEvent) {
      // The keyboard's own clicks follow no pointer that came too late.
      if (event.detail > 0) refuse(event)
    },
  }
}
