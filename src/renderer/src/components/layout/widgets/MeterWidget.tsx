/*
 * Shows a strip's live meter in run mode and a motionless picture of one in design, inside the
 * same padded surface.
 */
import { Meter } from '../../meters/Meter'
import type { WidgetRenderProps } from '../widgetProps'
import { surfaceStyle } from '../widgetStyle'
import { StaticMeter } from './StaticMeter'
import { WidgetSurface } from './WidgetSurface'

/**
 * The padding is 0.08 of a cell but at least 1 pixel: 1.92 at a cell of 24, and 1 at a cell of 12.
 */
export function MeterWidget({ widget, mode, cell }: WidgetRenderProps<'meter'>) {
  const { strip, signal, stereo, orientation, peakHold, style } = widget
  return (
    <WidgetSurface style={{ ...surfaceStyle(style, cell), padding: Math.max(1, 0.08 * cell) }}>
      {mode === 'run' ? (
        <Meter
          strip={strip}
          signal={signal}
          stereo={stereo}
          orientation={orientation}
          peakHold={peakHold}
          width="100%"
          height="100%"
          aria-label={widget.name || `${strip} ${signal}`}
        />
      ) : (
        <StaticMeter orientation={orientation} thickness="100%" length="100%" />
      )}
    </WidgetSurface>
  )
}
