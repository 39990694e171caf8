/*
 * Draws a titled group of strips as a grid of cells, each with a level meter, a slot for each
 * requested kind of gain reduction and a link to the strip. A scale stands in the first column and
 * repeats the fixed heights of a cell's head, slots and foot, so that its ticks line up with the
 * bars. A change to one of these heights has to be made in both places. The level area takes the
 * remaining height.
 */
import { styled } from '@mui/material/styles'
import { memo } from 'react'
import { Link } from 'react-router'
import { type StripId, stripDefaultLabel, stripIndexOf, stripKindOf } from '../../../../shared/domain/entities'
import type { MeterSignal } from '../../../../shared/domain/meters'
import { P, paramKey } from '../../../../shared/domain/params'
import { Meter } from '../../components/meters/Meter'
import { dbToMeterPos, METER_TICKS } from '../../components/meters/meterScale'
import { useStripAccent, useStripLabel } from '../../components/strip/stripIdentity'
import { useHasParam } from '../../state/selectors'
import type { MainRoles } from './meterSections'

export type ReductionRow = Exclude<MeterSignal, 'level'>

/**
 * The satisfies clause asks for an entry for each signal but the level, so a new signal won't
 * compile until it is described here. The parameter under switch tells whether a strip has the
 * processor, and fullDb is the range handed to its meter.
 */
const REDUCTIONS = {
  gateGr: { name: 'gate', switch: P.gateOn, fullDb: 60 },
  dynGr: { name: 'compressor', switch: P.dynOn, fullDb: 24 },
} as const satisfies Record<ReductionRow, object>

/** With more strips than this, channels have no room for two bars. */
const STEREO_BELOW = 24

interface MeterSectionProps {
  title: string
  strips: readonly StripId[]
  rows: readonly ReductionRow[]
  roles: MainRoles
  /** The least width of a cell, in pixels. */
  minCell: number
}

/**
 * The memo compares by identity, so a section skips a render only while the caller passes the same
 * strips, rows and roles.
 */
export const MeterSection = memo(function MeterSection({ title, strips, rows, roles, minCell }: MeterSectionProps) {
  // Exactly 24 strips already count as crowded, 23 do not. Just the channels then give up their
  // second bar; an aux in the same section keeps it.
  const isCrowded = strips.length >= STEREO_BELOW
  return (
    // As wide as it has strips, so that all cells are alike.
    <Frame aria-label={`${title} meters`} style={{ flexGrow: strips.length + 2 }}>
      <Head>
        <b>{title}</b>
        <span>{strips.length}</span>
      </Head>
      <Cells style={{ gridTemplateColumns: `26px repeat(${strips.length}, minmax(${minCell}px, 1fr))` }}>
        <Scale rows={rows.length} />
        {strips.map((strip) => (
          <MeterCell
            key={strip}
            strip={strip}
            label={roles[strip] ?? `${stripKindOf(strip) === 'aux' ? 'A' : ''}${stripIndexOf(strip)}`}
            rows={rows}
            stereo={!(isCrowded && stripKindOf(strip) === 'ch')}
          />
        ))}
      </Cells>
    </Frame>
  )
})

interface MeterCellProps {
  strip: StripId
  /**
   * The role where the strip has one, or else its index, with an A before it for an aux: aux.3
   * reads "A3" and ch.12 reads "12".
   */
  label: string
  rows: readonly ReductionRow[]
  stereo: boolean
}

/** Leads to the strip's editor. */
const MeterCell = memo(function MeterCell({ strip, label, rows, stereo }: MeterCellProps) {
  // The default label names the strip for screen readers even when it has a name of its own. Where
  // both labels are equal, the foot stays empty and doesn't say the same again.
  const own = stripDefaultLabel(strip)
  const shown = useStripLabel(strip)
  const accent = useStripAccent(strip)
  return (
    <Cell to={`/channel/${strip}`} aria-label={`${own} ${shown}`} title={shown}>
      <CellHead style={{ borderTopColor: accent }}>{label}</CellHead>
      <LevelArea>
        <Meter strip={strip} stereo={stereo} width="100%" aria-label={`${own} level`} />
      </LevelArea>
      {rows.map((signal) => (
        <Reduction key={signal} strip={strip} signal={signal} />
      ))}
      <CellFoot>{shown === own ? '' : shown}</CellFoot>
    </Cell>
  )
})

