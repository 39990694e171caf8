/*
 * Draws three small buttons for a strip, one each for gate, EQ and compressor, and opens the
 * pressed section on the channel page. Each one looks up its switch and its model in the console's
 * state, then shows either a curve or the model's code. The curves come from thumbnailShapes as
 * path strings, worked out from the strip's values and the size of the picture. Colour tells on
 * from off: the frame sets it and the drawing inherits it.
 */
import { styled } from '@mui/material/styles'
import { memo, useMemo } from 'react'
import { useNavigate } from 'react-router'
import type { StripId } from '../../../../shared/domain/entities'
import { EQ_BANDS, eqBandPath, P, type ParamPath, paramKey } from '../../../../shared/domain/params'
import { pluginModelName, SECTION_TITLES, STANDARD_MODELS } from '../../../../shared/fx/plugins'
import type { ProcessorSection } from '../../../../shared/fx/records'
import { useConsoleStore } from '../../state/consoleStore'
import { useBool, useString, useStripFeatures } from '../../state/selectors'
import { useStripValues } from '../../state/useStripValues'
import { METER_INK } from '../../theme/ink'
import { themed } from '../../theme/themed'
import { dynamicsLine, eqOutline } from './thumbnailShapes'

/**
 * Used for the height as well as for the grid, so the two can't drift apart: thumbnails of 30 px
 * take 3 × 30 + 2 × 3 = 96 px.
 */
const GAP = 3

/** Of all three, also where a strip has fewer: the faders of a bank stand in line. */
export const thumbnailsHeight = (height: number) => 3 * height + 2 * GAP

interface StripThumbnailsProps {
  strip: StripId
  /** Of one, in pixels. */
  width: number
  height: number
}

/** What a strip's gate, EQ and compressor do, at a glance. A press opens the one that it shows. */
export const StripThumbnails = memo(function StripThumbnails(props: StripThumbnailsProps) {
  // The rows have a fixed height, so a section that the strip lacks still takes up its place.
  return (
    <Stack style={{ gridTemplateRows: `repeat(3, ${props.height}px)` }}>
      <Thumb {...props} section="gate" />
      <Thumb {...props} section="eq" />
      <Thumb {...props} section="dyn" />
    </Stack>
  )
})

/**
 * `satisfies` makes the compiler ask for an entry here and in MODEL when a section is added.
 */
const SWITCH = { gate: P.gateOn, eq: P.eqOn, dyn: P.dynOn } satisfies Record<ProcessorSection, ParamPath>
const MODEL = { gate: P.gateModel, eq: P.eqModel, dyn: P.dynModel } satisfies Record<ProcessorSection, ParamPath>

interface ThumbProps extends StripThumbnailsProps {
  section: ProcessorSection
}

function Thumb({ strip, width, height, section }: ThumbProps) {
  const navigate = useNavigate()
  const switchKey = paramKey(strip, SWITCH[section])
  // The descriptors tell what the console has. A switch that isn't among them means that the strip
  // has no such section.
  const exists = useConsoleStore(({ descriptors }) => switchKey in descriptors)
  const on = useBool(switchKey)
  // In capitals, because hasCurve compares it with 'DUCK' and looks it up in the standard models.
  const model = useString(paramKey(strip, MODEL[section])).toUpperCase()
  // An empty cell instead of null: otherwise the thumbnails after it would move up a row.
  if (!exists) return <div />

  // An empty model name counts as standard and gets a curve. 'DUCK' gets none, even if the set of
  // standard models has it.
  const isDrawn = hasCurve(section, model)
  const name = `${SECTION_TITLES[section]}${isDrawn ? '' : ` (${pluginModelName(section, model)})`}`
  // The border takes 1 px on each side, so a frame of 40 × 30 leaves 38 × 28 for the picture.
  const picture = { strip, width: width - 2, height: height - 2 }
  return (
    <Frame
      type="button"
      data-on={on}
      aria-label={`${strip} ${name}, ${on ? 'on' : 'off'}`}
      title={`Edit ${SECTION_TITLES[section]}`}
      onClick={() => void navigate(`/channel/${strip}?section=${section}`)}
    >
      {!isDrawn && <Code>{model}</Code>}
      {isDrawn && section === 'eq' && <EqPicture {...picture} />}
      {isDrawn && section !== 'eq' && <DynPicture {...picture} section={section} model={model} />}
    </Frame>
  )
}

