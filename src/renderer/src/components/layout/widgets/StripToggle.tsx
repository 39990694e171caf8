import { styled, useTheme } from '@mui/material/styles'
import { isOn, P, paramKey } from '../../../../../shared/domain/params'
import { useConsoleStore } from '../../../state/consoleStore'
import { useSoloText } from '../../../state/useSoloText'
import { ParamToggle } from '../../bound/ParamToggle'
import { useStripLabel } from '../../pickers/paramLabels'
import type { StripMark } from '../../strip/stripMark'
import { tellNotYours } from '../../strip/tellNotYours'
import type { WidgetRenderProps } from '../widgetProps'
import { fontSizeFor, surfaceStyle } from '../widgetStyle'
import { useMuteReason } from './useMuteReason'

export function MuteButtonWidget(props: WidgetRenderProps<'muteButton'>) {
  const reason = useMuteReason(props.widget.strip)
  return (
    <StripToggle
      {...props}
      path={P.mute}
      caption="MUTE"
      color={useTheme().wing.colors.mute}
      reason={props.mode === 'run' ? reason : undefined}
    />
  )
}

export const SoloButtonWidget = (props: WidgetRenderProps<'soloButton'>) => (
  <StripToggle {...props} path={P.solo} caption={useSoloText(props.widget.strip)} color={useTheme().wing.colors.solo} />
)

interface StripToggleProps extends WidgetRenderProps<'muteButton' | 'soloButton'> {
  path: typeof P.mute | typeof P.solo
  caption: string
  color: string
  reason?: StripMark | undefined
}

const FONT_PX = 13
/** Of the least letters: on a low key the reason would else take the place of the singer's name. */
const TWO_LINES_PX = 24
/** Of the caption's letters. */
const NAME_SIZE = 0.75
const LINE = 1.15

function StripToggle({ widget, mode, cell, height, path, caption, color, reason }: StripToggleProps) {
  const { strip, style } = widget
  const param = paramKey(strip, path)
  // Asked only where the widget has colours to take off while it is lit: else a scene would redraw the whole widget.
  const hasOwnColors = style.background !== undefined || style.foreground !== undefined
  const showsOwn = useConsoleStore(({ values }) => hasOwnColors && !isOn(values[param]))
  const stripLabel = useStripLabel(strip)
  const font = fontSizeFor(style, cell, FONT_PX)
  const isHigh = height >= 3 * font
  const Caption = isHigh || !reason ? 'span' : 'small'
  // Read from a tablet on its stand, also upright, where everything is small.
  const reasonPx = Math.max(9, 0.7 * font)
  // Singers' names begin alike, and cut to one line both would be "Backing Vo…".
  const nameLines = Math.floor((height - font - (reason ? LINE * reasonPx : 0)) / (LINE * NAME_SIZE * font))
  const { background, borderStyle, ...surface } = surfaceStyle(style, cell, { borderRadius: 6 })
  return (
    <div style={FILLING} {...(mode === 'run' && { onPointerDown: tellNotYours(param, stripLabel) })}>
      <ParamToggle
        param={param}
        activeColor={style.accent ?? color}
        aria-label={`${stripLabel} ${path}`}
        aria-description={reason?.spoken}
        disabled={mode === 'design'}
        style={{
          ...surface,
          // The button has a border of its own, unless the style says none.
          ...((borderStyle === 'solid' || style.borderWidth === 0) && { borderStyle }),
          ...(showsOwn && { background, color: style.foreground }),
          ...(mode === 'design' && { opacity: 1 }),
          width: '100%',
          height: '100%',
          minWidth: 0,
          minHeight: 0,
          // On the line's baseline, three lines of text would hang out of the widget.
          verticalAlign: 'top',
          padding: 0,
          fontFamily: 'inherit',
          fontSize: font,
          fontWeight: style.fontWeight ?? 700,
        }}
      >
        <Face>
          {(isHigh || !reason || height >= TWO_LINES_PX) && <Caption>{widget.name || caption}</Caption>}
          {isHigh && (
            <small data-name="" style={{ WebkitLineClamp: Math.max(1, nameLines) }}>
              {stripLabel}
            </small>
          )}
          {reason && (
            <small data-reason={reason.isHeard ? 'heard' : 'silent'} style={{ fontSize: reasonPx }}>
              {reason.text}
            </small>
          )}
        </Face>
      </ParamToggle>
    </div>
  )
}

const FILLING = { width: '100%', height: '100%' }

const Face = styled('span')({
  display: 'flex',
  flexDirection: 'column',
  '& > *': { overflow: 'hidden', textOverflow: 'ellipsis', whiteSpace: 'nowrap', lineHeight: 1.05 },
  '& small': { fontSize: `${NAME_SIZE}em`, fontWeight: 500, lineHeight: LINE, opacity: 0.8 },
  '& small[data-name]': {
    display: '-webkit-box',
    WebkitBoxOrient: 'vertical',
    whiteSpace: 'normal',
    overflowWrap: 'anywhere',
  },
  '& small[data-reason]': {
    fontWeight: 800,
    letterSpacing: 0,
    opacity: 1,
    color: 'var(--cv-mute)',
  },
  '& small[data-reason=heard]': { color: 'var(--cv-sof)' },
  '[aria-pressed=true] & small[data-reason]': { color: 'inherit' },
})
