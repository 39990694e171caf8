/*
 * Shows how far the voices of an effect spread to either side of the centre, with a handle on the
 * right edge of the spread where the width can be set. `stereoWidth` gives the width as a
 * fraction, from which the bar, the dots and the handle are all placed, while the handle itself
 * counts in percent.
 */
import { formatFxValue } from '../../panel/formatFxValue'
import { TOKENS } from '../shapes/fxValues'
import { stereoWidth } from '../shapes/stereoWidth'
import { Drawing, GraphicPanel, PLOT_WIDTH, useColours, WIDTH } from './frame'
import { Grip } from './Grip'
import { type DrawnEffect, useFxDrag } from './useFxDrag'

const CENTRE = WIDTH / 2
/**
 * Measured from the centre of the drawing, not of the plot: full width reaches from 320 − 292 = 28
 * to 612, the ends of the arc and the places of L and R.
 */
const HALF = PLOT_WIDTH / 2
const ROW = 44

/** Where the voices stand between the loudspeakers. */
export function StereoGraphic(effect: DrawnEffect) {
  const { code, values } = effect
  const colours = useColours()
  const drag = useFxDrag(effect, code === 'DIMCRS' ? [] : TOKENS.width, 'percent')
  const width = stereoWidth(code, values)
  // A width of 0.5 puts four voices at −0.5, −0.25, 0.25 and 0.5, or two at the outer places.
  const voices = code === 'DOUBLE' ? [-width, -width / 2, width / 2, width] : [-width, width]
  const widthText = `${Math.round(width * 100)}%`
  return (
    <GraphicPanel label="Stereo image" caption={`width ${widthText}`} interactive={drag !== undefined}>
      <Drawing height={110} name={drag && 'Stereo image graph'}>
        <path d="M28,90 Q320,-80 612,90" fill="none" stroke={colours.grid} strokeWidth={2} />
        <rect
          x={CENTRE - width * HALF}
          y={ROW - 10}
          width={Math.max(4, 2 * width * HALF)}
          height={20}
          rx={10}
          fill={colours.fill}
          stroke={colours.line}
        />
        {voices.map((place, i) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: at width 0 all voices stand at the same place
          <circle key={i} cx={CENTRE + place * HALF} cy={ROW} r={7} fill={colours.line} />
        ))}
        <circle cx={CENTRE} cy={ROW} r={5} fill={colours.strong} />
        <text x={28} y={106} style={LETTER}>
          L
        </text>
        <text x={CENTRE} y={106} textAnchor="middle" style={LETTER}>
          C
        </text>
        <text x={612} y={106} textAnchor="end" style={LETTER}>
          R
        </text>
        {drag && (
          <Grip
            drag={drag}
            name="Width handle"
            axis="x"
            at={{ x: CENTRE + width * HALF, y: ROW }}
            origin={{ x: CENTRE + (drag.value / 100) * HALF, y: ROW }}
            valueText={drag.exact ? widthText : formatFxValue(drag.raw, drag.spec)}
            valueAt={(point) => ((point.x - CENTRE) / HALF) * 100}
          />
        )}
      </Drawing>
    </GraphicPanel>
  )
}

/**
 * A style and not an attribute, since the panel's own text size would override the latter.
 */
const LETTER = { fontSize: 11 }
