import { useTheme } from '@mui/material/styles'
import { FADER_MIN_DB, type ParamKey } from '../../../../shared/domain/params'
import type { FxParamSpec } from '../../../../shared/fx/records'
import { formatDb } from '../../../../shared/utils/faderLaw'
import { consoleService } from '../../services/consoleService'
import { useConsoleStore } from '../../state/consoleStore'
import { useCanWrite, useNumber } from '../../state/selectors'
import { ParamFader } from '../bound/ParamFader'
import { ParamKnob } from '../bound/ParamKnob'
import { ParamSelect } from '../bound/ParamSelect'
import { ParamToggle } from '../bound/ParamToggle'
import { ChoiceField } from '../controls/ChoiceField'
import { ControlColumn, Reading } from '../controls/ControlColumn'
import { formatFxValue } from './formatFxValue'
import { fxLabel } from './fxLabels'
import { useOptions } from './panelKind'

interface ModelParamControlProps {
  param: ParamKey
  /** What the catalogue knows of the parameter. */
  spec: FxParamSpec | undefined
  token: string
  /** Of a list, where it isn't given the width that suits it. */
  listWidth?: number | undefined
}

/** The control that suits a parameter of an effect or a processor. */
export function ModelParamControl({ param, spec, token, listWidth }: ModelParamControlProps) {
  const { palette } = useTheme()
  const options = useOptions(param, spec)
  const label = fxLabel(spec?.label ?? token)

  if (options?.length) return <ParamSelect param={param} label={label} options={options} width={listWidth ?? 150} />
  switch (spec?.kind) {
    // Its choices are unknown, and the console drops a wrong one without a word: the value is shown, not offered.
    case 'enum':
      return <ParamSelect param={param} label={label} options={[]} width={listWidth ?? 150} disabled />
    case 'fader':
      return <FxFaderParam param={param} label={label} />
    case 'int':
      if (spec.min !== 0 || spec.max !== 1) break
      return (
        <ParamToggle param={param} activeColor={palette.primary.main} sx={{ minWidth: 64 }}>
          {label.toUpperCase()}
        </ParamToggle>
      )
    case 'values':
      if (spec.values?.length)
        return <ValuesSelect param={param} label={label} spec={spec} values={spec.values} width={listWidth ?? 130} />
  }
  return <ParamKnob param={param} label={label} size={52} format={(value) => formatFxValue(value, spec)} />
}

function FxFaderParam({ param, label }: { param: ParamKey; label: string }) {
  const level = useNumber(param, FADER_MIN_DB)
  return (
    <ControlColumn>
      <ParamFader param={param} aria-label={label} height={120} width={40} showScale={false} />
      <Reading value={`${formatDb(level)} dB`} label={label} />
    </ControlColumn>
  )
}

interface ValuesSelectProps {
  param: ParamKey
  label: string
  spec: FxParamSpec
  values: readonly number[]
  width: number
}

/** A number that only takes certain values, such as a ratio. */
function ValuesSelect({ param, label, spec, values, width }: ValuesSelectProps) {
  const current = useNumber(param, values[0])
  const exists = useConsoleStore(({ descriptors }) => param in descriptors)
  const canWrite = useCanWrite(param)
  const distance = (value: number) => Math.abs(value - current)
  return (
    <ChoiceField
      label={label}
      // The console rounds to 32 bits, and the list isn't always in ascending order.
      value={values.reduce((nearest, value) => (distance(value) < distance(nearest) ? value : nearest))}
      choices={values.map((value) => ({ value, label: spec.unit ? formatFxValue(value, spec) : `${value}` }))}
      onChange={(value) => void consoleService.set(param, value)}
      width={width}
      disabled={!exists || !canWrite}
    />
  )
}
