/*
 * Chooses the drawing for the effect in a slot and hands it the current values. Visual looks up
 * the model's spec, reads the slot's values and switches on the visual kind. Delay, modulation and
 * stereo drawings get the values as converted by fxDisplayValues, the others get them as read. The
 * kind 'none' draws nothing.
 */
import { memo, useMemo } from 'react'
import { fxModel } from '../../../../../shared/fx/catalog'
import { fxDisplayValues } from '../shapes/fxScale'
import { fxVisualKind } from '../shapes/visualKind'
import { useFxValues } from '../useFxValues'
import { DelayGraphic } from './DelayGraphic'
import { GeqGraphic } from './GeqGraphic'
import { KeysGraphic } from './KeysGraphic'
import { LfoGraphic } from './LfoGraphic'
import { LimiterGraphic } from './LimiterGraphic'
import { PitchGraphic } from './PitchGraphic'
import { ReverbGraphic } from './ReverbGraphic'
import { SaturationGraphic } from './SaturationGraphic'
import { StereoGraphic } from './StereoGraphic'
import { StripGraphic } from './StripGraphic'

interface FxVisualProps {
  slot: number
  model: string
}

/** What the loaded effect does to a sound, with handles where the engineer may change it. */
export const FxVisual = memo((props: FxVisualProps) => (
  // Another effect is another drawing: no drag is carried over.
  <Visual key={`${props.slot} ${props.model}`} {...props} />
))

function Visual({ slot, model }: FxVisualProps) {
  const spec = fxModel(model)
  const values = useFxValues(slot, spec)
  // Worked out for each kind, even those that don't use it, because a hook may not sit inside a
  // branch of the switch.
  const onAxes = useMemo(() => fxDisplayValues(spec, values), [spec, values])
  const effect = { slot, code: model, values }
  switch (fxVisualKind(model)) {
    case 'reverb':
      return <ReverbGraphic {...effect} />
    case 'delay':
      // The converted values must come after the spread, or those in effect would replace them.
      return <DelayGraphic {...effect} values={onAxes} />
    case 'modulation':
      return <LfoGraphic {...effect} values={onAxes} />
    case 'stereo':
      return <StereoGraphic {...effect} values={onAxes} />
    case 'pitch':
      return <PitchGraphic {...effect} />
    case 'keys':
      return <KeysGraphic {...effect} />
    case 'geq':
      // GeqGraphic can't do without a spec, so a model that has none draws nothing here.
      return spec && <GeqGraphic {...effect} spec={spec} />
    case 'limiter':
      return <LimiterGraphic {...effect} />
    case 'saturation':
      return <SaturationGraphic {...effect} spec={spec} />
    case 'strip':
      return <StripGraphic {...effect} spec={spec} />
    case 'none':
      return null
  }
}
