import { useShallow } from 'zustand/react/shallow'
import type { StripId } from '../../../../shared/domain/entities'
import { P, type ParamKey, paramKey } from '../../../../shared/domain/params'
import { STANDARD_MODELS } from '../../../../shared/fx/plugins'
import type { ProcessorSection } from '../../../../shared/fx/records'
import { type ParamDescriptors, useConsoleStore } from '../../state/consoleStore'
import { useString } from '../../state/selectors'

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

/** The parameters of its model for which a section has no dedicated control, in the console's order. */
export const useModelTokens = (strip: StripId, section: ProcessorSection): readonly string[] =>
  useConsoleStore(useShallow(({ descriptors }) => tokensOf(descriptors).get(`${strip}/${section}`) ?? NONE))

const NONE: readonly string[] = []
const MODEL_PARAM = /^([^/]+\/(?:gate|eq|dyn))\.param\.(.+)$/

type ModelTokens = ReadonlyMap<string, readonly string[]>
const tokensByDescriptors = new WeakMap<Readonly<ParamDescriptors>, ModelTokens>()

/** Found for all strips in one walk: the next strip is opened without another, and there are 17,000 keys. */
function tokensOf(descriptors: Readonly<ParamDescriptors>): ModelTokens {
  const known = tokensByDescriptors.get(descriptors)
  if (known) return known
  const tokens = new Map<string, string[]>()
  for (const key in descriptors) {
    const [, section, token] = MODEL_PARAM.exec(key) ?? []
    if (!section || !token) continue
    const ofSection = tokens.get(section)
    if (ofSection) ofSection.push(token)
    else tokens.set(section, [token])
  }
  tokensByDescriptors.set(descriptors, tokens)
  return tokens
}
