/*
 * Fills its box with the widget's surface style and shows content only in design mode, where a
 * spacer without a background of its own gets diagonal hatching in the theme's divider colour.
 */
import { styled } from '@mui/material/styles'
import type { WidgetRenderProps } from '../widgetProps'
import { surfaceStyle } from '../widgetStyle'
import { WidgetSurface } from './WidgetSurface'

export const SpacerWidget = ({ widget: { style }, mode, cell }: WidgetRenderProps<'spacer'>) => (
  <WidgetSurface style={surfaceStyle(style, cell)}>
    {/* Invisible, it could not be found again in the designer. */}
    {mode === 'design' && !style.background && <Hatching />}
  </WidgetSurface>
)

const Hatching = styled('div')(({ theme }) => ({
  height: '100%',
  opacity: 0.6,
  background: `repeating-linear-gradient(45deg, transparent 0 6px, ${theme.palette.divider} 6px 7px)`,
}))
