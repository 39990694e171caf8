import { styled, useTheme } from '@mui/material/styles'
import type { ReactNode } from 'react'
import { useFaderHeight } from '../gestures/useFaderHeight'
import { useSidewaysWheel } from '../gestures/useSidewaysWheel'

/** What a strip has above and below its fader, in pixels: its name, its level and its keys of the theme's size. */
const restOf = (keyPx: number) => 162 + 2 * Math.max(keyPx, 44)

/** Strips side by side, with faders as long as the window allows. They scroll sideways only. */
export function StripScroller({ children }: { children: (faderHeight: number) => ReactNode }) {
  const rest = restOf(useTheme().wing.buttons.minTouchSize)
  const [measure, faderHeight] = useFaderHeight<HTMLDivElement>({ besides: rest, atFirst: 320 })
  const wheel = useSidewaysWheel<HTMLDivElement>()
  return (
    // In a window that is lower still, the page scrolls: no key is out of reach.
    <Area ref={measure} style={{ minHeight: rest + 160 }}>
      <Row ref={wheel}>{children(faderHeight)}</Row>
    </Area>
  )
}

const Area = styled('div')({ flex: 1, position: 'relative' })

const Row = styled('div')({
  position: 'absolute',
  inset: 0,
  display: 'flex',
  overflow: 'auto hidden',
  scrollSnapType: 'x proximity',
  touchAction: 'pan-x',
})
