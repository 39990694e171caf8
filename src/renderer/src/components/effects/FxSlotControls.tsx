import Alert from '@mui/material/Alert'
import Stack from '@mui/material/Stack'
import { memo, useMemo } from 'react'
import { fxId } from '../../../../shared/domain/entities'
import { fxParamPath, P, paramKey } from '../../../../shared/domain/params'
import { fxModel, fxModelName, fxParamSpec } from '../../../../shared/fx/catalog'
import { BandBank, isBandBank, isBandParam } from '../panel/BandBank'
import { FacePanel } from '../panel/FacePanel'
import { mixLabelled } from '../panel/fxLabels'
import { useIsListOutdated, useListedTokens } from '../panel/useListedTokens'
import { FX_MIX_SPEC, FX_MIX_TOKEN, fxFaceLayout } from './fxFaceLayout'
import { FxVisual } from './graphics/FxVisual'

interface FxSlotControlsProps {
  slot: number
  /** The code of the loaded effect. */
  model: string
  /** Lets the panel spread sideways where there is room. */
  fit?: boolean | undefined
}

/** All that can be set of a loaded effect: on its drawing, on its front panel, on the faders of its bands. */
export const FxSlotControls = memo(({ slot, model, fit }: FxSlotControlsProps) => {
  const listed = useOwnTokens(slot, model)
  const params = fxModel(model)?.params ?? NONE
  const bands = isBandBank(params) ? params.filter((spec) => isBandParam(spec) && listed.includes(spec.token)) : NONE
  return (
    <Stack spacing={1.5}>
      <FxVisual slot={slot} model={model} />
      <FxPanel slot={slot} model={model} listed={listed} fit={fit} />
      {bands.length > 0 && <BandBank slot={slot} params={bands} />}
      {listed.length === 0 && <Alert severity="info">Loading parameters…</Alert>}
    </Stack>
  )
})

const NONE: readonly never[] = []

/** What the console lists for the effect; nothing while that is still the list of the one before. */
function useOwnTokens(slot: number, model: string): readonly string[] {
  const listed = useListedTokens(fxId(slot))
  return useIsListOutdated(model, (code) => isListOf(code, listed)) ? NONE : listed
}

function isListOf(model: string, listed: readonly string[]): boolean {
  const params = fxModel(model)?.params ?? NONE
  return params.length === listed.length && params.every(({ token }) => listed.includes(token))
}

function FxPanel({ slot, model, listed, fit }: FxSlotControlsProps & { listed: readonly string[] }) {
  const layout = useMemo(() => {
    const params = fxModel(model)?.params ?? NONE
    const known = params.map(({ token }) => token)
    // As on the device; the console may list them otherwise.
    const ordered = [
      ...known.filter((token) => listed.includes(token)),
      ...listed.filter((token) => !known.includes(token)),
    ]
    const bands = isBandBank(params) ? params.filter(isBandParam).map(({ token }) => token) : NONE
    return fxFaceLayout(model, ordered, new Set(bands))
  }, [model, listed])
  return (
    <FacePanel
      fit={fit}
      name={fxModelName(model)}
      layout={layout}
      keyFor={(token) => paramKey(fxId(slot), token === FX_MIX_TOKEN ? P.fxMix : fxParamPath(token))}
      specFor={(token) => (token === FX_MIX_TOKEN ? FX_MIX_SPEC : mixLabelled(fxParamSpec(model, token), model))}
    />
  )
}
