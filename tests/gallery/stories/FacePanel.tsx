/*
 * Draws processor and effect models as faceplates, and one gate section as a page would hold it.
 * Models are loaded into the desk while the module is evaluated, so the stories find their strip
 * or slot filled when they render. Two plates can share a strip because they use different
 * sections: 'ch.10' holds an eq and a gate, 'ch.11' an eq and a dyn.
 */
import type { ReactNode } from 'react'
import { ConfirmDialogHost } from '../../../src/renderer/src/components/controls/ConfirmDialogHost'
import { Panel } from '../../../src/renderer/src/components/controls/Panel'
import { FacePanel } from '../../../src/renderer/src/components/panel/FacePanel'
import { Faceplate } from '../../../src/renderer/src/components/panel/Faceplate'
import { CAPS, type FaceLayout } from '../../../src/renderer/src/components/panel/face'
import { ProcessorModelParams } from '../../../src/renderer/src/components/panel/ProcessorModelParams'
import { ProcessorModelSelect } from '../../../src/renderer/src/components/panel/ProcessorModelSelect'
import type { StripId } from '../../../src/shared/domain/entities'
import type { ParamValue } from '../../../src/shared/domain/params'
import { fxParamSpec } from '../../../src/shared/fx/catalog'
import { pluginModel } from '../../../src/shared/fx/plugins'
import type { ProcessorSection } from '../../../src/shared/fx/records'
import { loadEffect, loadProcessor } from '../loadModel'

/** A model on a strip of its own. */
function plate(strip: StripId, section: ProcessorSection, model: string, settings: Record<string, ParamValue>) {
  // Runs when plate is called, not when the returned component renders, so mounting the story
  // again does not load the settings anew.
  loadProcessor(strip, section, model, settings)
  // If no model is found the token list is empty, and the plate is still drawn.
  const tokens = pluginModel(section, model)?.params.map(({ token }) => token) ?? []
  return () => <Faceplate strip={strip} section={section} model={model} tokens={tokens} />
}

/**
 * FacePanel takes its layout and its lookups as props, while Faceplate above is given a strip, a
 * section and a model.
 */
const MODULATION: FaceLayout = {
  sections: [
    {
      title: 'Modulation',
      rows: 2,
      enable: { token: 'on' },
      controls: [
        { token: 'spd', label: 'Speed', cap: CAPS.blue },
        { token: 'depth', label: 'Depth', cap: CAPS.blue, scale: ['0', '100'] },
        { token: 'stg', label: 'Stages', cap: CAPS.orange },
      ],
    },
  ],
}
// Slot 4 must match the prefix that keyFor builds in SwitchedOut, where 'spd' becomes
// 'fx.4/param.spd'. No settings are passed, so the 'on' token gets no value from here.
loadEffect(4, 'PHASER')

/**
 * The id must be unique in a page, so a story should hold no more than one Width.
 */
const Width = ({ px, children }: { px: number; children: ReactNode }) => (
  <div id="room" style={{ width: px, marginBottom: 16 }}>
    {children}
  </div>
)

/**
 * Called at module level to give each plate one lasting component type. Inside a story, each
 * render would make a new type and React would remount the plate.
 */
const E88 = plate('ch.10', 'eq', 'E88', { lf: 6, hq: 'HIG' })
const Gate = plate('ch.10', 'gate', 'DS902', { f: 4133, mode: 'HF' })
const Pulsar = plate('ch.11', 'eq', 'PULSAR', { eq1: 1 })
const Fairkid = plate('ch.11', 'dyn', 'F670', {})

/** As a page shows a section: the panel is there for what its dedicated controls lack. */
const Section = ({ strip }: { strip: StripId }) => (
  <Panel title="Gate" actions={<ProcessorModelSelect strip={strip} section="gate" />} sx={{ width: 700 }}>
    <ProcessorModelParams strip={strip} section="gate" />
    <ConfirmDialogHost />
  </Panel>
)
// A strip apart from 'ch.10', so choosing another model in this section leaves the Gate plate
// alone.
loadProcessor('ch.12', 'gate', 'DS902')

export const stories = {
  Model: () => <Section strip="ch.12" />,
  E88: () => (
    <Width px={1060}>
      <E88 />
    </Width>
  ),
  Gate: () => (
    <Width px={1060}>
      <Gate />
    </Width>
  ),
  Pulsar: () => (
    <Width px={1060}>
      <Pulsar />
    </Width>
  ),
  Compressor: () => (
    <Width px={560}>
      <Fairkid />
    </Width>
  ),
  SwitchedOut: () => (
    <FacePanel
      name="Phaser"
      layout={MODULATION}
      keyFor={(token) => `fx.4/param.${token}`}
      specFor={(token) => fxParamSpec('PHASER', token)}
    />
  ),
}
