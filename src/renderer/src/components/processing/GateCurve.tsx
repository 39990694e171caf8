/*
 * Turns the gate's threshold and range into a transfer function and up to two drag handles for
 * TransferCurve. The threshold handle sits on the diagonal and moves sideways; the range handle
 * sits a fixed distance below the threshold and moves up and down.
 */
import { useCallback } from 'react'
import type { StripId } from '../../../../shared/domain/entities'
import { P, paramKey } from '../../../../shared/domain/params'
import { useBool } from '../../state/selectors'
import { FALLBACK_RANGES } from '../bound/fallbackRanges'
import { fmt } from '../bound/fmt'
import { gateOutputDb, gateRangeForOutput, HANDLE_BELOW_DB } from '../curves/dynamicsCurves'
import { type CurveHandle, TransferCurve } from '../curves/TransferCurve'
import { useCurveParam, useHandleOffered } from './useCurveParam'

/**
 * Both the lower edge of the curve and the limit below which the range handle has no room.
 */
const GATE_MIN_DB = -80

/** What the standard gate does to a level. Its threshold and its range can be dragged on the curve. */
export function GateCurve({ strip, size }: { strip: StripId; size: number }) {
  const thresholdKey = paramKey(strip, P.gateThreshold)
  const rangeKey = paramKey(strip, P.gateRange)
  const threshold = useCurveParam(thresholdKey, FALLBACK_RANGES.gateThreshold, -40)
  const range = useCurveParam(rangeKey, FALLBACK_RANGES.gateRange, 40)
  const onDb = threshold.value
  const belowDb = onDb - HANDLE_BELOW_DB
  // Depends on the two numbers, because useCurveParam returns a new record on each render.
  const transfer = useCallback(
    (inDb: number) => gateOutputDb(inDb, { threshold: onDb, range: range.value }),
    [onDb, range.value],
  )

  const handles: CurveHandle[] = []
  if (useHandleOffered(thresholdKey, threshold.drag)) {
    handles.push({
      ...threshold,
      label: 'Gate threshold on the curve',
      axis: 'x',
      inDb: onDb,
      outDb: onDb,
      valueText: fmt.db(onDb),
      onDb: threshold.drag.set,
    })
  }
  // The hook runs on each render whatever it answers; don't put it behind another condition.
  if (useHandleOffered(rangeKey, range.drag, belowDb > GATE_MIN_DB)) {
    handles.push({
      ...range,
      label: 'Gate range on the curve',
      axis: 'y',
      inDb: belowDb,
      outDb: belowDb - range.value,
      valueText: `${range.value.toFixed(1)} dB`,
      // The drag yields an output level, but the parameter is how far the output lies below the
      // input, so it is converted first.
      onDb: (outDb) => range.drag.set(gateRangeForOutput(outDb, { threshold: onDb })),
    })
  }
  return (
    <TransferCurve
      transfer={transfer}
      threshold={onDb}
      active={useBool(paramKey(strip, P.gateOn))}
      offText="Gate is off"
      minDb={GATE_MIN_DB}
      size={size}
      handles={handles}
      aria-label="Gate transfer curve"
    />
  )
}
