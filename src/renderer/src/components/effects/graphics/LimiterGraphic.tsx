/*
 * Shows a limiter's transfer curve, with the input gain and the input level at which limiting
 * starts in the caption. It has no handles. That level is the gain negated, so +6 dB of gain
 * limits from −6 dB in.
 */
import { useMemo } from 'react'
import { TransferCurve } from '../../curves/TransferCurve'
import { numberOf } from '../shapes/fxValues'
import { limiterTransfer } from '../shapes/transfer'
import { GraphicPanel } from './frame'
import type { DrawnEffect } from './useFxDrag'

export function LimiterGraphic({ values }: DrawnEffect) {
  const transfer = useMemo(() => limiterTransfer(values), [values])
  const gain = numberOf(values, ['gin'], 0)
  const gainText = `${gain > 0 ? '+' : ''}${gain.toFixed(1)} dB`
  return (
    <GraphicPanel label="Limiter curve" caption={`input gain ${gainText} · limits from ${(0 - gain).toFixed(1)} dB in`}>
      <TransferCurve
        aria-label="Limiter transfer curve"
        size={170}
        minDb={-40}
        transfer={transfer}
        threshold={Math.min(-gain, -0.01)}
        active
      />
    </GraphicPanel>
  )
}
