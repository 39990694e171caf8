import { styled } from '@mui/material/styles'
import type { WidgetRenderProps } from '../widgetProps'
import { scaled, surfaceStyle } from '../widgetStyle'
import { WidgetSurface } from './WidgetSurface'

export const TextWidget = ({ widget: { text, style }, cell }: WidgetRenderProps<'text'>) => (
  // By its role a tap on it is told from one on the MUTE beside it.
  <Notes
    role="note"
    style={{ ...surfaceStyle(style, cell), padding: scaled(6, cell), textAlign: style.textAlign ?? 'left' }}
  >
    {text}
  </Notes>
)

const Notes = styled(WidgetSurface)({ lineHeight: 1.35, whiteSpace: 'pre-wrap', overflowWrap: 'anywhere' })
