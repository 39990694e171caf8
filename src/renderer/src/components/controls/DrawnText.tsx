import { styled, useTheme } from '@mui/material/styles'
import { type CSSProperties, useMemo } from 'react'
import { type Draw, DrawnCanvas } from './DrawnCanvas'

interface DrawnTextProps {
  text: string
  sizePx: number
  weight: number
  color: string
  align?: 'center' | 'right' | undefined
  /** Must give it a width: it can't tell how long its text is. */
  style: CSSProperties
}

/** A value that moves all the time, beside the control that tells it to screen readers. */
export function DrawnText({ text, sizePx, weight, color, align = 'center', style }: DrawnTextProps) {
  const { mono } = useTheme().wing.fonts
  const draw = useMemo<Draw>(
    () => (pen, width, height) => {
      pen.font = `${weight} ${sizePx}px ${mono}`
      pen.textAlign = align
      pen.textBaseline = 'middle'
      pen.fillStyle = color
      // Squeezed where there is no room: a number that is cut is another number.
      pen.fillText(text, align === 'center' ? width / 2 : width, height / 2, width)
    },
    [text, sizePx, weight, color, align, mono],
  )
  return (
    <Place style={style}>
      <DrawnCanvas draw={draw} />
    </Place>
  )
}

const Place = styled('div')({ position: 'relative', flexShrink: 0 })
