import Fullscreen from '@mui/icons-material/Fullscreen'
import FullscreenExit from '@mui/icons-material/FullscreenExit'
import { useEffect, useEffectEvent } from 'react'
import { IconAction } from '../controls/IconAction'
import { useFullScreen } from './useFullScreen'

/** `size` in px. */
export function FullScreenButton({ size = 40 }: { size?: number }) {
  const { supported, on, toggle } = useFullScreen()
  useFreeEscape(supported && on, toggle)
  if (!supported) return null
  return (
    <IconAction
      label={on ? 'Exit full screen' : 'Full screen'}
      icon={on ? <FullscreenExit /> : <Fullscreen />}
      aria-pressed={on}
      onClick={toggle}
      sx={{ width: size, height: size, color: 'text.secondary' }}
    />
  )
}

/** Calls on an Escape that nothing else on the page has a use for. */
function useFreeEscape(watching: boolean, onEscape: () => void): void {
  const leave = useEffectEvent(onEscape)
  useEffect(() => {
    if (!watching) return undefined
    const listen = (event: KeyboardEvent) => {
      // Handlers that were registered later still have their turn.
      if (event.key === 'Escape') setTimeout(() => isTaken(event) || leave())
    }
    window.addEventListener('keydown', listen)
    return () => window.removeEventListener('keydown', listen)
  }, [watching])
}

function isTaken(event: KeyboardEvent): boolean {
  if (event.defaultPrevented) return true
  if (event.target instanceof Element && event.target.matches(':read-write, select')) return true
  // No listbox among these: some pages always show one, and Escape would never leave the full screen there.
  return document.querySelector('[role=dialog], [role=menu], .MuiModal-root, .MuiAutocomplete-popper') !== null
}
