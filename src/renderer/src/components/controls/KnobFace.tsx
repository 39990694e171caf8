/*
 * Draws a knob as an SVG from its position alone and keeps no state. The position becomes one
 * angle, which sets both the pointer and the moving end of the coloured arc over its track.
 */
import { useTheme } from '@mui/material/styles'
import { arcPath, END_ANGLE, knobAngle, pointAt, START_ANGLE } from './knobGeometry'

interface KnobFaceProps {
  size: number
  /** From 0 to 1. */
  position: number
  bipolar: boolean
}

const ARC_PX = 4

/** A disc with a pointer, in an arc that shows the value. */
export function KnobFace({ size, position, bipolar }: KnobFaceProps) {
  const { palette } = useTheme()
  const center = size / 2
  // Half of the arc's 4 px stroke lies outside the radius, which leaves 2 px to the edge.
  const radius = center - 4
  const angle = knobAngle(position)
  // Sorted, because a bipolar arc can lie on either side of 0: an angle of -60 gives -60 to 0.
  const from = Math.min(bipolar ? 0 : START_ANGLE, angle)
  const to = Math.max(bipolar ? 0 : START_ANGLE, angle)
  const tip = pointAt(center, radius - 10, angle)
  return (
    <svg width={size} height={size} aria-hidden fill="none" strokeLinecap="round">
      <path d={arcPath(center, radius, START_ANGLE, END_ANGLE)} stroke={palette.divider} strokeWidth={ARC_PX} />
      {to - from > 0.5 && (
        <path d={arcPath(center, radius, from, to)} stroke={palette.primary.main} strokeWidth={ARC_PX} />
      )}
      <circle cx={center} cy={center} r={radius - 7} fill={palette.background.paper} stroke={palette.divider} />
      <line x1={center} y1={center} x2={tip.x} y2={tip.y} stroke={palette.text.primary} strokeWidth={3} />
    </svg>
  )
}
