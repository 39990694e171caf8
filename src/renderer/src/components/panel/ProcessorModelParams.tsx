import type { StripId } from '../../../../shared/domain/entities'
import type { ProcessorSection } from '../../../../shared/fx/records'
import { Faceplate } from './Faceplate'
import { useModelTokens, useProcessorModel } from './processorModel'

/** What a section's model has besides the dedicated controls, as a front panel; nothing where that is nothing. */
export function ProcessorModelParams({ strip, section }: { strip: StripId; section: ProcessorSection }) {
  const model = useProcessorModel(strip, section)
  const tokens = useModelTokens(strip, section)
  return tokens.length > 0 && <Faceplate strip={strip} section={section} model={model} tokens={tokens} />
}
