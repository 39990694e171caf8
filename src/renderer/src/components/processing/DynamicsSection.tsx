/*
 * Lays out a strip's dynamics: the processor with its knobs, curve and gain reduction, then the
 * sidechain and the crossover. Whether the loaded model is a standard one decides what is drawn
 * here. A standard model gets the curve and the full row of knobs, while another keeps the meter,
 * the makeup and the mix.
 */
import type { StripId } from '../../../../shared/domain/entities'
import { P, type ParamPath, paramKey } from '../../../../shared/domain/params'
import { FALLBACK_RANGES } from '../bound/fallbackRanges'
import { fmt } from '../bound/fmt'
import { RangedKnob } from '../bound/RangedKnob'
import { ControlRow } from '../controls/Panel'
import { useIsModelLoading, useIsStandardModel, useProcessorModel } from '../panel/processorModel'
import { CrossoverPanel } from './CrossoverPanel'
import { CurveArea } from './CurveArea'
import { DynamicsCurve } from './DynamicsCurve'
import { DynamicsBody, PanelStack, ProcessorPanel } from './ProcessorPanel'
import { SidechainPanel } from './SidechainPanel'

export function DynamicsSection({ strip }: { strip: StripId }) {
  const isStandard = useIsStandardModel(strip, 'dyn')
  // Matters for the standard model only, since nothing but the curve reads it.
  const expands = useProcessorModel(strip, 'dyn').toUpperCase() === 'EXP'
  // CurveArea calls this with the side that it has measured. It must not be used as a component:
  // the function is new on each render, so React would take it for another type and mount the
  // curve afresh, losing its state.
  const drawCurve = (size: number) => <DynamicsCurve strip={strip} size={size} expands={expands} />
  // The meter is full at 24 dB of reduction. Passing undefined as the curve makes CurveArea shrink
  // to the meter, which then has a fixed height instead of one that follows the curve.
  return (
    <PanelStack>
      <ProcessorPanel strip={strip} section="dyn" isLoading={useIsModelLoading(strip, 'dyn')}>
        <DynamicsBody
          strip={strip}
          section="dyn"
          knobs={<DynamicsKnobs strip={strip} isStandard={isStandard} />}
          curve={<CurveArea strip={strip} signal="dynGr" fullDb={24} curve={isStandard ? drawCurve : undefined} />}
        />
      </ProcessorPanel>
      <SidechainPanel strip={strip} section="dyn" />
      <CrossoverPanel strip={strip} />
    </PanelStack>
  )
}

const ranges = FALLBACK_RANGES

/** Every model of the console has a makeup gain and a mix. */
function DynamicsKnobs({ strip, isStandard }: { strip: StripId; isStandard: boolean }) {
  // Binds a knob to a setting of the strip now shown, so all knobs move to another strip together.
  const on = (path: ParamPath) => ({ always: true, param: paramKey(strip, path) })
  // The six knobs inside the condition belong to the standard model; makeup and mix stand outside
  // it and are drawn for any model.
  return (
    <ControlRow>
      {isStandard && (
        <>
          <RangedKnob
            {...on(P.dynThreshold)}
            label="Threshold"
            fallback={ranges.dynThreshold}
            format={fmt.db}
            size={64}
          />
          <RangedKnob {...on(P.dynRatio)} label="Ratio" fallback={ranges.dynRatio} format={fmt.ratio} size={64} />
          <RangedKnob {...on(P.dynKnee)} label="Knee" fallback={ranges.dynKnee} format={fmt.int} />
          <RangedKnob {...on(P.dynAttack)} label="Attack" fallback={ranges.dynAttack} format={fmt.ms} />
          <RangedKnob {...on(P.dynHold)} label="Hold" fallback={ranges.dynHold} format={fmt.ms} />
          <RangedKnob {...on(P.dynRelease)} label="Release" fallback={ranges.dynRelease} format={fmt.ms} />
        </>
      )}
      <RangedKnob {...on(P.dynMakeup)} label="Makeup" fallback={ranges.dynMakeup} format={fmt.db} defaultValue={0} />
      <RangedKnob {...on(P.dynMix)} label="Mix" fallback={ranges.percent} format={fmt.pct} defaultValue={100} />
    </ControlRow>
  )
}
