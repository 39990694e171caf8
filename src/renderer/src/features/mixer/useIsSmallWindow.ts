import useMediaQuery from '@mui/material/useMediaQuery'
import { useState } from 'react'
import { SMALL_WINDOW } from '../../theme/windowSizes'

/**
 * Stays as it is while somebody types. The keyboard of an old tablet makes the window small, and the field for a scene's
 * name would go with the bar that it belongs to.
 */
export function useIsSmallWindow(): boolean {
  const isSmall = useMediaQuery(SMALL_WINDOW)
  const [shown, setShown] = useState(isSmall)
  const isTyping = document.activeElement?.matches('input, textarea') ?? false
  if (shown !== isSmall && !isTyping) setShown(isSmall)
  return shown
}
