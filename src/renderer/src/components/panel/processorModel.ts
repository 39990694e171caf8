import type { StripId } from '../../../../shared/domain/entities'
import { P, type ParamKey, paramKey } from '../../../../shared/domain/params'
import { isPluginList, STANDARD_MODELS } from '../../../../shared/fx/plugins'
import type { ProcessorSection } from '../../../../shared/fx/records'
import { useString } from '../../state/selectors'
import { useIsListOutdated, useListedTokens } from './useListedTokens'

const MODEL_PATH = { gate: P.gateModel, eq: P.eqModel, dyn: P.dynModel } satisfies Record<ProcessorSection, string>

export const modelKey = (strip: StripId, section: ProcessorSection): ParamKey => paramKey(strip, MODEL_PATH[section])

/** The code of the model that a section runs; empty until the console has told. */
export const useProcessorModel = (strip: StripId, section: ProcessorSection): string =>
  useString(modelKey(strip, section))

/** Whether the dedicated controls drive the section, rather than a front panel of its model. */
export function useIsStandardModel(strip: StripId, section: ProcessorSection): boolean {
  const model = useProcessorModel(strip, section)
  return model === '' || STANDARD_MODELS[section].has(model.toUpperCase())
}

/** The console is still being asked what the model has that was loaded a moment ago. */
export function useIsModelLoading(strip: StripId, section: ProcessorSection): boolean {
  const listed = useModelTokens(strip, section)
  return useIsListOutdated(useProcessorModel(strip, section), (code) => isPluginList(section, code, listed))
}

/** The parameters of its model for which a section has no dedicated control, in the console's order. */
export const useModelTokens = (strip: StripId, section: ProcessorSection): readonly string[] =>
  useListedTokens(`${strip}/${section}`)
