/*
 * Draws the background, border and title bar of a group, all scaled with the grid cell.
 */
import { styled, useTheme } from '@mui/material/styles'
import { titleFont, titleHeight } from '../groupTitle'
import type { WidgetRenderProps } from '../widgetProps'
import { scaled, surfaceStyle } from '../widgetStyle'
import { WidgetSurface } from './WidgetSurface'

/** The panel alone: what it holds are widgets of their own, painted above it. */
export function ContainerWidget({ widget: { title, style }, cell }: WidgetRenderProps<'container'>) {
  // This mode is the theme's, dark or light, not the widget's run or design; a container looks the
  // same in both of those.
  const { mode, divider } = useTheme().palette
  // Each default applies where the style has no value of its own, and the sizes scale: at a cell
  // of 48 the border is 2 pixels wide and the radius 16.
  const surface = surfaceStyle(style, cell, {
    background: mode === 'dark' ? 'rgb(255 255 255 / 3%)' : 'rgb(0 0 0 / 3%)',
    borderColor: divider,
    borderWidth: 1,
    borderRadius: 8,
  })
  // Serves as the line height too, which centres the single line in the bar.
  const height = titleHeight(style, cell)
  return (
    <WidgetSurface style={surface}>
      {title && (
        <Title
          style={{
            height,
            lineHeight: `${height}px`,
            padding: `0 ${scaled(8, cell)}px`,
            borderColor: style.borderColor,
            fontSize: titleFont(style, cell),
            fontWeight: style.fontWeight ?? 700,
            color: style.foreground,
          }}
        >
          {title}
        </Title>
      )}
    </WidgetSurface>
  )
}

/**
 * The border counts into the height, so the bar ends where titleHeight says.
 */
const Title = styled('div')(({ theme }) => ({
  boxSizing: 'border-box',
  borderBottom: `1px solid ${theme.palette.divider}`,
  color: theme.palette.text.secondary,
  letterSpacing: 0.6,
  textTransform: 'uppercase',
  overflow: 'hidden',
  textOverflow: 'ellipsis',
  whiteSpace: 'nowrap',
}))
