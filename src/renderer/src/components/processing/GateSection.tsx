/*
 * Puts together the gate tab: the processor panel with knobs and a curve, and the sidechain panel
 * below it. The model decides what is drawn. The knobs need the standard model, and the curve
 * needs a standard model that is not a ducker.
 */
import type { StripId } from '../../../../shared/domain/entities'
import { P, type ParamPath, paramKey } from '../../../../shared/domain/params'
import { FALLBACK_RANGES } from '../bound/fallbackRanges'
import { fmt } from '../bound/fmt'
import { RangedKnob } from '../bound/RangedKnob'
import { ControlRow } from '../controls/Panel'
import { useIsModelLoading, useIsStandardModel, useProcessorModel } from '../panel/processorModel'
import { CurveArea } from './CurveArea'
import { GateCurve } from './GateCurve'
import { DynamicsBody, PanelStack, ProcessorPanel } from './ProcessorPanel'
import { SidechainPanel } from './SidechainPanel'

export function GateSection({ strip }: { strip: StripId }) {
  // With another model the knobs fall away, but DynamicsBody still shows the model's own
  // parameters in their place.
  const isStandard = useIsStandardModel(strip, 'gate')
  // A ducker follows another signal: no curve tells what it does to its own.
  const isDucker = useProcessorModel(strip, 'gate').toUpperCase() === 'DUCK'
  // A function rather than an element, so that the size can be filled in where the curve is drawn.
  // CurveArea gets undefined instead when there is no curve to show.
  const drawCurve = (size: number) => <GateCurve strip={strip} size={size} />
  // useIsModelLoading is a hook called inside the markup, so this return must not come to stand
  // behind a condition.
  return (
    <PanelStack>
      <ProcessorPanel strip={strip} section="gate" isLoading={useIsModelLoading(strip, 'gate')}>
        <DynamicsBody
          strip={strip}
          section="gate"
          knobs={isStandard && <GateKnobs strip={strip} />}
          curve={
            <CurveArea
              strip={strip}
              signal="gateGr"
              fullDb={60}
              curve={isStandard && !isDucker ? drawCurve : undefined}
            />
          }
        />
      </ProcessorPanel>
      <SidechainPanel strip={strip} section="gate" />
    </PanelStack>
  )
}

const ranges = FALLBACK_RANGES

function GateKnobs({ strip }: { strip: StripId }) {
  // Spread into each knob, so that all five share the same always flag and differ in path, label,
  // range and format.
  const on = (path: ParamPath) => ({ always: true, param: paramKey(strip, path) })
  return (
    <ControlRow>
      <RangedKnob
        {...on(P.gateThreshold)}
        label="Threshold"
        fallback={ranges.gateThreshold}
        format={fmt.db}
        size={64}
      />
      <RangedKnob {...on(P.gateRange)} label="Range" fallback={ranges.gateRange} format={fmt.db} />
      <RangedKnob {...on(P.gateAttack)} label="Attack" fallback={ranges.gateAttack} format={fmt.ms} />
      <RangedKnob {...on(P.gateHold)} label="Hold" fallback={ranges.gateHold} format={fmt.ms} />
      <RangedKnob {...on(P.gateRelease)} label="Release" fallback={ranges.gateRelease} format={fmt.ms} />
    </ControlRow>
  )
}
