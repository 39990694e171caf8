/*
 * Shows a strip's EQ: a graph with knobs and a table for the standard model, the model's own
 * parameters for any other. On the standard page one list of filters, made from the strip's
 * features and the parameters present, feeds the graph, the knobs and the table. They share one
 * selected id, so a band chosen in the graph or the table is the one whose knobs appear. The RTA
 * button, the graph's label and the status all read the same overlay state.
 */
import { styled, useTheme } from '@mui/material/styles'
import { useCallback, useMemo, useState } from 'react'
import { type StripId, stripDefaultLabel } from '../../../../shared/domain/entities'
import { P, paramKey } from '../../../../shared/domain/params'
import { type StripFeatures, useHasParam } from '../../state/selectors'
import { HintTooltip } from '../controls/HintTooltip'
import { PanelHint } from '../controls/Panel'
import { StateButton } from '../controls/StateButton'
import { bandFilter, HIGH_CUT, LOW_CUT, type StripFilter } from '../eq/stripFilters'
import { useEqRta } from '../eq/useEqRta'
import { ProcessorModelParams } from '../panel/ProcessorModelParams'
import { useIsModelLoading, useIsStandardModel } from '../panel/processorModel'
import { FilterControls } from './FilterControls'
import { FilterTable } from './FilterTable'
import { filterColor } from './filterColor'
import { PanelStack, ProcessorPanel } from './ProcessorPanel'
import { RtaStatus } from './RtaStatus'
import { StripEqGraph } from './StripEqGraph'

interface EqSectionProps {
  strip: StripId
  features: StripFeatures
}

export function EqSection({ strip, features }: EqSectionProps) {
  const isLoading = useIsModelLoading(strip, 'eq')
  // The hook in this condition runs on each render, so the early return is allowed. StandardEq is
  // a component of its own because its hooks should run for the standard model only, and they
  // couldn't be called conditionally here.
  if (useIsStandardModel(strip, 'eq')) return <StandardEq strip={strip} features={features} isLoading={isLoading} />
  return (
    <ProcessorPanel strip={strip} section="eq" isLoading={isLoading}>
      <ProcessorModelParams strip={strip} section="eq" />
    </ProcessorPanel>
  )
}

function StandardEq({ strip, features, isLoading }: EqSectionProps & { isLoading: boolean }) {
  const { palette } = useTheme()
  const label = stripDefaultLabel(strip)
  const filters = useStripFilters(strip, features)
  const { selectedId, select } = useHighlight(strip, features)
  // Undefined when the selected id is not among the filters, as on a strip without bands where
  // nothing was picked. The knobs are then left out, but the hint stays.
  const selected = filters.find(({ id }) => id === selectedId)
  const rta = useEqRta(strip)
  // Read anew on each render without listening for changes. It only chooses the wording of the
  // hint, so a switch from mouse to touch shows with the next render.
  const isByFinger = matchMedia('(pointer: coarse)').matches

  const rtaButton = rta.available && (
    <HintTooltip title={rta.on ? 'Hide the RTA behind the EQ' : 'Show the console RTA of this channel behind the EQ'}>
      <StateButton
        active={rta.on}
        activeColor={palette.primary.main}
        aria-label={`${label} RTA overlay`}
        onClick={rta.toggle}
      >
        RTA
      </StateButton>
    </HintTooltip>
  )
  // The table depends on the bands alone: a strip that has cuts but no bands gets none. The
  // graph's panel is then the only child of Side and spans both columns in a wide window.
  return (
    <Side>
      <ProcessorPanel strip={strip} section="eq" isLoading={isLoading} actions={rtaButton}>
        <StripEqGraph
          strip={strip}
          filters={filters}
          selectedId={selectedId}
          onSelect={select}
          rtaLabel={rta.showing ? `RTA of ${rta.sourceLabel}` : undefined}
        >
          <RtaStatus rta={rta} />
        </StripEqGraph>
        <Below>
          <div>
            {selected && <FilterControls strip={strip} filter={selected} color={filterColor(selected, filters)} />}
            <PanelHint>
              {/* A quick swipe over it scrolls the page. */}
              {isByFinger
                ? 'Rest a finger on a band, then drag it to set frequency and gain · pinch on it to change Q'
                : 'Drag a band to set frequency and gain · Alt-drag, mouse wheel or pinch to change Q · Shift for fine'}{' '}
              · double-tap resets gain
            </PanelHint>
          </div>
          <div>
            <ProcessorModelParams strip={strip} section="eq" />
          </div>
        </Below>
      </ProcessorPanel>
      {features.eqBands.length > 0 && (
        <FilterTable strip={strip} filters={filters} selectedId={selectedId} onSelect={select} />
      )}
    </Side>
  )
}

/** The band whose knobs are shown: each strip starts with one in the middle. */
function useHighlight(strip: StripId, { eqBands }: StripFeatures) {
  // The pick carries its strip, so it stops counting as soon as another strip is shown, and no
  // effect has to reset it. After a pick on strip 1, strip 2 starts with its own default; back on
  // strip 1 the pick holds again, unless one was made on strip 2 meanwhile.
  const [picked, setPicked] = useState<{ strip: StripId; id: string }>()
  // The second band is the default, the first where there is only one, and undefined where there
  // is none. The select function stays the same until the strip changes.
  return {
    selectedId: picked?.strip === strip ? picked.id : (eqBands[1] ?? eqBands[0]),
    select: useCallback((id: string) => setPicked({ strip, id }), [strip]),
  }
}

/** Low to high: the bands stand between the cuts. */
function useStripFilters(strip: StripId, { eqBands, hasFilter }: StripFeatures): readonly StripFilter[] {
  // useHasParam has to come first. With hasFilter in front, a strip without filters would skip the
  // hook, and the order of hooks would change from one strip to the next.
  const hasLowCut = useHasParam(paramKey(strip, P.lowCutFreq)) && hasFilter
  const hasHighCut = useHasParam(paramKey(strip, P.highCutFreq)) && hasFilter
  // The list keeps its identity while the bands and cuts stay the same, so parameter changes alone
  // don't rebuild it. Four bands with both cuts give six filters, the low cut first and the high
  // cut last.
  return useMemo(
    () => [...(hasLowCut ? [LOW_CUT] : []), ...eqBands.map(bandFilter), ...(hasHighCut ? [HIGH_CUT] : [])],
    [eqBands, hasLowCut, hasHighCut],
  )
}

/** The curve and its numbers are in sight together where the window is wide enough. */
const Side = styled(PanelStack)({
  '@media (min-width: 1500px)': {
    display: 'grid',
    gridTemplateColumns: 'minmax(0, 1fr) auto',
    alignItems: 'start',
    '& > :only-child': { gridColumn: '1 / -1' },
  },
})

/** The band's knobs, and beside them what belongs to the whole EQ. */
const Below = styled('div')({
  display: 'flex',
  flexWrap: 'wrap',
  alignItems: 'flex-start',
  gap: 12,
  marginTop: 12,
  '& > :first-child': { flex: '2 1 520px' },
  '& > :last-child': { flex: '1 1 300px' },
})
