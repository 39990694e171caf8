import Stack from '@mui/material/Stack'
import { useMemo } from 'react'
import { useParamDrag } from '../../../src/renderer/src/components/bound/useParamDrag'
import {
  compressorOutputDb,
  expanderOutputDb,
  gateOutputDb,
  gateRangeForOutput,
  HANDLE_BELOW_DB,
  ratioForOutputAtZero,
} from '../../../src/renderer/src/components/curves/dynamicsCurves'
import { TransferCurve } from '../../../src/renderer/src/components/curves/TransferCurve'
import { useNumber } from '../../../src/renderer/src/state/selectors'
import { onDesk } from '../inside'

const THRESHOLD = { min: -60, max: 0, step: 0.5, scale: 'linear' } as const
const RATIO = { min: 1.1, max: 100, step: 0.1, scale: 'log' } as const
const RANGE = { min: 3, max: 60, step: 0.5, scale: 'linear' } as const

onDesk({
  'ch.3/dyn.threshold': -20,
  'ch.3/dyn.ratio': 4,
  'ch.3/gate.threshold': -40,
  // Closed to a level far below the plot.
  'ch.3/gate.range': 40,
})

const inDb = (db: number) => `${db.toFixed(1)} dB`

function Compressor({ size }: { size?: number }) {
  const threshold = useNumber('ch.3/dyn.threshold')
  const ratio = useNumber('ch.3/dyn.ratio')
  const thresholdDrag = useParamDrag('ch.3/dyn.threshold', THRESHOLD)
  const ratioDrag = useParamDrag('ch.3/dyn.ratio', RATIO)
  const transfer = useMemo(
    () => (x: number) => compressorOutputDb(x, { threshold, ratio, kneeDb: 0 }),
    [threshold, ratio],
  )
  return (
    <TransferCurve
      aria-label="Compressor"
      active
      minDb={-60}
      {...(size && { size })}
      transfer={transfer}
      threshold={threshold}
      handles={[
        {
          label: 'Threshold',
          axis: 'x',
          inDb: threshold,
          outDb: transfer(threshold),
          value: threshold,
          valueText: inDb(threshold),
          ...THRESHOLD,
          drag: thresholdDrag,
          onDb: thresholdDrag.set,
        },
        {
          label: 'Ratio',
          axis: 'y',
          inDb: 0,
          outDb: transfer(0),
          value: ratio,
          valueText: `${ratio.toFixed(1)}:1`,
          ...RATIO,
          drag: ratioDrag,
          onDb: (db) => ratioDrag.set(Math.min(RATIO.max, ratioForOutputAtZero(db, { threshold }))),
        },
      ]}
    />
  )
}

function Gate() {
  const threshold = useNumber('ch.3/gate.threshold')
  const range = useNumber('ch.3/gate.range')
  const drag = useParamDrag('ch.3/gate.range', RANGE)
  const transfer = useMemo(() => (x: number) => gateOutputDb(x, { threshold, range }), [threshold, range])
  const inDbOfHandle = threshold - HANDLE_BELOW_DB
  return (
    <TransferCurve
      aria-label="Gate"
      active
      transfer={transfer}
      threshold={threshold}
      handles={[
        {
          label: 'Range',
          axis: 'y',
          inDb: inDbOfHandle,
          outDb: transfer(inDbOfHandle),
          value: range,
          valueText: inDb(range),
          ...RANGE,
          drag,
          onDb: (db) => drag.set(gateRangeForOutput(db, { threshold })),
        },
      ]}
    />
  )
}

const expander = (x: number) => expanderOutputDb(x, { threshold: -30, ratio: 2 })

export const stories = {
  Dragged: () => (
    <Stack direction="row" spacing={2} sx={{ alignItems: 'flex-start' }}>
      <Compressor />
      <Gate />
      <TransferCurve aria-label="Switched out" active={false} transfer={expander} threshold={-30} minDb={-60} />
    </Stack>
  ),
  Large: () => <Compressor size={420} />,
}
