/*
 * Draws a fixed row of bars as an SVG stretched to its parent, with no live data.
 */
import { useTheme } from '@mui/material/styles'

/**
 * The last bar runs from 311 to 319, inside the 320 wide viewBox.
 */
const BARS = Array.from({ length: 32 }, (_, at) => ({
  x: 10 * at + 1,
  height: 30 + 45 * Math.abs(Math.sin(0.45 * at)) * (1 - at / 48),
}))

/** The picture of a spectrum. */
export function StaticRta() {
  const { primary } = useTheme().palette
  return (
    <svg
      aria-hidden
      viewBox="0 0 320 100"
      preserveAspectRatio="none"
      fill={primary.main}
      opacity={0.6}
      style={{ display: 'block', width: '100%', height: '100%' }}
    >
      {BARS.map(({ x, height }) => (
        <rect key={x} x={x} y={100 - height} width={8} height={height} />
      ))}
    </svg>
  )
}
