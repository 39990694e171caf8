/*
 * Shows the widget's picture if its asset id is an inline image; otherwise design draws a dashed
 * placeholder and run leaves the bare surface.
 */
import ImageIcon from '@mui/icons-material/Image'
import { styled } from '@mui/material/styles'
import type { WidgetRenderProps } from '../widgetProps'
import { surfaceStyle } from '../widgetStyle'
import { isInlineImage } from './isInlineImage'
import { WidgetSurface } from './WidgetSurface'

export function ImageWidget({ widget, mode, cell }: WidgetRenderProps<'image'>) {
  const { assetId, fit, style } = widget
  return (
    <WidgetSurface style={surfaceStyle(style, cell)}>
      {isInlineImage(assetId) ? (
        <Picture src={assetId} alt={widget.name ?? ''} draggable={false} style={{ objectFit: fit }} />
      ) : (
        mode === 'design' && (
          <Missing>
            <ImageIcon style={{ fontSize: Math.max(16, 1.2 * cell) }} />
          </Missing>
        )
      )}
    </WidgetSurface>
  )
}

/**
 * Without pointer events, so that a press lands on the surface and not on the picture.
 */
const Picture = styled('img')({ display: 'block', width: '100%', height: '100%', pointerEvents: 'none' })

/**
 * With border-box the dashed border stays inside the full height of the surface.
 */
const Missing = styled('div')(({ theme }) => ({
  boxSizing: 'border-box',
  height: '100%',
  display: 'flex',
  alignItems: 'center',
  justifyContent: 'center',
  border: `1px dashed ${theme.palette.divider}`,
  color: theme.palette.text.secondary,
}))
