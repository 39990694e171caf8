import { useTheme } from '@mui/material/styles'
import type { ReactNode } from 'react'
import { clamp } from '../../../../shared/utils/faderLaw'
import { useElementSize } from '../gestures/useElementSize'
import { useSidewaysWheel } from '../gestures/useSidewaysWheel'
import { StripRow } from './StripRow'

/** What a strip has besides its fader, in pixels: name, level, why it is silent, and keys of the theme's size. */
const restOf = (keyPx: number) => 168 + 2 * Math.max(keyPx, 44)
/** A low strip has only its name above its fader, and all else beside it. */
const LOW_REST_PX = 88
const FADER_PX = { least: 160, low: 110, most: 760 }

interface StripRoom {
  faderHeight: number
  /** Too low for keys under the faders: they stand beside them. */
  isLow: boolean
  /** Of all strips together. */
  width: number
}

/** Strips side by side, with faders as long as the window allows. */
export function StripScroller({ children }: { children: (room: StripRoom) => ReactNode }) {
  const rest = restOf(useTheme().wing.buttons.minTouchSize)
  const [measure, { height, width }] = useElementSize<HTMLDivElement>()
  const isLow = height > 0 && height < rest + FADER_PX.least
  const faderHeight = clamp(height - (isLow ? LOW_REST_PX : rest), FADER_PX.low, FADER_PX.most)
  const wheel = useSidewaysWheel<HTMLDivElement>()
  return (
    <StripRow room={measure} scroller={wheel} minHeight={LOW_REST_PX + FADER_PX.low}>
      {height > 0 && children({ faderHeight, isLow, width })}
    </StripRow>
  )
}