/** Keeps its place where a strip has no such processor, so that the rows stay in line. */
function Reduction({ strip, signal }: { strip: StripId; signal: ReductionRow }) {
  // Renamed because switch is a reserved word and can't name a variable.
  const { name, switch: path, fullDb } = REDUCTIONS[signal]
  // Asks for the parameter and not for its value, so a gate that is switched off keeps its meter.
  const exists = useHasParam(paramKey(strip, path))
  return (
    <Slot>
      {exists && (
        <Meter
          strip={strip}
          signal={signal}
          width={8}
          grRange={fullDb}
          aria-label={`${stripDefaultLabel(strip)} ${name} gain reduction`}
        />
      )}
    </Slot>
  )
}

/**
 * The spacers follow a cell from top to bottom: 18 px for the head, 36 px for each reduction row
 * and 16 px for the foot, so two rows make a GR block of 72 px. Positions on the meter count from
 * below and top counts from above, hence the subtraction: 0.75 becomes 25%.
 */
function Scale({ rows }: { rows: number }) {
  return (
    <ScaleColumn aria-hidden>
      <div style={{ height: 18 }} />
      <Ticks>
        {METER_TICKS.map((db) => (
          <span key={db} style={{ top: `${(1 - dbToMeterPos(db)) * 100}%` }}>
            {db}
          </span>
        ))}
      </Ticks>
      {rows > 0 && <div style={{ height: rows * 36 }}>GR</div>}
      <div style={{ height: 16 }} />
    </ScaleColumn>
  )
}

/**
 * With a basis of 0 the free width is shared by flexGrow alone: sections of 8 and 16 strips share
 * it as 10 to 18. The minWidth of 0 lets a section become narrower than its cells, which then
 * scroll inside it.
 */
const Frame = styled('section')(({ theme }) => ({
  flexBasis: 0,
  minWidth: 0,
  display: 'flex',
  flexDirection: 'column',
  padding: theme.spacing(0.5, 1),
  background: 'var(--cv-strip-bg)',
  border: `1px solid ${theme.palette.divider}`,
  borderRadius: theme.shape.borderRadius,
}))

const Head = styled('header')(({ theme }) => ({
  display: 'flex',
  justifyContent: 'space-between',
  fontSize: 12,
  lineHeight: '20px',
  color: theme.palette.text.secondary,
}))

const Cells = styled('div')({ flex: 1, minHeight: 0, display: 'grid', gap: 2, overflow: 'auto hidden' })

const Cell = styled(Link)(({ theme }) => ({
  minWidth: 0,
  display: 'flex',
  flexDirection: 'column',
  color: 'inherit',
  textDecoration: 'none',
  '&:hover': { background: 'var(--cv-surface-raised)' },
  '&:focus-visible': { outline: `2px solid ${theme.palette.primary.main}` },
}))

/**
 * The border of 3 px and the line of 15 px fill the 18 px exactly, as border-box counts both.
 */
const CellHead = styled('span')({
  boxSizing: 'border-box',
  height: 18,
  borderTop: '3px solid',
  fontSize: 11,
  lineHeight: '15px',
  textAlign: 'center',
  whiteSpace: 'nowrap',
})

const LevelArea = styled('span')({ flex: 1, minHeight: 0, display: 'block' })

/**
 * The padding is part of the 36 px, which leaves 30 px for the bar.
 */
const Slot = styled('span')({
  height: 36,
  padding: '3px 0',
  boxSizing: 'border-box',
  display: 'flex',
  justifyContent: 'center',
})

const CellFoot = styled('span')(({ theme }) => ({
  height: 16,
  padding: '0 1px',
  overflow: 'hidden',
  fontSize: 10,
  lineHeight: '16px',
  textAlign: 'center',
  whiteSpace: 'nowrap',
  color: theme.palette.text.secondary,
}))

/**
 * Stays at the left while the cells scroll sideways. It needs its own background and the zIndex,
 * or the bars would show through the numbers.
 */
const ScaleColumn = styled('div')(({ theme }) => ({
  position: 'sticky',
  left: 0,
  zIndex: 1,
  display: 'flex',
  flexDirection: 'column',
  background: 'var(--cv-strip-bg)',
  color: theme.palette.text.secondary,
  font: '10px var(--cv-mono)',
}))

/**
 * The percentages of the ticks refer to this box because it is positioned. Moving a number up by
 * half its height puts its middle, not its upper edge, at the level it names.
 */
const Ticks = styled('div')({
  flex: 1,
  position: 'relative',
  '& span': { position: 'absolute', right: 3, transform: 'translateY(-50%)' },
})
