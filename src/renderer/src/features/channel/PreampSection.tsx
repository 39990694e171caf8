/*
 * Lays out up to three panels for a strip: its input source, its preamp and its filters. The
 * features decide which panels and controls appear. The rest is read from the console store:
 * whether the strip plays its alt source, which other strips or outputs share the input, and what
 * a user signal carries. These readings only choose warnings and hints, while the knobs and
 * toggles work directly on the parameter keys that they are given.
 */
import Alert from '@mui/material/Alert'
import { styled, useTheme } from '@mui/material/styles'
import { useMemo } from 'react'
import { isOnAlt } from '../../../../shared/domain/altSources'
import { isStripId, type StripId, stripDefaultLabel } from '../../../../shared/domain/entities'
import { P, type ParamKey, type ParamValues, paramKey } from '../../../../shared/domain/params'
import { inputOf } from '../../../../shared/domain/strips'
import { FALLBACK_RANGES } from '../../components/bound/fallbackRanges'
import { fmt } from '../../components/bound/fmt'
import { OptionalToggle } from '../../components/bound/OptionalToggle'
import { RangedKnob } from '../../components/bound/RangedKnob'
import { SlopeSelect } from '../../components/bound/SlopeSelect'
import { ControlRow, Panel, PanelHint } from '../../components/controls/Panel'
import { alsoFed } from '../../components/routing/alsoFed'
import { outputTargets } from '../../components/routing/patching'
import { sourceName } from '../../components/routing/takenOff'
import { useConsoleStore } from '../../state/consoleStore'
import { numberedName } from '../../state/identitySelectors'
import { type StripFeatures, useString } from '../../state/selectors'
import { InputKnobs } from './InputKnobs'
import { PhantomButton } from './PhantomButton'
import { SourceSelect } from './SourceSelect'
import { TabGrid } from './TabGrid'

interface PreampSectionProps {
  strip: StripId
  features: StripFeatures
}

/** What happens to a signal before the strip's processing. */
export function PreampSection({ strip, features: { hasSource, hasPreamp, hasFilter } }: PreampSectionProps) {
  // A strip without a source group parameter falls back to OFF and so counts as unpatched.
  const isUnpatched = useString(paramKey(strip, P.inputSourceGroup), 'OFF') === 'OFF'
  const isAlt = useConsoleStore(({ values }) => isOnAlt(values, strip))
  const outputSizes = useConsoleStore(({ topology }) => topology?.outputGroups)
  // Memoised on the group sizes, so the list is built again only when the topology brings another
  // sizes object, not on each render. The sizes are undefined while there is no topology.
  const outputs = useMemo(() => outputTargets(outputSizes), [outputSizes])
  // Names the input that the strip is patched to now. It is looked up through the store's values,
  // so it changes with the patch, and with it the key of the gain knob.
  const source = useConsoleStore(({ values }) => inputOf(strip, (key) => values[key]))
  // Leaves an empty result out of the warning: the alert needs both a preamp and something to
  // name. The strip passes its own source and itself along, the first as the input to look for.
  const others = useConsoleStore(({ values }) => alsoFed(values, outputs, [source], [strip]))
  // The selector ends in a string, which compares by value, so building it anew on each store
  // change does no harm. It is shown only where the strip has a source but no headamp gain.
  const carried = useConsoleStore(({ values }) => carriedText(values, strip))
  // A setting of the whole console, not of this strip, hence the "sys" key. Only the value PFL
  // adds the sentence about SOLO to the hint.
  const soloTap = useString(paramKey('sys', P.soloChannelTap))
  return (
    <TabGrid>
      {hasSource && (
        <Panel title="Input source">
          <SourceSelect strip={strip} />
          <PanelHint>
            {isUnpatched
              ? 'No source patched. Select a source group to control its preamp.'
              : 'Another input brings its own gain and 48V.'}
          </PanelHint>
        </Panel>
      )}
      <Panel title="Preamp">
        {isAlt && (
          <Alert severity="warning" sx={{ mb: 2 }}>
            This channel plays its alt source. Gain and 48V act on the main input, which isn’t heard now.
          </Alert>
        )}
        {hasPreamp && others && (
          <Alert severity="warning" sx={{ mb: 2 }}>
            This input also feeds {others}. Gain and 48V act there, too.
          </Alert>
        )}
        <ControlRow>
          {hasPreamp && (
            <RangedKnob
              // Patched to another input under a hand, the pull would go on with that one's microphone.
              key={source}
              param={paramKey(strip, P.preampGain)}
              label="Gain"
              fallback={FALLBACK_RANGES.preampGain}
              format={fmt.db}
              size={64}
              defaultValue={0}
            />
          )}
          <InputKnobs strip={strip} />
          {(hasPreamp || hasSource) && <PhantomButton strip={strip} />}
        </ControlRow>
        {!hasPreamp && hasSource && (
          <PanelHint>Headamp gain is not available for the current source.{carried}</PanelHint>
        )}
        {hasPreamp && (
          <PanelHint>
            The strip’s meter stands behind its fader.{soloTap === 'PFL' && ' SOLO listens before it.'}
          </PanelHint>
        )}
      </Panel>
      {hasFilter && <FilterPanel strip={strip} />}
    </TabGrid>
  )
}

