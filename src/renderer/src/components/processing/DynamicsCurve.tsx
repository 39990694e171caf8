/*
 * Draws how a strip's compressor or expander maps input level to output level, with handles to
 * change threshold and ratio. The parameters are joined into one transfer function, which draws
 * the line and also gives the handles their height, so that they sit on it. A drag goes the other
 * way: the level on the graph becomes a threshold or a ratio, and the changed value moves the
 * line.
 */
import { useCallback } from 'react'
import type { StripId } from '../../../../shared/domain/entities'
import { P, paramKey } from '../../../../shared/domain/params'
import { useBool, useNumber } from '../../state/selectors'
import { FALLBACK_RANGES } from '../bound/fallbackRanges'
import { fmt } from '../bound/fmt'
import {
  compressorOutputDb,
  expanderOutputDb,
  expanderRatioForOutput,
  HANDLE_BELOW_DB,
  kneeWidthDb,
  ratioForOutputAtZero,
} from '../curves/dynamicsCurves'
import { type CurveHandle, TransferCurve } from '../curves/TransferCurve'
import { useCurveParam, useHandleOffered } from './useCurveParam'

/**
 * Lowest level of the graph. The expander's ratio handle is left out once its point would lie at
 * or below it.
 */
const DYN_MIN_DB = -60

interface DynamicsCurveProps {
  strip: StripId
  size: number
  /** The standard expander, which works below its threshold. */
  expands: boolean
}

/** What the standard compressor or expander does to a level. Threshold and ratio can be dragged on the curve. */
export function DynamicsCurve({ strip, size, expands }: DynamicsCurveProps) {
  const thresholdKey = paramKey(strip, P.dynThreshold)
  const ratioKey = paramKey(strip, P.dynRatio)
  const { value: threshold, ...thresholdHandle } = useCurveParam(thresholdKey, FALLBACK_RANGES.dynThreshold, -10)
  const { value: ratio, ...ratioHandle } = useCurveParam(ratioKey, FALLBACK_RANGES.dynRatio, 3)
  const kneeDb = kneeWidthDb(useNumber(paramKey(strip, P.dynKnee)))
  const makeup = useNumber(paramKey(strip, P.dynMakeup))
  const mix = useNumber(paramKey(strip, P.dynMix), 100)
  // Mix has no part in this function. Below 100 the line still shows the fully processed signal,
  // and the text on the graph says that the mix is not drawn.
  const transfer = useCallback(
    (inDb: number) =>
      expands
        ? expanderOutputDb(inDb, { threshold, ratio, makeup })
        : compressorOutputDb(inDb, { threshold, ratio, kneeDb, makeup }),
    [expands, threshold, ratio, kneeDb, makeup],
  )

  const name = expands ? 'Expander' : 'Compressor'
  const handles: CurveHandle[] = []
  // The hook is called on each render, whatever it answers; only the push depends on it. Putting
  // this block behind another condition would change the order of hooks.
  if (useHandleOffered(thresholdKey, thresholdHandle.drag)) {
    handles.push({
      ...thresholdHandle,
      value: threshold,
      label: `${name} threshold on the curve`,
      axis: 'x',
      inDb: threshold,
      outDb: transfer(threshold),
      valueText: fmt.db(threshold),
      onDb: thresholdHandle.drag.set,
    })
  }
  // The compressor is pulled by the end of its line, the expander by a point below its threshold.
  const inDb = expands ? threshold - HANDLE_BELOW_DB : 0
  // The compressor's handle sits at 0 dB in. With a threshold of -0.5 dB only half a dB would lie
  // between the bend and the handle, too little to pull a ratio from, so the threshold has to be
  // below -1.
  const hasRoom = expands ? inDb > DYN_MIN_DB : threshold < -1
  if (useHandleOffered(ratioKey, ratioHandle.drag, hasRoom)) {
    const ratioFor = expands ? expanderRatioForOutput : ratioForOutputAtZero
    handles.push({
      ...ratioHandle,
      value: ratio,
      label: `${name} ratio on the curve`,
      axis: 'y',
      inDb,
      outDb: transfer(inDb),
      valueText: fmt.ratio(ratio),
      // Infinite where the line lies flat.
      onDb: (outDb) => ratioHandle.drag.set(Math.min(ratioFor(outDb, { threshold, makeup }), ratioHandle.max)),
    })
  }
  return (
    <TransferCurve
      transfer={transfer}
      threshold={threshold}
      active={useBool(paramKey(strip, P.dynOn))}
      offText={`${name} is off`}
      onText={mix === 100 ? undefined : 'Mix not drawn'}
      minDb={DYN_MIN_DB}
      size={size}
      handles={handles}
      aria-label={`${name} transfer curve`}
    />
  )
}
