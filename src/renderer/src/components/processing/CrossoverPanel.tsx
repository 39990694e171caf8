/*
 * Shows the controls that confine a strip's compressor to one band of the spectrum. The band type
 * decides how much is drawn: nothing where the strip has no such parameter, the band list and the
 * listen button while it is OFF, and the frequency and depth knobs as well for any other band.
 */
import { useTheme } from '@mui/material/styles'
import type { StripId } from '../../../../shared/domain/entities'
import { P, paramKey } from '../../../../shared/domain/params'
import { useHasParam, useString } from '../../state/selectors'
import { FALLBACK_RANGES } from '../bound/fallbackRanges'
import { fmt } from '../bound/fmt'
import { OptionalToggle } from '../bound/OptionalToggle'
import { ParamSelect } from '../bound/ParamSelect'
import { RangedKnob } from '../bound/RangedKnob'
import { ControlRow, Panel, PanelHint } from '../controls/Panel'
import { XO_LABEL } from './sidechainLabels'

/** The part of the spectrum that a compressor works on. */
export function CrossoverPanel({ strip }: { strip: StripId }) {
  const { wing } = useTheme()
  const type = paramKey(strip, P.dynXoType)
  const exists = useHasParam(type)
  // Without a value the band counts as OFF, so the two knobs stay hidden until a band is known.
  // Upper case makes "off" and "OFF" the same.
  const isOff = useString(type, 'OFF').toUpperCase() === 'OFF'
  // Stands after the hooks: React needs them in the same order on each render, and the parameter
  // may appear or vanish while the panel is mounted.
  if (!exists) return null
  return (
    <Panel
      title="Compressor crossover"
      actions={
        <OptionalToggle
          param={paramKey(strip, P.dynXoListen)}
          activeColor={wing.colors.solo}
          aria-label="Listen to the crossover band"
        >
          LISTEN
        </OptionalToggle>
      }
    >
      <ControlRow>
        <ParamSelect
          param={type}
          label="Band"
          options={Object.keys(XO_LABEL)}
          optionLabel={(code) => XO_LABEL[code] ?? code}
          width={170}
        />
        {!isOff && (
          <>
            <RangedKnob
              always
              param={paramKey(strip, P.dynXoFreq)}
              label="Frequency"
              fallback={FALLBACK_RANGES.scFreq}
              format={fmt.hz}
            />
            <RangedKnob
              always
              param={paramKey(strip, P.dynXoDepth)}
              label="Depth"
              fallback={FALLBACK_RANGES.xoDepth}
              format={fmt.db}
            />
          </>
        )}
      </ControlRow>
      <PanelHint>
        The compressor acts only on the chosen band: e.g. highs only to tame sibilance, lows only to control boom.
      </PanelHint>
    </Panel>
  )
}
