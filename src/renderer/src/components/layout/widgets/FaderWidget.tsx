/*
 * Draws a fader for a level parameter, with an optional caption, level and meter. The whole
 * geometry is worked out first, through faderBox, and handed to the controls as plain pixel sizes.
 * Both modes get the same look; they differ in what is mounted. Run has the bound ParamFader, the
 * live meter, the note on why a fader is silent and a handler for presses, while design has a
 * fader that drops changes and a motionless meter.
 */
import { styled, useTheme } from '@mui/material/styles'
import { isMetered } from '../../../../../shared/domain/meters'
import { FADER_MIN_DB, type ParamKey } from '../../../../../shared/domain/params'
import { formatDb } from '../../../../../shared/utils/faderLaw'
import { useConsoleStore } from '../../../state/consoleStore'
import { useIsMissing, useNumber } from '../../../state/selectors'
import { ParamFader } from '../../bound/ParamFader'
import { DrawnText } from '../../controls/DrawnText'
import { Fader, type FaderProps } from '../../controls/Fader'
import { useParamLabel } from '../../pickers/paramLabels'
import { tellNotYours } from '../../strip/tellNotYours'
import type { WidgetRenderProps } from '../widgetProps'
import { fontSizeFor, surfaceStyle } from '../widgetStyle'
import { faderBox, LINE_HEIGHT, LONG_CAPTION } from './faderBox'
import { SilentNote } from './SilentNote'
import { StaticMeter } from './StaticMeter'
import { WidgetMeter } from './WidgetMeter'

const FONT_PX = 12
const SURFACE = { background: 'var(--cv-strip-bg)', borderRadius: 6 }

export function FaderWidget({ widget, mode, cell, width, height }: WidgetRenderProps<'fader'>) {
  const { binding, orientation, showLabel, style } = widget
  // A meter that never moves would say that a DCA's strips are silent.
  const meterStrip = widget.meterStrip && isMetered(widget.meterStrip) ? widget.meterStrip : undefined
  const paramLabel = useParamLabel(binding)
  const isUnsupported = useIsUnsupported(binding)
  const isMissing = useIsMissing(binding)

  const caption = widget.name || paramLabel
  // 12 pixels at a cell of 24, 24 at 48, and never under 6.
  const font = fontSizeFor(style, cell, FONT_PX)
  const isUpright = orientation === 'vertical'
  const { showScale } = widget
  // The caption's length goes in because a long caption may take several lines, which come back as
  // captionLines.
  const box = faderBox(
    { width, height },
    { orientation, showLabel, showScale, hasMeter: meterStrip !== undefined, letters: caption.length, font, cell },
  )
  const isLong = box.captionLines > 1
  const figuresPx = 0.85 * font
  const gap = box.padding / 2
  // An upright fader draws its level itself; a horizontal one leaves that to Level at the end of
  // the row. 0.6 is half of the 1.2 line height that Controls keeps free in its bottom margin:
  // with a font of 12 the figures measure 10.2 pixels and belowPx is the gap plus 6.12, the middle
  // of that line.
  const readout =
    isUpright && showLabel
      ? ({
          belowPx: gap + 0.6 * figuresPx,
          asidePx: (box.meterGap + box.meter) / 2,
          sizePx: figuresPx,
          weight: 400,
          color: 'secondary',
          unit: ' dB',
        } as const)
      : undefined
  // Shared by both modes, so that a fader in the designer has the size and look of the live one.
  const look = {
    height: box.length,
    width: box.breadth,
    orientation,
    showScale: box.showScale,
    besidePx: isUpright ? box.meterGap + box.meter : undefined,
    accent: style.accent,
    readout,
    'aria-label': `${caption} fader`,
  } satisfies Partial<FaderProps>
  const meter = { orientation, thickness: box.meter, length: box.length }

  return (
    <Surface
      data-orientation={orientation}
      {...(mode === 'run' && { onPointerDown: tellNotYours(binding, caption) })}
      style={{ ...surfaceStyle(style, cell, SURFACE), padding: box.padding, gap }}
    >
      {showLabel && (
        <Line
          style={{
            fontSize: isLong ? LONG_CAPTION * font : font,
            fontWeight: style.fontWeight ?? 700,
            ...(!isUpright && { flex: 'none', width: box.caption, textAlign: 'left' }),
            ...(isLong && isUpright && { height: box.captionLines * LINE_HEIGHT * LONG_CAPTION * font }),
          }}
        >
          {isLong ? <LongCaption text={caption} lines={box.captionLines} /> : caption}
        </Line>
      )}
      <Controls
        data-orientation={orientation}
        style={{ gap: box.meterGap, marginBottom: readout && gap + 1.2 * figuresPx }}
      >
        {mode === 'run' ? (
          <>
            <ParamFader param={binding} disabled={isUnsupported || isMissing} {...look} />
            <SilentNote binding={binding} width={isUpright ? box.breadth : box.length} font={font} />
          </>
        ) : (
          <StillFader param={binding} {...look} />
        )}
        {meterStrip && (mode === 'run' ? <WidgetMeter strip={meterStrip} {...meter} /> : <StaticMeter {...meter} />)}
      </Controls>
      {showLabel && !isUpright && <Level param={binding} sizePx={figuresPx} width={box.readout} />}
    </Surface>
  )
}

