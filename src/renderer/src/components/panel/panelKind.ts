import type { ParamKey } from '../../../../shared/domain/params'
import type { FxParamSpec } from '../../../../shared/fx/records'
import { type ParamDescriptors, useConsoleStore } from '../../state/consoleStore'

/** How a front panel shows a parameter: as a lit switch, a knob, or what `ModelParamControl` makes of it. */
export type PanelKind = 'switch' | 'knob' | 'other'

export function panelKind(spec: FxParamSpec | undefined, options: readonly string[] | undefined): PanelKind {
  if (options?.length === 2 || (spec?.kind === 'int' && spec.min === 0 && spec.max === 1)) return 'switch'
  // A choice whose texts nobody knows is a text all the same: a knob would write numbers into it.
  if (options?.length || spec?.kind === 'enum' || spec?.kind === 'fader' || spec?.kind === 'values') return 'other'
  return 'knob'
}

/** What can be chosen for a parameter: the console's own list comes before the catalogue's. */
export function optionsOf(
  descriptors: Readonly<ParamDescriptors>,
  param: ParamKey,
  spec: FxParamSpec | undefined,
): readonly string[] | undefined {
  const offered = descriptors[param]?.enumValues
  return offered?.length ? offered : spec?.options
}

export const useOptions = (param: ParamKey, spec: FxParamSpec | undefined): readonly string[] | undefined =>
  useConsoleStore(({ descriptors }) => optionsOf(descriptors, param, spec))
