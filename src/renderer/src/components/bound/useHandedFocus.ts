import { type RefCallback, useCallback, useRef } from 'react'

/**
 * For a control that another takes the place of, under a new React `key`, when it gets another parameter: the keyboard
 * stays where it was. A key that is held down meanwhile does nothing to the next parameter.
 */
export function useHandedFocus<T extends HTMLElement>(): RefCallback<T> {
  const hadFocus = useRef(false)
  return useCallback((control: T) => {
    if (hadFocus.current) {
      control.focus({ preventScroll: true })
      ignoreHeldKey(control)
    }
    return () => {
      hadFocus.current = document.activeElement === control
    }
  }, [])
}

function ignoreHeldKey(control: HTMLElement) {
  const pressedAnew = new AbortController()
  control.addEventListener(
    'keydown',
    (event) => {
      if (!event.repeat) return pressedAnew.abort()
      event.preventDefault()
      event.stopPropagation()
    },
    { capture: true, signal: pressedAnew.signal },
  )
}
