import { fxModelName } from '../../../../shared/fx/catalog'
import type { FxParamSpec } from '../../../../shared/fx/records'

/** The console's catalogue has its labels in lower case. */
export const fxLabel = (label: string): string => label.charAt(0).toUpperCase() + label.slice(1)

/** Tells the mix that an effect has itself from the mix of its slot. */
export const mixLabelled = (spec: FxParamSpec | undefined, model: string): FxParamSpec | undefined =>
  spec?.token === 'mix' ? { ...spec, label: `${fxModelName(model)} mix` } : spec
