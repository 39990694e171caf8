/*
 * Shows one line of text, or the name of a strip, which wins over the text when both are set.
 */
import { styled } from '@mui/material/styles'
import { useStripLabel } from '../../pickers/paramLabels'
import type { WidgetRenderProps } from '../widgetProps'
import { justifyFor, scaled, surfaceStyle } from '../widgetStyle'
import { WidgetSurface } from './WidgetSurface'

export function LabelWidget({ widget, cell }: WidgetRenderProps<'label'>) {
  const { text, strip, style } = widget
  // Hooks can't be conditional, so this runs without a strip as well, and its result is then
  // ignored.
  const stripLabel = useStripLabel(strip)
  return (
    <Line
      // By its role a tap on it is told from one on the MUTE beside it.
      role="note"
      style={{
        ...surfaceStyle(style, cell),
        justifyContent: justifyFor(style.textAlign),
        padding: `0 ${scaled(4, cell)}px`,
        fontWeight: style.fontWeight ?? 600,
      }}
    >
      <span>{strip ? stripLabel : text}</span>
    </Line>
  )
}

/**
 * The ellipsis belongs to the span: on the flex container itself it would not shorten the text.
 */
const Line = styled(WidgetSurface)({
  display: 'flex',
  alignItems: 'center',
  '& span': { overflow: 'hidden', textOverflow: 'ellipsis', whiteSpace: 'nowrap' },
})
