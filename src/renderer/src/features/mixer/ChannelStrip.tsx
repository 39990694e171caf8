import { styled } from '@mui/material/styles'
import { memo, type PointerEvent, type ReactNode, useRef } from 'react'
import { useNavigate } from 'react-router'
import { type StripId, stripDefaultLabel, stripIndexOf, stripKindOf } from '../../../../shared/domain/entities'
import { P, type ParamKey, paramKey, sendPath } from '../../../../shared/domain/params'
import { clamp } from '../../../../shared/utils/faderLaw'
import { fmt } from '../../components/bound/fmt'
import { ParamFader } from '../../components/bound/ParamFader'
import { ParamKnob } from '../../components/bound/ParamKnob'
import { StateButton } from '../../components/controls/StateButton'
import { Meter } from '../../components/meters/Meter'
import { GroupMuteLine } from '../../components/strip/GroupMuteLine'
import { LevelReadout } from '../../components/strip/LevelReadout'
import { StripBody, StripKeyColumn } from '../../components/strip/StripBody'
import { MuteKey, SoloKey } from '../../components/strip/StripKeys'
import { StripColumn } from '../../components/strip/StripRow'
import { useStripAccent, useStripLabel } from '../../components/strip/stripIdentity'
import { tellNotYours } from '../../components/strip/tellNotYours'
import { useOwnFocus } from '../../components/strip/useOwnFocus'
import { consoleService } from '../../services/consoleService'
import { useBool, useCanWrite, useHasParam } from '../../state/selectors'
import { type SofTarget, useUiStore } from '../../state/uiStore'
import { themed } from '../../theme/themed'
import { isOwnMixLineShown } from './OwnMixLine'
import { StripThumbnails } from './StripThumbnails'
import type { StripShape } from './stripShape'

interface ChannelStripProps extends StripShape {
  strip: StripId
  /** The mix whose sends the fader and the MUTE key control. All else stays the strip's own. */
  sof: SofTarget | undefined
  /** In pixels. */
  width: number
}

/** One strip of the mixer. With sends on fader, one that can't be sent to the target draws nothing. */
export const ChannelStrip = memo(function ChannelStrip(props: ChannelStripProps) {
  const { strip, sof, width, faderHeight, thumbHeight, hasPan: hasRoomForPan, isLow } = props
  const label = useStripLabel(strip)
  const accent = useStripAccent(strip)
  const level = paramKey(strip, sof ? sendPath(sof.strip, 'level') : P.fader)
  const hasLevel = useHasParam(level)
  const hasPan = useHasParam(paramKey(strip, P.pan))
  if (sof && !hasLevel) return null

  const isDca = stripKindOf(strip) === 'dca'
  const tell = tellNotYours(level, label)
  return (
    <Frame strip={strip} level={level} width={width} onPointerDown={(event) => isOwnMixLineShown() || tell(event)}>
      <Header strip={strip} label={label} accent={accent} width={width} />
      {!isDca && thumbHeight > 0 && <StripThumbnails strip={strip} width={width - 10} height={thumbHeight} />}
      {hasRoomForPan && (
        <Middle>
          {sof && <Target>→ {stripDefaultLabel(sof.strip)}</Target>}
          {!sof && hasPan && (
            <ParamKnob param={paramKey(strip, P.pan)} label="Pan" size={40} bipolar defaultValue={0} format={fmt.pan} />
          )}
        </Middle>
      )}
      <StripBody data-low={isLow}>
        <FaderRow style={{ height: faderHeight, marginBottom: isLow ? 0 : FIGURES_PX }}>
          <ParamFader
            param={level}
            aria-label={`${label} ${sof ? 'send level' : 'fader'}`}
            accent={sof ? 'var(--cv-sof)' : accent}
            height={faderHeight}
            width={50}
            besidePx={isDca ? undefined : 12}
            readout={isLow ? undefined : isDca ? FIGURES : FIGURES_BESIDE_METER}
          />
          {!isDca && <Meter strip={strip} stereo width={10} height={faderHeight} />}
        </FaderRow>
        <StripKeyColumn>
          {isLow && <LevelReadout param={level} />}
          <GroupMuteLine strip={strip} label={label} mix={sof?.strip} />
          {sof ? (
            <SendMute param={paramKey(strip, sendPath(sof.strip, 'on'))} label={label} />
          ) : (
            <MuteKey strip={strip} label={label} />
          )}
          <SoloKey strip={strip} label={label} />
        </StripKeyColumn>
      </StripBody>
    </Frame>
  )
})

interface FrameProps {
  strip: StripId
  /** What its fader controls. */
  level: ParamKey
  width: number
  onPointerDown: (event: PointerEvent) => void
  children: ReactNode
}

/**
 * Knows alone whether the strip is selected: selecting another one redraws no control. What was pressed on one strip does
 * nothing when another has taken its place before the release.
 */