/** Where the gain of a user signal is to be found: " This user signal carries CH 6 · Ines." */
function carriedText(values: Readonly<ParamValues>, strip: StripId): string {
  // The parameters of the user signal hang on the input, not on the strip, so the input is
  // resolved first and then used as the owner in the keys below.
  const signal = inputOf(strip, (key) => values[key])
  const from = values[paramKey(signal, P.userSignalGroup)] ?? 'OFF' // other sources have no such parameter
  if (from === 'OFF') return ''
  const number = Number(values[paramKey(signal, P.userSignalIndex)])
  // Strip ids are lower case with a dot: group "CH" and number 6 give "ch.6". If that is a strip,
  // its numbered name is shown. Otherwise the group and number are named as a source, with the
  // group's own spelling.
  const tapped = `${from}.${number}`.toLowerCase()
  return ` This user signal carries ${isStripId(tapped) ? numberedName(values, tapped) : sourceName(values, `${from}`, number)}.`
}

/**
 * Both cuts share one component and differ only in keys, captions and fallback range, so a change
 * in Cut reaches both.
 */
const FilterPanel = ({ strip }: { strip: StripId }) => (
  <Panel title="Filters">
    <Cuts>
      <Cut
        strip={strip}
        name="Low cut"
        caption="LO CUT"
        on={paramKey(strip, P.lowCutOn)}
        freq={paramKey(strip, P.lowCutFreq)}
        slope={paramKey(strip, P.lowCutSlope)}
        fallback={FALLBACK_RANGES.lowCut}
      />
      <Cut
        strip={strip}
        name="High cut"
        caption="HI CUT"
        on={paramKey(strip, P.highCutOn)}
        freq={paramKey(strip, P.highCutFreq)}
        slope={paramKey(strip, P.highCutSlope)}
        fallback={FALLBACK_RANGES.highCut}
      />
    </Cuts>
  </Panel>
)

interface CutProps {
  strip: StripId
  name: string
  caption: string
  /**
   * The three keys come ready-made from the caller. Cut uses the strip only for the accessible
   * name of its toggle, so the keys must belong to that same strip.
   */
  on: ParamKey
  freq: ParamKey
  slope: ParamKey
  /**
   * Typed after the low cut's entry; the high cut's range has to fit the same shape to be passed
   * here.
   */
  fallback: (typeof FALLBACK_RANGES)['lowCut']
}

/**
 * One name serves three labels: "Low cut" becomes "low cut" after the strip's label on the toggle,
 * stays as it is on the knob, and becomes "Low cut slope" on the select. The caption is only the
 * text on the button.
 */
function Cut({ strip, name, caption, on, freq, slope, fallback }: CutProps) {
  const { palette } = useTheme()
  return (
    <ControlRow>
      <OptionalToggle
        param={on}
        activeColor={palette.primary.main}
        aria-label={`${stripDefaultLabel(strip)} ${name.toLowerCase()}`}
        sx={{ width: 76 }}
      >
        {caption}
      </OptionalToggle>
      <RangedKnob param={freq} label={name} fallback={fallback} format={fmt.hz} />
      <SlopeSelect param={slope} label={`${name} slope`} />
    </ControlRow>
  )
}

/**
 * When the second cut doesn't fit beside the first, it wraps below it, with 16px between the lines
 * and 32px between neighbours.
 */
const Cuts = styled('div')({ display: 'flex', flexWrap: 'wrap', gap: '16px 32px' })