/** Other models work too differently for one curve to tell. A ducker follows another signal altogether. */
const hasCurve = (section: ProcessorSection, model: string) =>
  model === '' || (STANDARD_MODELS[section].has(model) && model !== 'DUCK')

/**
 * Lists the bands of EQ_BANDS for any strip. How many of them the strip has is told to eqOutline
 * separately, through `eqBands`.
 */
const EQ_PATHS: readonly ParamPath[] = [
  P.eqLowType,
  P.eqHighType,
  P.lowCutOn,
  P.lowCutFreq,
  P.lowCutSlope,
  P.highCutOn,
  P.highCutFreq,
  P.highCutSlope,
  ...EQ_BANDS.flatMap((band) => [eqBandPath(band, 'gain'), eqBandPath(band, 'freq'), eqBandPath(band, 'q')]),
]

const EqPicture = memo(function EqPicture({ strip, width, height }: StripThumbnailsProps) {
  const { eqBands } = useStripFeatures(strip)
  const read = useStripValues(strip, EQ_PATHS)
  // Worked out anew when the values, the bands or the size change, not at each render.
  const outline = useMemo(() => eqOutline(read, eqBands, { width, height }), [read, eqBands, width, height])
  return (
    <svg width={width} height={height} aria-hidden>
      <path className="zero" d={`M0 ${height / 2}H${width}`} />
      <path className="area" d={outline} />
    </svg>
  )
})

/**
 * Each section reads just the values that its own line needs.
 */
const DYNAMICS_PATHS = {
  gate: [P.gateThreshold, P.gateRange],
  dyn: [P.dynThreshold, P.dynRatio, P.dynKnee, P.dynMakeup],
} satisfies Record<'gate' | 'dyn', readonly ParamPath[]>

interface DynPictureProps extends StripThumbnailsProps {
  section: 'gate' | 'dyn'
  model: string
}

const DynPicture = memo(function DynPicture({ strip, width, height, section, model }: DynPictureProps) {
  const read = useStripValues(strip, DYNAMICS_PATHS[section])
  // For a gate the word 'gate' stands in place of its model, while a compressor passes on the
  // model itself.
  const line = useMemo(
    () => dynamicsLine(read, section === 'gate' ? 'gate' : model, { width, height }),
    [read, section, model, width, height],
  )
  return (
    <svg width={width} height={height} aria-hidden>
      <path className="zero" strokeDasharray="2 2" d={`M0 ${height}L${width} 0`} />
      <path className="line" d={line} />
    </svg>
  )
})

const Stack = styled('div')({ flexShrink: 0, display: 'grid', gap: GAP })

/**
 * The area and the line are drawn in `currentColor`, so `data-on` recolours the border, the curve
 * and the code together. The zero line keeps the meter ink either way.
 */
const Frame = styled('button')(
  themed(({ theme }) => ({
    minWidth: 0,
    padding: 0,
    overflow: 'hidden',
    border: `1px solid ${theme.palette.divider}`,
    borderRadius: 3,
    background: theme.wing.meter.background,
    color: METER_INK,
    cursor: 'pointer',
    '&[data-on=true]': { borderColor: theme.palette.primary.main, color: theme.palette.primary.main },
    '&:focus-visible': { outline: `2px solid ${theme.palette.primary.main}`, outlineOffset: 1 },
    '& svg': { display: 'block', fill: 'none', strokeLinejoin: 'round' },
    '& .zero': { stroke: METER_INK, strokeOpacity: 0.4 },
    '& .area': { fill: 'currentColor', fillOpacity: 0.55, stroke: 'currentColor' },
    '& .line': { stroke: 'currentColor', strokeWidth: 1.75 },
  })),
)

/**
 * A code wider than the frame ends in an ellipsis instead of wrapping.
 */
const Code = styled('span')({
  display: 'block',
  overflow: 'hidden',
  font: '700 9px var(--cv-mono)',
  textOverflow: 'ellipsis',
  whiteSpace: 'nowrap',
})
