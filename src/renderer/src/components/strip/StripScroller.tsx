import { styled } from '@mui/material/styles'
import type { ReactNode, RefCallback } from 'react'
import { useSidewaysWheel } from '../gestures/useSidewaysWheel'

interface StripScrollerProps {
  /** Takes the area that the strips have, to measure it. */
  measure: RefCallback<HTMLDivElement>
  children: ReactNode
}

/** Strips side by side, in all the height that there is. They scroll sideways only. */
export function StripScroller({ measure, children }: StripScrollerProps) {
  const wheel = useSidewaysWheel<HTMLDivElement>()
  return (
    <Area ref={measure}>
      <Row ref={wheel}>{children}</Row>
    </Area>
  )
}

const Area = styled('div')({ flex: 1, minHeight: 0, position: 'relative' })

const Row = styled('div')({
  position: 'absolute',
  inset: 0,
  display: 'flex',
  overflow: 'auto hidden',
  scrollSnapType: 'x proximity',
  touchAction: 'pan-x',
})
