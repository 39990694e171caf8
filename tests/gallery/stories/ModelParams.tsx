/*
 * Shows the controls that parameters of loaded effects and processors get, and the band bank of a
 * graphic EQ. Models are loaded into their slots and strip at module load; each control then names
 * its parameter by key and takes the matching spec from the catalogue. The last control gets no
 * spec at all, to show how it is drawn without one.
 */
import { ControlRow, Panel } from '../../../src/renderer/src/components/controls/Panel'
import { BandBank } from '../../../src/renderer/src/components/panel/BandBank'
import { ModelParamControl } from '../../../src/renderer/src/components/panel/ModelParamControl'
import { fxModel, fxParamSpec } from '../../../src/shared/fx/catalog'
import { pluginParamSpec } from '../../../src/shared/fx/plugins'
import { loadEffect, loadProcessor } from '../loadModel'

// The slot number ties these calls to the keys below: slot 1 is 'fx.1' and also the slot of
// BandBank. The bare 63 and 125 become string keys, as object keys do in JavaScript.
loadEffect(1, 'GEQ', { 63: -3, 125: 4.5, '1k6': -15, '10k': 6.25 })
loadEffect(2, 'PHASER', { spd: 0.4, stg: 7 })
loadEffect(3, 'VSS3', { ertype: 'Church' })
// Rounds to the nearest 32-bit float, so the ratio is about 3.4000000954 and not equal to 3.4.
loadProcessor('ch.4', 'dyn', 'B160', { ratio: Math.fround(3.4) })

/** One of each kind of control. */
const Kinds = () => (
  <Panel title="Effects and processors" sx={{ width: 900 }}>
    <ControlRow>
      <ModelParamControl param="fx.2/param.spd" spec={fxParamSpec('PHASER', 'spd')} token="spd" />
      <ModelParamControl param="fx.2/param.stg" spec={fxParamSpec('PHASER', 'stg')} token="stg" />
      <ModelParamControl param="fx.1/param.type" spec={fxParamSpec('GEQ', 'type')} token="type" />
      <ModelParamControl param="fx.3/param.ertype" spec={fxParamSpec('VSS3', 'ertype')} token="ertype" />
      <ModelParamControl param="fx.3/param.rvlvl" spec={fxParamSpec('VSS3', 'rvlvl')} token="rvlvl" />
      <ModelParamControl param="fx.3/param.load" spec={fxParamSpec('VSS3', 'load')} token="load" />
      <ModelParamControl param="ch.4/dyn.param.ratio" spec={pluginParamSpec('dyn', 'B160', 'ratio')} token="ratio" />
      <ModelParamControl param="ch.4/dyn.param.unheard" spec={undefined} token="unheard" />
    </ControlRow>
  </Panel>
)

/**
 * Slot and model must agree with the GEQ loaded above. With no such model the bank would get an
 * empty list.
 */
const GraphicEq = () => (
  <Panel title="Graphic EQ" sx={{ width: 900 }}>
    <BandBank slot={1} params={fxModel('GEQ')?.params ?? []} />
  </Panel>
)

export const stories = { Kinds, GraphicEq }
