/*
 * Draws a titled group of oscillator destinations as a grid of checkbox chips. The group is told
 * by its parent which strips are selected and which are live, and breaks both sets down to
 * booleans per chip. Each chip looks up its own name, colour and silence, and reports a press with
 * its strip through `onToggle`; the selection itself is held by the parent.
 */
import { styled, useTheme } from '@mui/material/styles'
import Typography from '@mui/material/Typography'
import { memo } from 'react'
import { stripDefaultLabel } from '../../../../shared/domain/entities'
import { useMixSilence } from '../../state/groupSelectors'
import { useShownColor, useShownName } from '../../state/identitySelectors'
import { stripColor } from '../../theme/createAppTheme'
import { ink } from '../../theme/ink'
import type { OscDestination } from './oscillatorStore'

interface DestinationGroupProps {
  title: string
  strips: readonly OscDestination[]
  /**
   * What is ticked, which may differ from what receives the oscillator now; a strip can be in
   * either set, in both or in neither.
   */
  selected: ReadonlySet<OscDestination>
  live: ReadonlySet<OscDestination>
  disabled: boolean
  /**
   * Takes the strip, so that one function serves all chips and none needs a closure of its own.
   */
  onToggle: (strip: OscDestination) => void
}

export function DestinationGroup({ title, strips, selected, live, disabled, onToggle }: DestinationGroupProps) {
  // Without strips the heading goes too, rather than standing over an empty grid.
  if (strips.length === 0) return null
  return (
    <div>
      <Typography variant="caption" color="textSecondary" component="h3" sx={{ mt: 1.5, mb: 0.5 }}>
        {title}
      </Typography>
      <Chips>
        {strips.map((strip) => (
          <DestinationChip
            key={strip}
            strip={strip}
            selected={selected.has(strip)}
            live={live.has(strip)}
            disabled={disabled}
            onToggle={onToggle}
          />
        ))}
      </Chips>
    </div>
  )
}

interface DestinationChipProps {
  strip: OscDestination
  selected: boolean
  live: boolean
  disabled: boolean
  onToggle: (strip: OscDestination) => void
}

/**
 * With `memo`, a new set in the parent redraws only the chips whose booleans changed. That holds
 * as long as the parent passes the same `onToggle` function; a new one on each render would redraw
 * them all.
 */
const DestinationChip = memo(function DestinationChip({
  strip,
  selected,
  live,
  disabled,
  onToggle,
}: DestinationChipProps) {
  const { wing } = useTheme()
  const name = useShownName(strip)
  const label = stripDefaultLabel(strip)
  // Who hears nothing though the oscillator is there looks for a fault in the cable.
  const silence = useMixSilence(strip)
  const color = stripColor(wing, useShownColor(strip))
  // The aria-label replaces the chip's content for a screen reader, so it has to repeat the name,
  // the live state and the silence that are otherwise only seen.
  return (
    <Chip
      type="button"
      role="checkbox"
      aria-checked={selected}
      aria-label={`${label}${name && ` ${name}`}${live ? ', receiving the oscillator' : ''}${live && silence ? `, ${silence}` : ''}`}
      disabled={disabled}
      onClick={() => onToggle(strip)}
      style={{ borderLeftColor: color }}
    >
      <span>
        <Place>{label}</Place>
        <Name>{name || '—'}</Name>
      </span>
      {live && (
        <Live>
          <Badge>OSC</Badge>
          {silence}
        </Live>
      )}
    </Chip>
  )
})

/**
 * As many columns of at least 132px as fit: with gaps of 8px, a width of 700px takes five (692px),
 * which then share the rest.
 */
const Chips = styled('div')(({ theme }) => ({
  display: 'grid',
  gridTemplateColumns: 'repeat(auto-fill, minmax(132px, 1fr))',
  gap: theme.spacing(1),
}))

/**
 * The left border has no colour here, as the chip sets the strip's colour inline. It must follow
 * `border`, which would reset it. The focus outline comes after the checked one and has the same
 * specificity, so it wins on a chip that is both.
 */
const Chip = styled('button')(({ theme }) => ({
  display: 'flex',
  alignItems: 'center',
  justifyContent: 'space-between',
  minHeight: 48,
  padding: theme.spacing(0.5, 1),
  border: `1px solid ${theme.palette.divider}`,
  borderLeft: '4px solid',
  borderRadius: theme.shape.borderRadius,
  background: 'var(--cv-surface-raised)',
  color: theme.palette.text.primary,
  fontFamily: theme.typography.fontFamily,
  textAlign: 'left',
  cursor: 'pointer',
  '& > span:first-of-type': { minWidth: 0 },
  '&[aria-checked=true]': {
    background: 'var(--cv-strip-selected)',
    outline: `2px solid ${theme.palette.primary.main}`,
  },
  '&:focus-visible': { outline: `2px solid ${theme.palette.text.primary}` },
  '&:disabled': { opacity: 0.6, cursor: 'default' },
}))

const Place = styled('span')({ display: 'block', font: '700 13px var(--cv-mono)' })

/**
 * The ellipsis needs the `minWidth: 0` that `Chip` gives the span around it; otherwise a long name
 * would push the live mark aside.
 */
const Name = styled('span')(({ theme }) => ({
  display: 'block',
  overflow: 'hidden',
  textOverflow: 'ellipsis',
  whiteSpace: 'nowrap',
  color: theme.palette.text.secondary,
  fontSize: 12,
}))

const Live = styled('span')(({ theme }) => ({
  display: 'flex',
  flexDirection: 'column',
  alignItems: 'flex-end',
  gap: 2,
  whiteSpace: 'nowrap',
  color: ink('warning.main')(theme),
  fontSize: 12,
}))

const Badge = styled('span')(({ theme }) => ({
  padding: theme.spacing(0, 0.5),
  borderRadius: 4,
  background: theme.palette.warning.main,
  color: '#000',
  fontSize: 11,
  fontWeight: 700,
}))
