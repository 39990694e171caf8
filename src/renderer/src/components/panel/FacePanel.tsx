/*
 * Lays out the front panel of a device: titled sections side by side, each a grid of controls,
 * with the name at the foot. `FacePanel` first finds the kind of each control, since kinds decide
 * on column widths and cell heights, then works out the rows. Those go to each `Section`, so that
 * neighbours line up. Tokens from the layout are turned into parameters and specs by `keyFor` and
 * `specFor`, which keeps the panel independent of where its parameters live.
 */
import { styled } from '@mui/material/styles'
import type { ReactNode } from 'react'
import { useShallow } from 'zustand/react/shallow'
import type { ParamKey } from '../../../../shared/domain/params'
import type { FxParamSpec } from '../../../../shared/fx/records'
import { useConsoleStore } from '../../state/consoleStore'
import { useBool } from '../../state/selectors'
import { useElementSize } from '../gestures/useElementSize'
import { FaceControlView } from './FaceControlView'
import type { FaceLayout, FaceSection } from './face'
import { FIT_COLUMN, FIT_LIST_COLUMN, fitRows } from './fitRows'
import { SectionSwitch } from './LitSwitch'
import { optionsOf, type PanelKind, panelKind } from './panelKind'

interface FacePanelProps {
  /** Printed on the panel, and the start of its accessible name. */
  name: string
  id?: string | undefined
  layout: FaceLayout
  keyFor: (token: string) => ParamKey
  specFor: (token: string) => FxParamSpec | undefined
  /** Spreads sideways where there is room, so that the panel gets lower. */
  fit?: boolean | undefined
}

const MARGIN_PX = 16
/**
 * Cell heights in pixels. They are fixed, so that controls in neighbouring sections stand on the
 * same lines.
 */
const KNOB_CELL = 150
const SWITCH_CELL = 64

/** A front panel as on a device, its controls bound to the console. */
export function FacePanel({ name, id, layout, keyFor, specFor, fit = false }: FacePanelProps) {
  const { sections } = layout
  // Measured on the room around the plate. The plate is as wide as its content, which depends on
  // the rows, so its own width would feed back into the result.
  const [ref, { width }] = useElementSize<HTMLDivElement>()
  const kinds = useKinds(layout, { keyFor, specFor })
  // A list needs a wider column than a knob or a switch, which matters when rows are fitted to the
  // width.
  const hasList = ({ controls }: FaceSection) => controls.some(({ token }) => kinds.get(token) === 'other')
  const fitted = fit
    ? fitRows(sections, width - 2 * MARGIN_PX, (section) => (hasList(section) ? FIT_LIST_COLUMN : FIT_COLUMN))
    : undefined
  // Sections that name their rows, or all of them once a number of rows was fitted.
  const gridded = sections.filter(({ rows }) => rows ?? fitted)
  // A single knob in any of these sections gives the whole panel the high cells.
  const hasKnob = gridded.some(({ controls }) => controls.some(({ token }) => kinds.get(token) === 'knob'))
  // The 0 covers a panel without such sections, where `Math.max` of nothing would be -Infinity.
  const gridRows = Math.max(0, ...gridded.map((section) => rowsOf(section, fitted)))

  return (
    <Room ref={ref}>
      <Plate id={id} role="group" aria-label={`${name} controls`}>
        <Sections>
          {sections.map((section) => (
            <Section
              key={section.title}
              section={section}
              fitted={fitted}
              gridRows={gridRows}
              cellPx={hasKnob ? KNOB_CELL : SWITCH_CELL}
              kinds={kinds}
              keyFor={keyFor}
              specFor={specFor}
            />
          ))}
        </Sections>
        <NamePlate aria-hidden>{name}</NamePlate>
      </Plate>
    </Room>
  )
}

interface SectionProps extends Pick<FacePanelProps, 'keyFor' | 'specFor'> {
  section: FaceSection
  /**
   * The most rows that a section may have, or undefined when nothing was fitted.
   */
  fitted: number | undefined
  /** Of the highest section that keeps to the grid. */
  gridRows: number
  cellPx: number
  /**
   * By token. A control without a kind is drawn as a knob.
   */
  kinds: ReadonlyMap<string, PanelKind | undefined>
}

/**
 * The least of three: 5 controls with 3 rows asked for and 2 fitted get 2. Without `rows` a
 * section is a single column, unless the fitted number is lower. There are never more rows than
 * controls, so none stays empty.
 */
const rowsOf = ({ rows, controls }: FaceSection, fitted: number | undefined) =>
  Math.min(rows ?? controls.length, controls.length, fitted ?? Infinity)

