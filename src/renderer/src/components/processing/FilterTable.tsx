/*
 * Lists the filters of a strip as table rows with a field for each number. The selection belongs
 * to the caller: it comes in as selectedId, and a row reports through onSelect when it is clicked
 * or when something in it takes focus. Each row asks useFilterKind which of gain and Q its type
 * has, and shows a dash for what is missing.
 */
import { styled, useTheme } from '@mui/material/styles'
import { memo } from 'react'
import { type StripId, stripDefaultLabel } from '../../../../shared/domain/entities'
import { paramKey } from '../../../../shared/domain/params'
import { FALLBACK_RANGES } from '../bound/fallbackRanges'
import { fmt } from '../bound/fmt'
import { NumericParamField } from '../bound/NumericParamField'
import { OptionalToggle } from '../bound/OptionalToggle'
import { Panel } from '../controls/Panel'
import type { StripFilter } from '../eq/stripFilters'
import { filterColor } from './filterColor'
import { useFilterKind } from './useFilterKind'

interface FilterTableProps {
  strip: StripId
  filters: readonly StripFilter[]
  /**
   * Undefined marks no row, since no filter has that id.
   */
  selectedId: string | undefined
  /**
   * Goes unchanged to the memoised rows, so a new function on each render would redraw them all.
   * It must also bear the same id twice, as a click into a field brings both a focus and a click.
   */
  onSelect: (id: string) => void
}

/** All bands in numbers, for exact entry. */
export const FilterTable = ({ strip, filters, selectedId, onSelect }: FilterTableProps) => (
  <Panel title="Bands">
    <Scroller>
      <table aria-label={`${stripDefaultLabel(strip)} EQ bands`}>
        <thead>
          <tr>
            {['Band', 'Type', 'Frequency', 'Gain', 'Q'].map((title) => (
              <th key={title} scope="col">
                {title}
              </th>
            ))}
          </tr>
        </thead>
        <tbody>
          {filters.map((filter) => (
            <FilterRow
              key={filter.id}
              strip={strip}
              filter={filter}
              color={filterColor(filter, filters)}
              isSelected={filter.id === selectedId}
              onSelect={onSelect}
            />
          ))}
        </tbody>
      </table>
    </Scroller>
  </Panel>
)

interface FilterRowProps {
  strip: StripId
  filter: StripFilter
  /**
   * Worked out by the table, because the colour depends on the filter's place among all bands. As
   * a plain string it also compares equal from one render to the next.
   */
  color: string
  isSelected: boolean
  onSelect: (id: string) => void
}

/**
 * With stable filter objects and a stable onSelect, moving the selection redraws just the two rows
 * whose isSelected flips.
 */
const FilterRow = memo(function FilterRow({ strip, filter, color, isSelected, onSelect }: FilterRowProps) {
  const { palette } = useTheme()
  const { id, name, on, freq, freqRange } = filter
  // The result is compared shallowly, so a new frequency or gain value alone does not redraw the
  // row; a new type label or a changed gain or Q path does.
  const { typeLabel, gain, q } = useFilterKind(strip, filter)
  // The cuts show their switch in the Type column, where the other bands show their type.
  const isCut = id === 'lc' || id === 'hc'
  // React lets focus events bubble, so tabbing into any field of the row selects its band too.
  return (
    <tr aria-selected={isSelected} onClick={() => onSelect(id)} onFocus={() => onSelect(id)}>
      <td>
        <i style={{ background: color }} />
        {name}
      </td>
      <td>
        {isCut ? (
          <OptionalToggle
            size="small"
            param={paramKey(strip, on)}
            activeColor={palette.primary.main}
            aria-label={`${stripDefaultLabel(strip)} ${name.toLowerCase()} on`}
          >
            ON
          </OptionalToggle>
        ) : (
          typeLabel
        )}
      </td>
      <td>
        <NumericParamField
          hideLabel
          param={paramKey(strip, freq)}
          label={`${name} frequency`}
          fallback={freqRange}
          format={shortHz}
          unit="Hz"
          width={120}
        />
      </td>
      <td>
        {gain ? (
          <NumericParamField
            hideLabel
            param={paramKey(strip, gain)}
            label={`${name} gain`}
            fallback={FALLBACK_RANGES.eqGain}
            format={fmt.dbShort}
            unit="dB"
            width={110}
          />
        ) : (
          <Dash />
        )}
      </td>
      <td>
        {q ? (
          <NumericParamField
            hideLabel
            param={paramKey(strip, q)}
            label={`${name} Q`}
            fallback={FALLBACK_RANGES.eqQ}
            format={fmt.q}
            width={90}
          />
        ) : (
          <Dash />
        )}
      </td>
    </tr>
  )
})

const Dash = () => <span className="none">—</span>

/** "1k", "2.5k", "576", "80.0". */
function shortHz(hz: number): string {
  // Number() drops the zeros that toFixed leaves: 1000 gives "1.00" and then "1k", and 1256 gives
  // "1.26k".
  if (hz >= 1000) return `${Number((hz / 1000).toFixed(2))}k`
  // 100 and up are rounded to whole hertz, lower ones keep one decimal: 62.54 gives "62.5".
  return hz.toFixed(hz >= 100 ? 0 : 1)
}

/**
 * Cells don't wrap, so a narrow panel scrolls sideways. The styles hang on elements and
 * attributes: aria-selected is also what paints the chosen row, and the bare i element is the
 * colour dot.
 */
const Scroller = styled('div')(({ theme: { palette } }) => ({
  overflowX: 'auto',
  '& table': { borderCollapse: 'collapse', fontSize: 13 },
  '& th': { padding: '0 12px 4px', textAlign: 'left', fontSize: 11, fontWeight: 600, color: palette.text.secondary },
  '& td': { padding: '2px 12px', whiteSpace: 'nowrap', borderTop: `1px solid ${palette.divider}` },
  '& tr[aria-selected=true]': { background: 'var(--cv-strip-selected)' },
  '& i': { display: 'inline-block', width: 12, height: 12, marginRight: 8, borderRadius: 6, verticalAlign: '-1px' },
  '& .none': { color: palette.text.disabled },
}))
