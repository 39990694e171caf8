import { fxParamSpec } from '../../../../shared/fx/catalog'
import type { FxParamSpec } from '../../../../shared/fx/records'
import { CAPS, type FaceControl, type FaceLayout, type FaceSection } from '../panel/face'
import { mixKnob } from '../panel/faces/controls'
import { FX_LAYOUTS } from './faces/fxLayouts'
import { PCORR_NOTES } from './shapes/pitch'

/** Stands for the slot's own mix, which is no parameter of the model. */
export const FX_MIX_TOKEN = '$fxmix'

export const FX_MIX_SPEC: FxParamSpec = {
  token: FX_MIX_TOKEN,
  kind: 'linear',
  label: 'FX mix',
  unit: '%',
  min: 0,
  max: 100,
  steps: 101,
}

/** Parameters that are set on the model's own drawing. */
const DRAWN_ELSEWHERE: ReadonlyMap<string, ReadonlySet<string>> = new Map([['PCORR', new Set(PCORR_NOTES)]])

const NONE: ReadonlySet<string> = new Set()

/** The panel of an effect, made of what the console lists for its slot, less what the caller draws itself. */
export function fxFaceLayout(model: string, tokens: readonly string[], skip: ReadonlySet<string> = NONE): FaceLayout {
  const drawn = FX_LAYOUTS.get(model)
  const listed = new Set(tokens.map((token) => token.toLowerCase()))
  const isListed = ({ token }: { token: string }) => listed.has(token.toLowerCase())

  const sections = (drawn ?? []).flatMap(({ enable, controls, ...section }): FaceSection[] => {
    const shown = controls.filter((control) => isListed(control) && !skip.has(control.token))
    return shown.length > 0 ? [{ ...section, ...(enable && isListed(enable) && { enable }), controls: shown }] : []
  })

  const switches = (drawn ?? []).flatMap(({ enable }) => enable ?? [])
  const placed = [...sections.flatMap(({ controls }) => controls), ...switches].map(({ token }) => token.toLowerCase())
  const elsewhere = new Set([...placed, ...(DRAWN_ELSEWHERE.get(model) ?? NONE)])
  const others = tokens.filter((token) => !elsewhere.has(token.toLowerCase()) && !skip.has(token))
  if (others.length > 0) {
    const controls = others.map((token) => ({ token, label: readableLabel(model, token), cap: CAPS.grey }))
    sections.push({ title: drawn ? 'More' : 'Controls', rows: 3, controls })
  }
  return { sections: withMix(sections, mixKnob(FX_MIX_TOKEN, FX_MIX_SPEC.label)) }
}

/** At the end of the model's own output, if it has one. */
function withMix(sections: readonly FaceSection[], control: FaceControl): FaceSection[] {
  const output = sections.find(({ title }) => title === 'Output')
  if (!output) return [...sections, { title: 'Output', controls: [control] }]
  return sections.map((section) =>
    section === output ? { ...section, controls: [...section.controls, control] } : section,
  )
}

function readableLabel(model: string, token: string): string {
  const words = (fxParamSpec(model, token)?.label || token).replace(/[_-]+/g, ' ').trim()
  return words.charAt(0).toUpperCase() + words.slice(1)
}
