/*
 * Draws a strip's filters as one curve and turns what is done on it into parameter changes. Values
 * flow from useStripValues through filterSpec into bands, which EqGraph draws. Back from the graph
 * come a band id and a patch, which changesOf makes into keys and rounded values. A drag runs
 * through gesture begin, updateMany and end, while a finished change goes to setMany in one call.
 */
import { type ReactNode, useMemo, useSyncExternalStore } from 'react'
import { type StripId, stripDefaultLabel } from '../../../../shared/domain/entities'
import { P, type ParamChange, paramKey, processorParamPath } from '../../../../shared/domain/params'
import { clamp } from '../../../../shared/utils/faderLaw'
import { consoleService } from '../../services/consoleService'
import { useBool, useCanWrite, useHasParam, useNumber } from '../../state/selectors'
import { useStripValues } from '../../state/useStripValues'
import { useControlKey } from '../bound/useControlKey'
import { EqGraph } from '../eq/EqGraph'
import type { EqBandPatch, EqGraphBand } from '../eq/eqBand'
import { filterSpec, type StripFilter } from '../eq/stripFilters'
import { RtaDisplay } from '../meters/RtaDisplay'
import { filterColor } from './filterColor'

interface StripEqGraphProps {
  strip: StripId
  filters: readonly StripFilter[]
  selectedId: string | undefined
  onSelect: (id: string) => void
  /** Draws the console's analyser behind the curve. */
  rtaLabel: string | undefined
  /** Lies over the graph. */
  children?: ReactNode
}

/** A low window shows the whole curve. */
const useGraphHeight = () => clamp(useSyncExternalStore(onResize, () => innerHeight) - 200, 140, 300)

/**
 * Kept outside the component so that it is the same function on each render; otherwise
 * useSyncExternalStore would subscribe anew each time.
 */
function onResize(listener: () => void) {
  addEventListener('resize', listener)
  return () => removeEventListener('resize', listener)
}

/** The EQ of a strip as a curve. It alone follows all of its values: a dragged band redraws nothing around it. */
export function StripEqGraph({ strip, filters, selectedId, onSelect, rtaLabel, children }: StripEqGraphProps) {
  // The window height less 200, held between 140 and 300: a window 400 high gives 200, one 900
  // high gives 300.
  const height = useGraphHeight()
  // The Set drops paths that filters share, and the memo hands useStripValues the same array until
  // the filters change.
  const paths = useMemo(() => [...new Set(filters.flatMap(pathsOf))], [filters])
  const read = useStripValues(strip, paths)
  const bands = useMemo<EqGraphBand[]>(
    () =>
      filters.map((filter) => {
        // The spec is spread first, so the fields written after it win. A spec that says nothing
        // about active counts as active.
        const spec = filterSpec(filter, read)
        // Here a cut is a filter without a gain path, whatever type it is set to. Only cuts get
        // their own frequency range.
        const isCut = !filter.gain
        return {
          ...spec,
          id: filter.id,
          label: GRAPH_LABEL[filter.id] ?? filter.id,
          name: filter.name,
          active: spec.active ?? true,
          color: filterColor(filter, filters),
          freqRange: isCut ? [filter.freqRange.min, filter.freqRange.max] : undefined,
          fixedQ: isCut || spec.slopeDb !== undefined,
        }
      }),
    [filters, read],
  )
  const eqOn = paramKey(strip, P.eqOn)
  const canWrite = useCanWrite(eqOn)
  const isOn = useBool(eqOn)
  // Without an on parameter, isOn says nothing, so the notice "EQ is off" needs both.
  const canBeOff = useHasParam(eqOn)
  const mix = useNumber(paramKey(strip, processorParamPath('eq', 'mix')), 100)
  const tilt = useNumber(paramKey(strip, processorParamPath('eq', 'tilt')))
  // The curve leaves out mix and tilt, so the notice names them: mix 80 with tilt 2 gives "Mix and
  // Tilt", while 100 and 0 give an empty text and no notice.
  const notDrawn = [mix !== 100 && 'Mix', tilt !== 0 && 'Tilt'].filter(Boolean).join(' and ')
  const { controlKey, onTouch } = useControlKey(eqOn)

  const filterOf = (id: string) => filters.find((filter) => filter.id === id)
  // Names each of the band's frequency, gain and Q that has a path, not just the one that moves,
  // so begin and end cover the same keys. An unknown id gives an empty list.
  const keysOf = (id: string) => {
    const { freq, gain, q } = filterOf(id) ?? {}
    return [freq, gain, q].flatMap((path) => (path ? [paramKey(strip, path)] : []))
  }
  // parts is the number of steps in one unit: 1234.56 Hz becomes 1234.6, and a gain of -3.456
  // becomes -3.46. The test is against undefined, so a gain of 0 is still sent.
  const changesOf = (id: string, { freq, gain, q }: EqBandPatch): ParamChange[] => {
    const filter = filterOf(id)
    return [
      { path: filter?.freq, value: freq, parts: 10 },
      { path: filter?.gain, value: gain, parts: 100 },
      { path: filter?.q, value: q, parts: 100 },
    ].flatMap(({ path, value, parts }) =>
      path && value !== undefined ? [{ key: paramKey(strip, path), value: Math.round(value * parts) / parts }] : [],
    )
  }

  return (
    <div style={{ position: 'relative' }}>
      <EqGraph
        key={controlKey}
        bands={bands}
        height={height}
        disabled={!canWrite}
        selectedId={selectedId}
        notice={canBeOff && !isOn ? 'EQ is off' : notDrawn && `${notDrawn} not drawn`}
        aria-label={`${stripDefaultLabel(strip)} EQ graph`}
        underlay={
          rtaLabel === undefined
            ? undefined
            : (plot) => (
                <RtaDisplay {...plot} overlay grid={false} peakHold={false} rangeDb={72} aria-label={rtaLabel} />
              )
        }
        onSelect={(id) => {
          onTouch()
          onSelect(id)
        }}
        onGestureStart={(id) => consoleService.gesture.begin(keysOf(id))}
        onGestureChange={(id, patch) => consoleService.gesture.updateMany(changesOf(id, patch))}
        onGestureEnd={(id) => consoleService.gesture.end(keysOf(id))}
        onCommit={(id, patch) => {
          onTouch()
          void consoleService.setMany(changesOf(id, patch))
        }}
      />
      {children}
    </div>
  )
}

/**
 * Ids without an entry serve as their own label.
 */
const GRAPH_LABEL: Partial<Record<string, string>> = { lc: 'LC', low: 'L', high: 'H', hc: 'HC' }

const pathsOf = ({ on, freq, gain, q, shape, slope }: StripFilter) =>
  [on, freq, gain, q, shape, slope].filter((path) => path !== undefined)
