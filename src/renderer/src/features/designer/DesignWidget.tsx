/*
 * Draws one widget as a selectable option on the canvas, turning its rect from grid cells into
 * pixels with the cell size. A resize in progress comes in as rect and replaces the widget's own
 * for frame and body alike, while a move in progress comes in as dx and dy and shifts only the
 * frame. Lock, dimming and selection are put on the frame as attributes, and the styles below read
 * them from there.
 */
import LockIcon from '@mui/icons-material/Lock'
import { styled } from '@mui/material/styles'
import { memo, useMemo } from 'react'
import type { Rect, Widget } from '../../../../shared/schemas/layout'
import { WidgetBody } from '../../components/layout/WidgetBody'
import { widgetDefinition } from '../../components/layout/widgetRegistry'
import { widgetTitle } from './widgetTitle'

interface DesignWidgetProps {
  widget: Widget
  cell: number
  selected: boolean
  /** Hidden when the layout runs. */
  dimmed: boolean
  /** How far it is being moved, in pixels. */
  dx: number
  dy: number
  /** While it is being resized. */
  rect?: Rect | undefined
}

/** The still picture of a widget on the designer's canvas. Presses go to the canvas. */
export const DesignWidget = memo(function DesignWidget(props: DesignWidgetProps) {
  const { widget, cell, selected, dimmed, dx, dy, rect } = props
  // Without a rect the widget itself is passed on, so the body keeps getting the same object while
  // only dx or dy change.
  const shown = useMemo(() => (rect ? { ...widget, rect } : widget), [widget, rect])
  // With a cell of 20, an x of 3 and a w of 4 give a left of 60 and a width of 80.
  const { x, y, w, h } = shown.rect
  return (
    <Frame
      role="option"
      aria-selected={selected}
      aria-label={`${widgetDefinition(widget.type).label}: ${widgetTitle(widget)}`}
      data-widget-id={widget.id}
      data-locked={widget.locked}
      data-dimmed={dimmed}
      style={{
        left: x * cell,
        top: y * cell,
        width: w * cell,
        height: h * cell,
        transform: dx || dy ? `translate(${dx}px, ${dy}px)` : undefined,
      }}
    >
      <WidgetBody widget={shown} mode="design" cell={cell} />
      {widget.locked && <LockIcon />}
    </Frame>
  )
})

/**
 * The outline rules weigh the same, so the later one wins: selected beats hover, and hover beats
 * dimmed.
 */
const Frame = styled('div')(({ theme }) => {
  const { primary, text } = theme.palette
  return {
    position: 'absolute',
    cursor: 'move',
    '&[data-locked=true]': { cursor: 'default' },
    '&[data-dimmed=true]': { opacity: 0.35, outline: `1px dashed ${text.secondary}` },
    '@media (hover: hover)': {
      '&:hover': { outline: `1px solid color-mix(in srgb, ${primary.main} 60%, transparent)` },
    },
    '&[aria-selected=true]': { outline: `2px solid ${primary.main}` },
    '& > svg': { position: 'absolute', top: 2, right: 2, fontSize: 12, color: text.secondary },
  }
})