/** A fader moves along the law of levels: on a gain or a trim, which older layouts may have, it would write wrong values. */
const useIsUnsupported = (param: ParamKey): boolean =>
  useConsoleStore(({ descriptors }) => {
    // A parameter without a descriptor, a range or a scale counts as supported; only a known scale
    // of another kind disables the fader.
    const scale = descriptors[param]?.range?.scale
    return scale !== undefined && scale !== 'fader'
  })

/**
 * Shows the parameter's value but drops any change, which keeps design mode from writing to the
 * console.
 */
function StillFader({ param, ...look }: { param: ParamKey } & Omit<FaderProps, 'value' | 'onChange'>) {
  return <Fader {...look} value={useNumber(param, FADER_MIN_DB)} onChange={() => undefined} />
}

/** On its own, so that a moving level redraws nothing else. */
function Level({ param, sizePx, width }: LevelProps) {
  const { secondary } = useTheme().palette.text
  const text = `${formatDb(useNumber(param, FADER_MIN_DB))} dB`
  return (
    <DrawnText
      {...{ text, sizePx }}
      align="right"
      weight={400}
      color={secondary}
      style={{ width, height: 1.2 * sizePx }}
    />
  )
}

interface LevelProps {
  param: ParamKey
  sizePx: number
  width: number
}

/** The mix that a send goes to keeps lines of its own. */
function LongCaption({ text, lines }: { text: string; lines: number }) {
  // The lookahead keeps the arrow with the part after it: "CH 1 → MIX 2" becomes "CH 1" and "→ MIX
  // 2". A caption without an arrow stays one part.
  const parts = text.split(/ (?=→ )/)
  // A remainder is left unused: 3 lines for 2 parts give 1 each, cut with an ellipsis, while 4
  // give 2 each and wrap. There the no-break space keeps the arrow from being parted from the name
  // after it.
  const each = Math.floor(lines / parts.length)
  return parts.map((part) =>
    each > 1 ? (
      <Wrapped key={part} style={{ WebkitLineClamp: each }}>
        {part.replace('→ ', '→\u00a0')}
      </Wrapped>
    ) : (
      <Line key={part}>{part}</Line>
    ),
  )
}

/**
 * Upright, the caption stands above the controls; otherwise caption, controls and level form a
 * row.
 */
const Surface = styled('div')({
  boxSizing: 'border-box',
  width: '100%',
  height: '100%',
  overflow: 'hidden',
  display: 'flex',
  alignItems: 'center',
  justifyContent: 'center',
  '&[data-orientation=vertical]': { flexDirection: 'column' },
})

/**
 * Positioned so that SilentNote, which is absolute, lies over the fader. The note's style also
 * looks for data-orientation on its direct parent, so no element may come between the two.
 */
const Controls = styled('div')({
  position: 'relative',
  display: 'flex',
  alignItems: 'center',
  '&[data-orientation=horizontal]': { flexDirection: 'column' },
})

const Line = styled('div')({
  maxWidth: '100%',
  flexShrink: 0,
  lineHeight: LINE_HEIGHT,
  textAlign: 'center',
  overflow: 'hidden',
  textOverflow: 'ellipsis',
  whiteSpace: 'nowrap',
})

/**
 * Line clamping needs this display, this orientation and the hidden overflow together. The white
 * space has to be set back to normal, since the Line around it passes on its nowrap.
 */
const Wrapped = styled('div')({
  display: '-webkit-box',
  WebkitBoxOrient: 'vertical',
  overflow: 'hidden',
  whiteSpace: 'normal',
  textWrap: 'balance',
  overflowWrap: 'anywhere',
})
