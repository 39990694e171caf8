import { useTheme } from '@mui/material/styles'
import { memo, useId } from 'react'
import { knobAngle, pointAt } from './knobGeometry'

interface HardwareKnobFaceProps extends PrintProps {
  /** From 0 to 1. */
  position: number
}

interface PrintProps {
  size: number
  /** The colour of the cap. */
  cap: string
  /** Printed at equal distances, but for a 0 between the ends. */
  scale?: readonly string[]
  /** Where 0 stands on the travel, from 0 to 1. */
  zeroAt?: number | undefined
}

const TICKS = Array.from({ length: 11 }, (_, i) => knobAngle(i / 10))

/** The whole drawing's side, with room for the print round the knob. */
export const hardwareBoxPx = (size: number, scale?: readonly string[]): number => size + 2 * (scale ? 26 : 8)

/** A coloured cap with a pointer, as on a device's front panel. */
export function HardwareKnobFace({ position, ...print }: HardwareKnobFaceProps) {
  const { size, scale } = print
  const boxPx = hardwareBoxPx(size, scale)
  const center = boxPx / 2
  const angle = knobAngle(position)
  const from = pointAt(center, size / 2 - 22, angle)
  const to = pointAt(center, size / 2 - 5, angle)
  return (
    <svg width={boxPx} height={boxPx} aria-hidden>
      <Print {...print} />
      <line x1={from.x} y1={from.y} x2={to.x} y2={to.y} stroke="#fff" strokeWidth={3} strokeLinecap="round" />
    </svg>
  )
}

/** All that stands still while the knob turns. */
const Print = memo(({ size, cap, scale, zeroAt = 0.5 }: PrintProps) => {
  const { palette } = useTheme()
  const light = useId()
  const center = hardwareBoxPx(size, scale) / 2
  return (
    <>
      {TICKS.map((angle) => {
        const from = pointAt(center, size / 2 - 1, angle)
        const to = pointAt(center, size / 2 + 3, angle)
        const line = { x1: from.x, y1: from.y, x2: to.x, y2: to.y }
        return <line key={angle} {...line} stroke={palette.text.secondary} strokeWidth={1.2} />
      })}
      {scale?.map((text, i) => {
        const isZero = text === '0' && i > 0 && i < scale.length - 1
        // It would be printed over the end of the range.
        if (isZero && Math.min(zeroAt, 1 - zeroAt) < 0.12) return null
        const at = isZero || scale.length === 1 ? zeroAt : i / (scale.length - 1)
        const place = pointAt(center, size / 2 + 12, knobAngle(at))
        return (
          <text
            key={text}
            {...place}
            textAnchor="middle"
            dominantBaseline="central"
            fill={palette.text.secondary}
            style={{ font: '9px var(--cv-mono)' }}
          >
            {text}
          </text>
        )
      })}
      <circle
        cx={center}
        cy={center}
        r={size / 2 - 3}
        fill="#15171a"
        stroke="#4a5058"
        strokeWidth={1.5}
        strokeDasharray="1.5 2"
      />
      <radialGradient id={light} cx="35%" cy="28%" r="75%">
        {/* Browsers without color-mix() take the plain colour of the attribute; without that the cap would be black. */}
        <stop offset="0%" stopColor={cap} style={{ stopColor: `color-mix(in srgb, ${cap}, white 45%)` }} />
        <stop offset="50%" style={{ stopColor: cap }} />
        <stop offset="100%" stopColor={cap} style={{ stopColor: `color-mix(in srgb, ${cap}, black 50%)` }} />
      </radialGradient>
      <circle cx={center} cy={center} r={size / 2 - 9} fill={`url(#${light})`} stroke="#0b0d0f" />
    </>
  )
})
