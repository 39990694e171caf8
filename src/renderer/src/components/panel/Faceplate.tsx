import { useMemo } from 'react'
import type { StripId } from '../../../../shared/domain/entities'
import { paramKey, processorParamPath } from '../../../../shared/domain/params'
import { pluginModelName, pluginParamSpec } from '../../../../shared/fx/plugins'
import type { ProcessorSection } from '../../../../shared/fx/records'
import { FacePanel } from './FacePanel'
import { faceLayout } from './faceLayout'

interface FaceplateProps {
  strip: StripId
  section: ProcessorSection
  /** The code of the loaded model. */
  model: string
  /** The parameters that the console lists for it. */
  tokens: readonly string[]
}

/** The front panel of the model in a strip's gate, EQ or dynamics. */
export function Faceplate({ strip, section, model, tokens }: FaceplateProps) {
  const layout = useMemo(() => faceLayout(section, model, tokens), [section, model, tokens])
  return (
    <FacePanel
      fit
      id={`${section}-model-params`}
      name={pluginModelName(section, model)}
      layout={layout}
      keyFor={(token) => paramKey(strip, processorParamPath(section, token))}
      specFor={(token) => pluginParamSpec(section, model, token)}
    />
  )
}
