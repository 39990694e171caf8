/*
 * Shows where a gate or compressor takes its key signal from, and how that signal is filtered. The
 * section picks a record from KEYED, whose paths become keys for the menus, the knobs and the
 * listen switch. The filter's present value then decides which knobs appear.
 */
import { useTheme } from '@mui/material/styles'

import type { StripId } from '../../../../shared/domain/entities'
import { P, paramKey } from '../../../../shared/domain/params'
import { useChoices, useHasParam, useString } from '../../state/selectors'
import { FALLBACK_RANGES } from '../bound/fallbackRanges'
import { fmt } from '../bound/fmt'
import { OptionalToggle } from '../bound/OptionalToggle'
import { ParamSelect } from '../bound/ParamSelect'
import { RangedKnob } from '../bound/RangedKnob'
import { ControlRow, Panel, PanelHint } from '../controls/Panel'
import { FILTER_LABEL, sourceLabel, TAP_LABEL } from './sidechainLabels'

/**
 * Both entries need the same fields, since the panel reads either one in the same way.
 */
const KEYED = {
  gate: {
    title: 'Gate',
    name: 'gate',
    type: P.gateScType,
    freq: P.gateScFreq,
    q: P.gateScQ,
    source: P.gateScSource,
    tap: P.gateScTap,
    listen: P.gateScListen,
    hint: 'What opens the gate: e.g. key a tom gate from its own mic with a high-pass so the kick doesn’t open it.',
  },
  dyn: {
    title: 'Compressor',
    name: 'compressor',
    type: P.dynScType,
    freq: P.dynScFreq,
    q: P.dynScQ,
    source: P.dynScSource,
    tap: P.dynScTap,
    listen: P.dynScListen,
    hint: 'What drives the compressor: e.g. key a music bed from the presenter’s mic to duck it.',
  },
}

/** The signal that a gate or a compressor listens to. */
export function SidechainPanel({ strip, section }: { strip: StripId; section: 'gate' | 'dyn' }) {
  const { wing } = useTheme()
  // What is left in paths after the three texts are parameter paths only.
  const { title, name, hint, ...paths } = KEYED[section]
  const type = paramKey(strip, paths.type)
  const source = paramKey(strip, paths.source)
  const tap = paramKey(strip, paths.tap)
  // The filter type stands for the whole sidechain: where the strip lacks that parameter, the
  // entire panel is left out.
  const exists = useHasParam(type)
  // Upper case for the comparisons below, and OFF while there is no value. OFF shows no knob, LP12
  // and HP12 show the frequency, and BP shows frequency and Q.
  const filter = useString(type, 'OFF').toUpperCase()
  const sources = useChoices(source)
  const taps = useChoices(tap)
  // Stays below the hooks, which React needs in the same order on each render.
  if (!exists) return null
  return (
    <Panel
      title={`${title} sidechain (key)`}
      actions={
        <OptionalToggle
          param={paramKey(strip, paths.listen)}
          activeColor={wing.colors.solo}
          aria-label={`Listen to the ${name} key`}
        >
          KEY LISTEN
        </OptionalToggle>
      }
    >
      <ControlRow>
        <ParamSelect
          param={source}
          label="Key source"
          options={sources.length > 0 ? sources : ['SELF']}
          optionLabel={sourceLabel}
        />
        <ParamSelect param={tap} label="Tap" options={taps} optionLabel={(code) => TAP_LABEL[code] ?? code} />
        <ParamSelect
          param={type}
          label="Key filter"
          options={Object.keys(FILTER_LABEL)}
          optionLabel={(code) => FILTER_LABEL[code] ?? code}
          width={190}
        />
        {filter !== 'OFF' && (
          <RangedKnob
            always
            param={paramKey(strip, paths.freq)}
            label="Frequency"
            fallback={FALLBACK_RANGES.scFreq}
            format={fmt.hz}
          />
        )}
        {filter === 'BP' && (
          <RangedKnob always param={paramKey(strip, paths.q)} label="Q" fallback={FALLBACK_RANGES.scQ} format={fmt.q} />
        )}
      </ControlRow>
      <PanelHint>{hint}</PanelHint>
    </Panel>
  )
}
