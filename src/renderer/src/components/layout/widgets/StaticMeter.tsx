import { useTheme } from '@mui/material/styles'

export interface StaticMeterProps {
  orientation: 'vertical' | 'horizontal'
  /** Pixels, or any CSS length. */
  thickness: number | string
  length: number | string
}

/** The picture of a meter: a page that is being designed may have hundreds of them. */
export function StaticMeter({ orientation, thickness, length }: StaticMeterProps) {
  const { low, background } = useTheme().wing.meter
  const [width, height] = orientation === 'vertical' ? [thickness, length] : [length, thickness]
  const direction = orientation === 'vertical' ? 'to top' : 'to right'
  return (
    <div
      aria-hidden
      style={{
        flexShrink: 0,
        width,
        height,
        borderRadius: 2,
        opacity: 0.8,
        background: `linear-gradient(${direction}, ${low} 45%, ${background} 45%)`,
      }}
    />
  )
}
