/*
 * Shows number fields, selects, knobs and optional toggles on channel 3, with the awkward cases
 * next to the plain ones. The values are set once when the module loads, and all three stories
 * read the same keys, so 'ch.3/filter.lowCut.on' is behind a toggle in both `Fields` and `Knobs`.
 * Parameters such as 'ch.3/delay.time' and 'ch.3/width' get no value here, to show what a control
 * does without one.
 */
import { useTheme } from '@mui/material/styles'
import type { ReactNode } from 'react'
import { FALLBACK_RANGES } from '../../../src/renderer/src/components/bound/fallbackRanges'
import { fmt } from '../../../src/renderer/src/components/bound/fmt'
import { NumericParamField } from '../../../src/renderer/src/components/bound/NumericParamField'
import { OptionalToggle } from '../../../src/renderer/src/components/bound/OptionalToggle'
import { ParamSelect } from '../../../src/renderer/src/components/bound/ParamSelect'
import { RangedKnob } from '../../../src/renderer/src/components/bound/RangedKnob'
import { ConfirmDialogHost } from '../../../src/renderer/src/components/controls/ConfirmDialogHost'
import { confirm } from '../../../src/renderer/src/components/controls/confirm'
import { HintTooltip } from '../../../src/renderer/src/components/controls/HintTooltip'
import { ControlRow, Panel } from '../../../src/renderer/src/components/controls/Panel'
import { formatFreq } from '../../../src/shared/utils/faderLaw'
import { onDesk } from '../inside'

// No ranges are passed, so these keys get values but no descriptors, and the fields and knobs
// below each bring a fallback range. The slope is the string '24', as in the select's options, not
// a number.
onDesk({
  'ch.3/filter.lowCut.on': true,
  'ch.3/filter.lowCut.freq': 1234,
  'ch.3/filter.lowCut.slope': '24',
  'ch.3/eq.band.2.gain': 3,
  'ch.3/gate.attack': Math.fround(4.5),
  'ch.3/dyn.model': 'comp',
  'ch.3/eq.model': 'NEW-EQ',
  'ch.3/pan': -30,
})

/**
 * Gives the stories one frame of a fixed width of 640, so the controls wrap alike whatever the
 * window's size.
 */
const Section = ({ title, actions, children }: { title: string; actions?: ReactNode; children: ReactNode }) => (
  <Panel title={title} actions={actions} sx={{ width: 640 }}>
    <ControlRow>{children}</ControlRow>
  </Panel>
)

/**
 * The four fields differ in what they are given: the frequency has its own format and width, the
 * gain only a unit, the attack a hidden label. The last one names a parameter that has no value
 * here.
 */
function Fields() {
  const { palette } = useTheme()
  return (
    <Section
      title="Low cut"
      actions={
        <OptionalToggle param="ch.3/filter.lowCut.on" activeColor={palette.success.main} aria-label="Low cut">
          ON
        </OptionalToggle>
      }
    >
      <NumericParamField
        param="ch.3/filter.lowCut.freq"
        label="Frequency"
        fallback={FALLBACK_RANGES.lowCut}
        format={formatFreq}
        unit="Hz"
        width={120}
      />
      <NumericParamField param="ch.3/eq.band.2.gain" label="Gain" fallback={FALLBACK_RANGES.eqGain} unit="dB" />
      <NumericParamField param="ch.3/gate.attack" label="Attack" fallback={FALLBACK_RANGES.gateAttack} hideLabel />
      <NumericParamField param="ch.3/delay.time" label="Not there" fallback={FALLBACK_RANGES.eqQ} format={fmt.q} />
    </Section>
  )
}

/**
 * Hands back what `confirm` returns, so the select can wait for the answer before it changes the
 * model. `Choices` needs its own `ConfirmDialogHost`, as the question has nowhere else in the
 * story to appear.
 */
const askFirst = (choice: string) =>
  confirm({ title: `Load ${choice}?`, message: 'The settings of the old one will be lost.', confirmLabel: 'Load' })

/**
 * Each select meets its value differently. '24' is listed and labelled '24 dB/oct'; 'comp' differs
 * from the option 'COMP' in case only; 'NEW-EQ' isn't among the options; and the gate's model has
 * no value, so it comes with a fallback.
 */
const Choices = () => (
  <Section title="Choices">
    <ParamSelect
      param="ch.3/filter.lowCut.slope"
      label="Slope"
      options={['6', '12', '18', '24']}
      optionLabel={(slope) => `${slope} dB/oct`}
    />
    <ParamSelect param="ch.3/dyn.model" label="Model" options={['COMP', 'LIMIT']} confirmChange={askFirst} />
    <ParamSelect param="ch.3/eq.model" label="Not listed" options={['STD', 'SOUL']} />
    <ParamSelect param="ch.3/gate.model" label="Not there" options={['GATE']} fallbackValue="GATE" />
    <ConfirmDialogHost />
  </Section>
)

/**
 * The two width knobs share a parameter without a value and differ in `always`, which only the
 * second sets. 'ch.3/busMono' has no value either. The last toggle is disabled inside a tooltip, a
 * case worth keeping because a disabled button gives no mouse events of its own.
 */
function Knobs() {
  const { wing } = useTheme()
  return (
    <Section title="Knobs and buttons">
      <RangedKnob param="ch.3/pan" label="Pan" fallback={FALLBACK_RANGES.pan} format={fmt.pan} bipolar />
      <RangedKnob param="ch.3/width" label="Left out" fallback={FALLBACK_RANGES.width} />
      <RangedKnob param="ch.3/width" label="Width" fallback={FALLBACK_RANGES.width} format={fmt.pct} always bipolar />
      <OptionalToggle param="ch.3/busMono" activeColor={wing.colors.solo}>
        LEFT OUT
      </OptionalToggle>
      <HintTooltip title="Off while the channel is linked">
        <OptionalToggle param="ch.3/filter.lowCut.on" activeColor={wing.colors.solo} disabled>
          HINTED
        </OptionalToggle>
      </HintTooltip>
    </Section>
  )
}

export const stories = { Fields, Choices, Knobs }
