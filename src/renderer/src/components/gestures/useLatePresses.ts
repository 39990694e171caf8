import { type MouseEvent, type PointerEvent, type SyntheticEvent, useLayoutEffect, useRef } from 'react'
import { notify } from '../../services/notices'

/** A finger that was on its way when the page changed has come down by then. */
const LATE_MS = 1000

/**
 * A colleague may save a layout, or the mixer's own buttons, while somebody plays on them. Just after it, a press on what
 * has got another place or task does nothing: it would mute the church in place of the headset. Takes the identity of each
 * control by its `data-press-id`. Whoever changes them himself knows what he presses next.
 */
export function useLatePresses(controls: ReadonlyMap<string, string>, { isByOwnHand = false } = {}) {
  const seen = useRef(controls)
  const changed = useRef({ ids: new Set<string>(), at: Number.NEGATIVE_INFINITY })
  useLayoutEffect(() => {
    const ids = new Set([...controls.keys()].filter((id) => controls.get(id) !== seen.current.get(id)))
    seen.current = controls
    if (ids.size > 0 && !isByOwnHand) changed.current = { ids, at: performance.now() }
  }, [controls, isByOwnHand])

  const isRefused = useRef(false)
  const refuse = (event: SyntheticEvent) => {
    if (isRefused.current) event.stopPropagation()
  }
  return {
    onPointerDownCapture(event: PointerEvent) {
      const { ids, at } = changed.current
      const control = event.target instanceof Element && event.target.closest<HTMLElement>('[data-press-id]')
      isRefused.current = performance.now() - at < LATE_MS && Boolean(control && ids.has(`${control.dataset.pressId}`))
      if (isRefused.current) notify('warning', 'This page has just been changed: look, and press again.')
      refuse(event)
    },
    onClickCapture(event: MouseEvent) {
      // The keyboard's own clicks follow no pointer that came too late.
      if (event.detail > 0) refuse(event)
    },
  }
}
