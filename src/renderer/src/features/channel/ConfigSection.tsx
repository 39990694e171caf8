/*
 * Lays out a strip's settings outside its signal processing as a grid of panels. The panels take
 * the strip and work out their own parameter keys, so nothing passes between them and the console
 * store is what they share. Parts that depend on a parameter, such as the group panel and the
 * fader field, appear once the console has it for this strip.
 */
import Chip from '@mui/material/Chip'
import Stack from '@mui/material/Stack'
import { useTheme } from '@mui/material/styles'
import { type StripId, stripDefaultLabel } from '../../../../shared/domain/entities'
import { P, paramKey } from '../../../../shared/domain/params'
import { formatDb } from '../../../../shared/utils/faderLaw'
import { FALLBACK_RANGES } from '../../components/bound/fallbackRanges'
import { fmt } from '../../components/bound/fmt'
import { NumericParamField } from '../../components/bound/NumericParamField'
import { OptionalToggle } from '../../components/bound/OptionalToggle'
import { RangedKnob } from '../../components/bound/RangedKnob'
import { ControlRow, Panel, PanelHint } from '../../components/controls/Panel'
import { ColorSwatches } from '../../components/strip/ColorSwatches'
import { useConsoleStore } from '../../state/consoleStore'
import { useIdentityKey } from '../../state/identitySelectors'
import { useHasParam, useString } from '../../state/selectors'
import { DelayPanel } from './DelayPanel'
import { GroupToggles } from './GroupToggles'
import { IconPicker } from './IconPicker'
import { InputKnobs } from './InputKnobs'
import { ProcessingOrderPanel } from './ProcessingOrderPanel'
import { TabGrid } from './TabGrid'

interface ConfigSectionProps {
  strip: StripId
  /** For strips without a preamp tab, which has the same controls. */
  showInput: boolean
}

/** All of a strip that isn't signal processing. */
export function ConfigSection({ strip, showInput }: ConfigSectionProps) {
  // GroupToggles makes the same test, but it can only empty itself. Testing here as well keeps a
  // titled panel with nothing in it off the page. The selector gives a boolean, so other changes
  // to the descriptors don't render the section again.
  const canJoinGroups = useConsoleStore(({ descriptors }) => paramKey(strip, P.tags) in descriptors)
  // The group buttons are keyed by strip, so a change of strip mounts them anew and nothing they
  // hold carries over.
  return (
    <TabGrid>
      <IdentityPanel strip={strip} />
      <MixPanel strip={strip} />
      <DelayPanel strip={strip} />
      <ProcessingOrderPanel strip={strip} />
      {canJoinGroups && (
        <Panel title="DCA & mute groups">
          <GroupToggles key={strip} strip={strip} />
        </Panel>
      )}
      {showInput && (
        <Panel title="Input">
          <ControlRow>
            <InputKnobs strip={strip} />
          </ControlRow>
        </Panel>
      )}
    </TabGrid>
  )
}

/**
 * Colour and icon share a panel with the link because, while linked, the strip takes both from its
 * source.
 */
function IdentityPanel({ strip }: { strip: StripId }) {
  const { palette } = useTheme()
  // Looked up with useIdentityKey, as the colour button does for its colour, and not built with
  // paramKey like the link below.
  const icon = useIdentityKey(strip, 'icon')
  const link = paramKey(strip, P.customLink)
  // The hint explains the link toggle, so it is shown only where the strip has that parameter.
  const canLink = useHasParam(link)
  return (
    <Panel title="Colour & icon">
      <ControlRow>
        <ColorSwatches strip={strip} />
        <Stack sx={{ gap: 1, alignItems: 'flex-start' }}>
          <IconPicker param={icon} width={240} />
          <OptionalToggle
            param={link}
            activeColor={palette.primary.main}
            aria-label={`${stripDefaultLabel(strip)} custom link`}
          >
            LINK TO SOURCE
          </OptionalToggle>
        </Stack>
      </ControlRow>
      {canLink && (
        <PanelHint>Link to source: the strip takes its name, colour and icon from its input source.</PanelHint>
      )}
    </Panel>
  )
}

/**
 * Modes without an entry, such as M, give undefined, and then no chip is shown. Partial makes the
 * compiler reckon with that.
 */
const MODE_LABEL: Partial<Record<string, string>> = { ST: 'Stereo source', 'M/S': 'Mid/side source' }

/**
 * Gathers a strip's place in the mix: pan, width, level, mute, the solo keys and mono. The mode
 * chip at the end only informs and can't be clicked.
 */
function MixPanel({ strip }: { strip: StripId }) {
  const { palette, wing } = useTheme()
  const label = stripDefaultLabel(strip)
  const fader = paramKey(strip, P.fader)
  const mute = paramKey(strip, P.mute)
  // The fader field is left out altogether where the strip has no fader, and the row closes up.
  const hasFader = useHasParam(fader)
  // Falls back to M, which has no label, so no chip appears before the mode is known. Upper case
  // lets a value such as m/s find the M/S entry.
  const mode = MODE_LABEL[useString(paramKey(strip, P.inputMode), 'M').toUpperCase()]
  // Pan and width are both bipolar but have different defaults, 0 for pan and 100 for width. Solo
  // and solo safe share one colour, so their text tells them apart.
  return (
    <Panel title="Mix">
      <ControlRow>
        <RangedKnob
          param={paramKey(strip, P.pan)}
          label="Pan"
          fallback={FALLBACK_RANGES.pan}
          format={fmt.pan}
          size={64}
          bipolar
          sideways
          defaultValue={0}
        />
        <RangedKnob
          param={paramKey(strip, P.width)}
          label="Width"
          fallback={FALLBACK_RANGES.width}
          format={fmt.pct}
          bipolar
          defaultValue={100}
        />
        {hasFader && (
          <NumericParamField
            param={fader}
            label="Fader"
            fallback={FALLBACK_RANGES.fader}
            format={formatDb}
            unit="dB"
            width={120}
          />
        )}
        <OptionalToggle param={mute} activeColor={wing.colors.mute} aria-label={`${label} mute`}>
          MUTE
        </OptionalToggle>
        <OptionalToggle param={paramKey(strip, P.solo)} activeColor={wing.colors.solo} aria-label={`${label} solo`}>
          SOLO
        </OptionalToggle>
        <OptionalToggle
          param={paramKey(strip, P.soloSafe)}
          activeColor={wing.colors.solo}
          aria-label={`${label} solo safe`}
        >
          SOLO SAFE
        </OptionalToggle>
        <OptionalToggle
          param={paramKey(strip, P.busMono)}
          activeColor={palette.primary.main}
          aria-label={`${label} mono`}
        >
          MONO
        </OptionalToggle>
        {mode && <Chip size="small" variant="outlined" label={mode} />}
      </ControlRow>
    </Panel>
  )
}