function Section({ section, fitted, gridRows, cellPx, kinds, keyFor, specFor }: SectionProps) {
  const { title, controls, enable } = section
  const rows = rowsOf(section, fitted)
  // A single column keeps to the grid of its neighbours unless that would make the panel higher.
  const isGridded = section.rows !== undefined || fitted !== undefined || rows <= gridRows
  // Filled column by column: 5 controls in 2 rows take 3 columns. A section off the grid, say 4
  // controls beside a grid of 3 rows, gets rows as high as their content, with gaps of 8 pixels.
  const grid = (
    <Grid
      style={{ gridTemplateRows: `repeat(${rows}, ${isGridded ? `${cellPx}px` : 'auto'})`, rowGap: isGridded ? 0 : 8 }}
    >
      {controls.map((control) => (
        <div key={control.token} data-kind={kinds.get(control.token)}>
          <FaceControlView
            control={control}
            kind={kinds.get(control.token) ?? 'knob'}
            param={keyFor(control.token)}
            spec={specFor(control.token)}
          />
        </div>
      ))}
    </Grid>
  )
  // A section with a switch of its own shows it beside the title, outside the part that is dimmed,
  // so it stays fully visible when off.
  return (
    <section>
      <header>
        <h3>{title}</h3>
        {enable && <SectionSwitch param={keyFor(enable.token)} label={enable.label ?? `${title} on`} />}
      </header>
      {enable ? <Dimmed by={keyFor(enable.token)}>{grid}</Dimmed> : grid}
    </section>
  )
}

/** The controls of a section that is switched out can still be set. */
function Dimmed({ by, children }: { by: ParamKey; children: ReactNode }) {
  // A component of its own because hooks can't be called conditionally, and not all sections have
  // a switch.
  const on = useBool(by)
  return <div style={{ opacity: on ? 1 : 0.5, transition: 'opacity 120ms' }}>{children}</div>
}

/** Follows the console's lists of options, and changes only when that makes another control of one. */
function useKinds({ sections }: FaceLayout, { keyFor, specFor }: Pick<FacePanelProps, 'keyFor' | 'specFor'>) {
  const tokens = sections.flatMap(({ controls }) => controls.map(({ token }) => token))
  // The selector builds a new array whenever it runs. `useShallow` compares the entries, so a
  // changed descriptor that leaves the kinds alone doesn't render the panel again.
  const kinds = useConsoleStore(
    useShallow(({ descriptors }) =>
      tokens.map((token) => panelKind(specFor(token), optionsOf(descriptors, keyFor(token), specFor(token)))),
    ),
  )
  // `kinds` has the order of `tokens`, so the index pairs them. A token that occurs twice has one
  // entry.
  return new Map(tokens.map((token, at) => [token, kinds[at]]))
}

/** What the panel could fill. It takes no more of it than its controls need. */
const Room = styled('div')({ minWidth: 0, width: '100%' })

const Plate = styled('div')(({ theme: { palette, shape } }) => {
  // A screw head, drawn as a dot in a corner; the four are layered over the plate's gradient.
  const screw = (corner: string) =>
    `radial-gradient(circle, ${palette.divider} 3px, transparent 3.5px) ${corner} / 16px 16px no-repeat`
  // `fit-content` makes the plate as narrow as its controls allow, and the limit of 100% makes it
  // scroll inside instead of pushing the page wider.
  return {
    boxSizing: 'border-box',
    width: 'fit-content',
    maxWidth: '100%',
    padding: `12px ${MARGIN_PX}px 8px`,
    overflowX: 'auto',
    borderRadius: shape.borderRadius,
    boxShadow: `inset 0 0 0 1px ${palette.divider}`,
    background: `${['left top', 'right top', 'left bottom', 'right bottom'].map(screw).join()},
      linear-gradient(var(--cv-surface-raised), var(--cv-strip-bg))`,
  }
})

/**
 * Sections wrap onto further lines. The left inset of 2 pixels hides the borders there, while the
 * negative insets leave room on the other sides.
 */
const Sections = styled('div')(({ theme: { palette } }) => ({
  display: 'flex',
  flexWrap: 'wrap',
  rowGap: 16,
  // Takes the dividers off the sections that begin a line.
  clipPath: 'inset(-16px -16px -16px 2px)',
  '& > section': { padding: '0 12px', borderLeft: `1px solid ${palette.divider}` },
  '& header': { display: 'flex', alignItems: 'center', gap: 8, minHeight: 24, marginBottom: 8 },
  '& h3': {
    margin: 0,
    fontSize: 11,
    letterSpacing: 0.8,
    textTransform: 'uppercase',
    color: palette.text.secondary,
    whiteSpace: 'nowrap',
  },
}))

/**
 * Columns are as wide as their widest control, with at least 96 pixels for each.
 */
const Grid = styled('div')({
  display: 'grid',
  gridAutoFlow: 'column',
  gridAutoColumns: 'max-content',
  columnGap: 6,
  '& > div': { display: 'flex', alignItems: 'center', justifyContent: 'center', minWidth: 96 },
})

/**
 * Hidden from screen readers where it is used, as the plate's label already says the name.
 */
const NamePlate = styled('div')(({ theme: { palette } }) => ({
  marginTop: 4,
  paddingRight: 12,
  textAlign: 'right',
  font: 'italic 700 13px/20px Georgia, serif',
  color: palette.text.secondary,
}))
