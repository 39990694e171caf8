/*
 * Puts a processor or effect model on the gallery's console, with a descriptor and a value for its
 * parameters. Both loaders first write the model's own keys through `onDesk`, then hand `describe`
 * the parameter list from the catalog and a function that binds a token to its descriptor. The
 * descriptors come from the main process's own bindings, so keys and ranges aren't written a
 * second time here.
 */
import { fxParamBinding, processorBinding } from '../../src/main/protocol/wing/modelBindings'
import { useConsoleStore } from '../../src/renderer/src/state/consoleStore'
import type { StripId } from '../../src/shared/domain/entities'
import { type ParamDescriptor, type ParamKey, type ParamValue, paramKey } from '../../src/shared/domain/params'
import { fxModel } from '../../src/shared/fx/catalog'
import { pluginModel } from '../../src/shared/fx/plugins'
import type { FxParamSpec, ProcessorSection } from '../../src/shared/fx/records'
import { onDesk } from './inside'

type Settings = Record<string, ParamValue>

/** The console behind the gallery loads a model into a strip, and describes its parameters as a real one does. */
export function loadProcessor(strip: StripId, section: ProcessorSection, code: string, settings: Settings = {}): void {
  onDesk({ [paramKey(strip, `${section}.model`)]: code, [paramKey(strip, `${section}.on`)]: true })
  describe(
    pluginModel(section, code)?.params,
    (token) => processorBinding(strip, section, token, code)?.descriptor,
    settings,
  )
}

/** The same for an effect slot. */
export function loadEffect(slot: number, code: string, settings: Settings = {}): void {
  onDesk({ [`fx.${slot}/model`]: code, [`fx.${slot}/mix`]: 100 })
  describe(fxModel(code)?.params, (token) => fxParamBinding(slot, token, code).descriptor, settings)
}

/**
 * A code the catalog doesn't know gives no parameter list, and the empty default then adds
 * nothing.
 */
function describe(
  params: readonly FxParamSpec[] = [],
  descriptorOf: (token: string) => ParamDescriptor | undefined,
  settings: Settings,
): void {
  const desk = useConsoleStore.getState()
  // A parameter without a descriptor is left out whole, value included. `??` lets a setting of 0,
  // false or '' win over the usual value.
  const found = params.flatMap((spec) => {
    const descriptor = descriptorOf(spec.token)
    return descriptor ? [{ descriptor, value: settings[spec.token] ?? usualValue(spec) }] : []
  })
  desk.setDescriptors([...Object.values(desk.descriptors), ...found.map(({ descriptor }) => descriptor)])
  desk.apply(found.map(({ descriptor, value }) => ({ key: descriptor.key as ParamKey, value })))
}

/**
 * The order of the checks matters: an enum or int never reaches the midpoint. Another kind with
 * limits 20 and 220 gets 120, or the first of `values` if there are any; without limits it gets
 * 0.5.
 */
function usualValue({ kind, min = 0, max = 1, options, values }: FxParamSpec): ParamValue {
  if (kind === 'enum') return options?.[0] ?? 'CLASSIC'
  if (kind === 'fader') return -6.5
  if (kind === 'int') return min
  return values?.[0] ?? (min + max) / 2
}
