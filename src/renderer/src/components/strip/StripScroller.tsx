import { useTheme } from '@mui/material/styles'
import type { ReactNode } from 'react'
import { useFaderHeight } from '../gestures/useFaderHeight'
import { useSidewaysWheel } from '../gestures/useSidewaysWheel'
import { StripRow } from './StripRow'

/** What a strip has above and below its fader, in pixels: its name, its level and its keys of the theme's size. */
const restOf = (keyPx: number) => 162 + 2 * Math.max(keyPx, 44)

/** Strips side by side, with faders as long as the window allows. */
export function StripScroller({ children }: { children: (faderHeight: number) => ReactNode }) {
  const rest = restOf(useTheme().wing.buttons.minTouchSize)
  const [measure, faderHeight] = useFaderHeight<HTMLDivElement>({ besides: rest, atFirst: 320 })
  const wheel = useSidewaysWheel<HTMLDivElement>()
  return (
    <StripRow room={measure} scroller={wheel} minHeight={rest + 160}>
      {children(faderHeight)}
    </StripRow>
  )
}
