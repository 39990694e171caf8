/*
 * Chooses the control that a front panel shows for a parameter, by the kind that the caller has
 * worked out. Switches and knobs have their own small components here, and the rest goes to
 * `ModelParamControl` under the label printed on the panel.
 */
import type { ParamKey, ParamRange } from '../../../../shared/domain/params'
import type { FxParamSpec } from '../../../../shared/fx/records'
import { fmt } from '../bound/fmt'
import { ParamKnob } from '../bound/ParamKnob'
import { useRange } from '../bound/useRange'
import { CAPS, type FaceControl } from './face'
import { formatFxValue } from './formatFxValue'
import { knobHz } from './knobHz'
import { OnOffSwitch, TwoWaySwitch } from './LitSwitch'
import { ModelParamControl } from './ModelParamControl'
import { type PanelKind, useOptions } from './panelKind'

interface FaceControlViewProps {
  control: FaceControl
  kind: PanelKind
  param: ParamKey
  spec: FxParamSpec | undefined
}

/** One control of a front panel, bound to its parameter. */
export function FaceControlView({ control, kind, param, spec }: FaceControlViewProps) {
  switch (kind) {
    case 'switch':
      return <FaceSwitch param={param} label={control.label} spec={spec} />
    case 'knob':
      return <FaceKnob param={param} control={control} spec={spec} />
    case 'other':
      return (
        <ModelParamControl
          param={param}
          spec={spec && { ...spec, label: control.label }}
          token={control.token}
          listWidth={LIST_PX}
        />
      )
  }
}

function FaceSwitch({ param, label, spec }: { param: ParamKey; label: string; spec: FxParamSpec | undefined }) {
  // Two options give a switch between two named positions. Any other number, or no list at all,
  // gives a plain on/off switch.
  const options = useOptions(param, spec)
  if (options?.length === 2) return <TwoWaySwitch param={param} label={label} options={options} />
  return <OnOffSwitch param={param} label={label} />
}

/** Never spills into the next column. */
const LIST_PX = 132
const KNOB_PX = 58
/**
 * Positions as printed around a knob, 0 to 10, handed to `useRange` along with the parameter.
 */
const POSITIONS: ParamRange = { min: 0, max: 10, step: 0.1, scale: 'linear' }

function FaceKnob({ param, control, spec }: Omit<FaceControlViewProps, 'kind'>) {
  const { label, hz, cap = CAPS.grey, scale, bipolar } = control
  // The same range turns the knob and converts its value to a frequency, so both agree. A
  // frequency is shown with "≈" in front; without `hz` the spec decides the format.
  const range = useRange(param, POSITIONS)
  return (
    <ParamKnob
      param={param}
      label={label}
      size={KNOB_PX}
      range={range}
      bipolar={bipolar}
      hardware={{ cap, ...(scale && { scale }) }}
      format={(value) => (hz ? `≈ ${fmt.hz(knobHz(value, range.min, range.max, hz))}` : formatFxValue(value, spec))}
    />
  )
}
