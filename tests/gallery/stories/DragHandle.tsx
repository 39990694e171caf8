/*
 * Shows a drag handle on a small drawing that sets a threshold on the console. The value goes
 * round in a circle: the store gives decibels, the drawing turns them into a height, and a drag
 * turns the height back into decibels for `drag.set`.
 */
import { useTheme } from '@mui/material/styles'
import { DragHandle } from '../../../src/renderer/src/components/bound/DragHandle'
import { useParamDrag } from '../../../src/renderer/src/components/bound/useParamDrag'
import { useNumber } from '../../../src/renderer/src/state/selectors'
import { clamp } from '../../../src/shared/utils/faderLaw'
import { onDesk } from '../inside'

/**
 * The hook and the handle both get this range, so they agree on limits and steps.
 */
const RANGE = { min: -60, max: 0, step: 0.5, scale: 'linear' } as const

onDesk({ 'ch.1/dyn.threshold': -24 })

/** A drawing of 100 × 60 units at twice that size, whose lower half the handle can't reach. */
function Threshold() {
  const { palette } = useTheme()
  const db = useNumber('ch.1/dyn.threshold')
  const drag = useParamDrag('ch.1/dyn.threshold', RANGE)
  // Down is positive in SVG, so -24 dB lies at y 24, which is 48 pixels at twice the size. At -40
  // dB the handle is drawn at 30 while `origin` keeps the true 40.
  const y = -db
  return (
    <svg viewBox="0 0 100 60" width={200} height={120} style={{ background: palette.background.paper }}>
      <title>Threshold</title>
      <line x1={0} x2={100} y1={clamp(y, 5, 30)} y2={clamp(y, 5, 30)} stroke={palette.divider} />
      <DragHandle
        cx={50}
        cy={clamp(y, 5, 30)}
        origin={{ x: 50, y }}
        axis="y"
        label="Threshold"
        value={db}
        {...RANGE}
        valueText={`${db.toFixed(1)} dB`}
        color={palette.primary.main}
        background={palette.background.default}
        radius={4}
        resetValue={-12}
        drag={drag}
        onDrag={(point) => drag.set(-point.y)}
      />
    </svg>
  )
}

export const stories = { Threshold }
