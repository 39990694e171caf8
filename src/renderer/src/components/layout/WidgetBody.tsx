/*
 * Picks the renderer for a widget and hands it the size in pixels, computed from its rectangle in
 * cells. Text style and opacity are set on the box around it.
 */
import { styled } from '@mui/material/styles'
import { memo, useMemo } from 'react'
import type { Widget } from '../../../../shared/schemas/layout'
import { themed } from '../../theme/themed'
import type { WidgetMode } from './widgetProps'
import { rendererFor } from './widgetRegistry'
import { fittingStyle, textStyle } from './widgetStyle'

interface WidgetBodyProps {
  widget: Widget
  mode: WidgetMode
  cell: number
}

/** Fills the box in which its parent has placed the widget. */
export const WidgetBody = memo(function WidgetBody({ widget: given, mode, cell }: WidgetBodyProps) {
  // Memoized so that a change of cell or mode alone doesn't give the renderer a new widget object.
  const widget = useMemo(() => ({ ...given, style: fittingStyle(given.style, given.rect.h) }), [given])
  const Content = rendererFor(widget)
  const { rect, style } = widget
  // While designing, the content takes neither focus nor pointer events.
  const isStill = mode === 'design'
  return (
    <Box
      inert={isStill}
      style={{ ...textStyle(style, cell), opacity: style.opacity, pointerEvents: isStill ? 'none' : undefined }}
    >
      <Content widget={widget} mode={mode} cell={cell} width={rect.w * cell} height={rect.h * cell} />
    </Box>
  )
})

const Box = styled('div')(themed(({ theme }) => ({ width: '100%', height: '100%', color: theme.palette.text.primary })))
