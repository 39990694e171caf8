import useLazyRipple from '@mui/material/useLazyRipple'
import { useLayoutEffect } from 'react'

/**
 * Takes the press animation out of every button. Switched off in the theme alone, each button still keeps
 * its releases and blurs for an animation that never comes, and with them the dialogs that they point at.
 */
export function RippleOff() {
  const ripple = useLazyRipple()
  useLayoutEffect(() => {
    Object.assign(Object.getPrototypeOf(ripple), { start: ignore, stop: ignore, pulsate: ignore })
  }, [ripple])
  return null
}

const ignore = () => undefined