function Frame({ strip, level, width, ...column }: FrameProps) {
  const isSelected = useUiStore(({ selectedStrip }) => selectedStrip === strip)
  const pressed = useRef<StripId>(undefined)
  const press = () => {
    pressed.current = strip
  }
  return (
    <Column
      {...column}
      ref={useOwnFocus(level)}
      data-selected={isSelected}
      style={{ width, fontSize: clamp((width - 8) / 6, 11, 13) }}
      onPointerDownCapture={press}
      onKeyDownCapture={press}
      onClickCapture={(click) => {
        if (pressed.current && pressed.current !== strip) click.stopPropagation()
        pressed.current = undefined
      }}
    />
  )
}

interface HeaderProps {
  strip: StripId
  label: string
  accent: string
  /** Of the strip, in pixels. */
  width: number
}

function Header({ strip, label, accent, width }: HeaderProps) {
  const navigate = useNavigate()
  const isDca = stripKindOf(strip) === 'dca'
  const number = stripDefaultLabel(strip)
  const open = () => {
    const { selectStrip, setSpill } = useUiStore.getState()
    selectStrip(strip)
    if (isDca) setSpill({ kind: 'dca', index: stripIndexOf(strip) })
    else void navigate(`/channel/${strip}`)
  }
  return (
    <NameKey
      type="button"
      aria-label={`${isDca ? 'Spill' : 'Open'} ${label}`}
      style={{ borderTopColor: accent }}
      onClick={open}
    >
      {/* Keeps its line while the strip has no name, so that naming it moves nothing. */}
      <small>{label !== number && number}</small>
      <b style={{ fontSize: `min(1em, ${wordFit(label, width)}px)` }}>{label}</b>
    </NameKey>
  )
}

/** The size at which the longest word of a name still stands on one line: "Overhead" and "s L" tell nobody anything. */
function wordFit(label: string, width: number): number {
  const longest = Math.max(...label.split(' ').map(({ length }) => length))
  return Math.max(8, (width - 12) / (0.7 * longest))
}

/** Lit while the send is off. */
function SendMute({ param, label }: { param: ParamKey; label: string }) {
  const isSent = useBool(param)
  const canWrite = useCanWrite(param)
  return (
    <StateButton
      key={param}
      active={!isSent}
      // Red, it would be taken for the microphone's own: the hall would still hear it.
      activeColor="var(--cv-sof)"
      aria-label={`${label} send mute`}
      disabled={!canWrite}
      onClick={() => void consoleService.toggle(param)}
    >
      MUTE
    </StateButton>
  )
}

/** Of the figures under a fader, in pixels. They stand in the middle of the fader and its meter. */
const FIGURES_PX = 24
const FIGURES = { belowPx: 15, asidePx: 0, sizePx: 13, weight: 600, color: 'primary' } as const
const FIGURES_BESIDE_METER = { ...FIGURES, asidePx: 6 }

const Column = styled(StripColumn)({
  padding: '4px 4px 0 5px',
  '&[data-selected=true]': { background: 'var(--cv-strip-selected)' },
})

const NameKey = styled('button')(
  themed(({ theme }) => ({
    display: 'flex',
    flexDirection: 'column',
    flexShrink: 0,
    height: 44,
    padding: '0 1px',
    border: 0,
    borderTop: '4px solid',
    borderRadius: 4,
    background: 'var(--cv-surface-raised)',
    color: theme.palette.text.primary,
    fontFamily: theme.typography.fontFamily,
    // Names are the longer the narrower the strip is.
    fontSize: 'inherit',
    textAlign: 'center',
    cursor: 'pointer',
    '& small': { minHeight: 12, fontSize: 10, lineHeight: '12px', color: theme.palette.text.secondary },
    // "Snare Top" and "Snare Bottom" differ in their second line.
    '& b': {
      margin: 'auto 0',
      lineHeight: '14px',
      overflow: 'hidden',
      overflowWrap: 'anywhere',
      display: '-webkit-box',
      WebkitBoxOrient: 'vertical',
      WebkitLineClamp: 2,
    },
    '&:focus-visible': { outline: `2px solid ${theme.palette.primary.main}` },
  })),
)

/** As tall with a knob as without, so that all faders stand in line. */
const Middle = styled('div')({
  flexShrink: 0,
  height: 72,
  display: 'flex',
  flexDirection: 'column',
  alignItems: 'center',
  justifyContent: 'flex-end',
})

const Target = styled('div')({ fontSize: 12, fontWeight: 700, color: 'var(--cv-sof)', whiteSpace: 'nowrap' })

/** On the narrowest strips the fader and its meter take the whole width. */
const FaderRow = styled('div')({
  flexShrink: 0,
  display: 'flex',
  justifyContent: 'center',
  gap: 2,
  margin: '0 -5px',
  '[data-low=true] > &': { margin: 0 },
})
