/*
 * Shows a strip's live stereo meter from the same props as StaticMeter, turning thickness and
 * length into width and height by orientation.
 */
import type { StripId } from '../../../../../shared/domain/entities'
import { Meter } from '../../meters/Meter'
import type { StaticMeterProps } from './StaticMeter'

export const WidgetMeter = ({ strip, orientation, thickness, length }: StaticMeterProps & { strip: StripId }) => (
  <Meter
    strip={strip}
    stereo
    orientation={orientation}
    width={orientation === 'vertical' ? thickness : length}
    height={orientation === 'vertical' ? length : thickness}
  />
)
