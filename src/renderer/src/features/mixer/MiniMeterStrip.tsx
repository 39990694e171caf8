import { styled, useTheme } from '@mui/material/styles'
import { useMemo } from 'react'
import type { StripId } from '../../../../shared/domain/entities'
import { PaintedCanvas } from '../../components/meters/PaintedCanvas'
import { miniMeterPaint } from './miniMeterPaint'

interface MiniMeterStripProps {
  strips: readonly StripId[]
  height?: number | undefined
  /** Without a name it is decoration. */
  'aria-label'?: string | undefined
}

/** Tiny levels of many strips, so that activity on layers that are not on screen stays visible. */
export function MiniMeterStrip({ strips, height = 14, 'aria-label': label }: MiniMeterStripProps) {
  const { meter: colors } = useTheme().wing
  // Compared by what it lists: a page may make a new list at every rendering.
  const list = strips.join(' ')
  // biome-ignore lint/correctness/useExhaustiveDependencies: the text stands for the strips
  const paint = useMemo(() => miniMeterPaint(strips, colors), [list, colors])
  return (
    <Frame style={{ height }}>
      <PaintedCanvas paint={paint} {...(label ? { role: 'img', 'aria-label': label } : { 'aria-hidden': true })} />
    </Frame>
  )
}

const Frame = styled('div')({ position: 'relative', width: '100%' })
