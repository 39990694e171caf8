/*
 * Draws the controls of one EQ filter of a strip. useFilterKind looks at the type the filter is
 * set to and answers with the gain and Q paths that this type leaves open, so those two knobs come
 * and go as the type changes. Frequency stands for each filter, while shape and slope appear where
 * the filter has such a path. No value is held here: each control gets a key built from the strip
 * and the filter's path.
 */
import { styled, useTheme } from '@mui/material/styles'
import { type StripId, stripDefaultLabel } from '../../../../shared/domain/entities'
import { paramKey } from '../../../../shared/domain/params'
import { useChoices } from '../../state/selectors'
import { FALLBACK_RANGES } from '../bound/fallbackRanges'
import { fmt } from '../bound/fmt'
import { OptionalToggle } from '../bound/OptionalToggle'
import { ParamSelect } from '../bound/ParamSelect'
import { RangedKnob } from '../bound/RangedKnob'
import { SlopeSelect } from '../bound/SlopeSelect'
import { eqTypeLabel } from '../eq/eqTypes'
import type { StripFilter } from '../eq/stripFilters'
import { useFilterKind } from './useFilterKind'

interface FilterControlsProps {
  strip: StripId
  filter: StripFilter
  color: string
}

/** The knobs of the band that is highlighted on the graph. */
export function FilterControls({ strip, filter, color }: FilterControlsProps) {
  const { palette } = useTheme()
  const { id, name, on, freq, freqRange, shape, slope } = filter
  // Take gain and q from here, not from filter: filter.gain can name a path that the present type
  // has no use for, while these are undefined then.
  const { typeLabel, gain, q } = useFilterKind(strip, filter)
  // This goes by id, unlike the isCut that useFilterKind returns, which goes by type. A band whose
  // shape is set to a pass filter therefore gets no ON switch.
  const isCut = id === 'lc' || id === 'hc'
  return (
    <Group role="group" aria-label={`${name} controls`} style={{ borderColor: color }}>
      <Heading>
        <b>{name}</b>
        {typeLabel}
      </Heading>
      <RangedKnob
        always
        param={paramKey(strip, freq)}
        label="Frequency"
        fallback={freqRange}
        format={fmt.hz}
        size={64}
      />
      {gain && (
        <RangedKnob
          always
          param={paramKey(strip, gain)}
          label="Gain"
          fallback={FALLBACK_RANGES.eqGain}
          format={fmt.db}
          size={64}
          bipolar
          defaultValue={0}
        />
      )}
      {q && (
        <RangedKnob
          always
          param={paramKey(strip, q)}
          label="Width (Q)"
          fallback={FALLBACK_RANGES.eqQ}
          format={fmt.q}
          size={64}
        />
      )}
      {shape && <ShapeSelect strip={strip} shape={shape} label={`${name} type`} />}
      {slope && <SlopeSelect param={paramKey(strip, slope)} label={`${name} slope`} />}
      {isCut && (
        <OptionalToggle
          param={paramKey(strip, on)}
          activeColor={palette.primary.main}
          aria-label={`${stripDefaultLabel(strip)} ${name.toLowerCase()} on (band controls)`}
        >
          ON
        </OptionalToggle>
      )}
    </Group>
  )
}

/**
 * A component of its own because useChoices is a hook and may not be called under a condition,
 * while only some filters have a shape. With no choices it draws nothing.
 */
function ShapeSelect({ strip, shape, label }: { strip: StripId; shape: string; label: string }) {
  const param = paramKey(strip, shape)
  const options = useChoices(param)
  if (options.length === 0) return null
  return <ParamSelect param={param} label={label} options={options} optionLabel={eqTypeLabel} width={220} />
}

/**
 * The minimum height keeps the box from shrinking below 112 px for a band with few knobs. The
 * border names no colour, as the inline style sets it.
 */
const Group = styled('div')(({ theme }) => ({
  display: 'flex',
  flexWrap: 'wrap',
  alignItems: 'center',
  gap: theme.spacing(1, 2),
  minHeight: 112,
  boxSizing: 'border-box',
  padding: theme.spacing(1, 2),
  border: `1px solid`,
  borderRadius: theme.shape.borderRadius,
  background: 'var(--cv-surface-raised)',
}))

const Heading = styled('div')(({ theme }) => ({
  width: 88,
  fontSize: 12,
  color: theme.palette.text.secondary,
  '& b': { display: 'block', fontSize: 15, color: theme.palette.text.primary },
}))
