import type { ParamKey } from '../../../../shared/domain/params'
import { useChoices } from '../../state/selectors'
import { ParamSelect } from './ParamSelect'

/** How steep a cut is; nothing where the console offers no choice. */
export function SlopeSelect({ param, label }: { param: ParamKey; label: string }) {
  const options = useChoices(param)
  if (options.length === 0) return null
  return (
    <ParamSelect
      param={param}
      label={label}
      options={options}
      optionLabel={(slope) => `${slope} dB / octave`}
      width={176}
    />
  )
}
