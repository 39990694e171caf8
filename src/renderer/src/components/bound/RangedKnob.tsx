import type { ParamRange } from '../../../../shared/domain/params'
import { useHasParam } from '../../state/selectors'
import { ParamKnob, type ParamKnobProps } from './ParamKnob'
import { useRange } from './useRange'

interface RangedKnobProps extends Omit<ParamKnobProps, 'range'> {
  /** Until the console tells the range. */
  fallback: ParamRange
  /** Keeps the knob's place on a console that doesn't have the parameter. */
  always?: boolean | undefined
}

/** A knob that is there when the console has its parameter. */
export function RangedKnob({ fallback, always = false, disabled = false, ...knob }: RangedKnobProps) {
  const exists = useHasParam(knob.param)
  const range = useRange(knob.param, fallback)
  if (!exists && !always) return null
  return <ParamKnob {...knob} range={range} disabled={disabled || !exists} />
}
