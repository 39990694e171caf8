/*
 * Draws a theme as a row of swatches or as a miniature desk with sample strips, cards and signals.
 * The colours, fonts and radii go in as inline styles taken from the definition passed in, so a
 * draft can be shown without applying it to the window. The styled parts at the end hold only the
 * fixed layout. There is no state: a changed theme simply draws anew.
 */
import { styled } from '@mui/material/styles'
import type { CSSProperties } from 'react'
import type { ThemeDefinition } from '../../../../../shared/schemas/theme'
import { clamp } from '../../../../../shared/utils/faderLaw'

/** The theme in eight colours. */
export function Swatches({ theme: { backgrounds, colors, meter } }: { theme: ThemeDefinition }) {
  // The names serve as React keys, because two colours of a theme may be equal. Their order is the
  // order of the swatches.
  const shown = {
    app: backgrounds.app,
    surface: backgrounds.surface,
    primary: colors.primary,
    mute: colors.mute,
    solo: colors.solo,
    low: meter.low,
    mid: meter.mid,
    clip: meter.clip,
  }
  return (
    <Row aria-hidden>
      {Object.entries(shown).map(([name, color]) => (
        <span key={name} style={{ background: color }} />
      ))}
    </Row>
  )
}

/**
 * The two strips are opposites, so that selected and plain, muted and not, soloed and not all show
 * at once. The color is an index into the theme's stripPalette, levels are fractions of the
 * meter's height and reduction is a percentage. At 0.97 one level reaches the clip zone, which
 * starts at 96%. The levels within a strip must differ, as they are used as keys.
 */
const STRIPS = [
  { name: 'Kick', selected: false, color: 5, muted: true, soloed: false, levels: [0.55, 0.5], reduction: 25 },
  { name: 'Vocal', selected: true, color: 1, muted: false, soloed: true, levels: [0.97, 0.8], reduction: 8 },
] as const

/** A small desk in this theme, drawn from the definition alone: the window keeps its own. */
export function ThemePreview({ theme }: { theme: ThemeDefinition }) {
  const { colors, backgrounds, fonts, buttons } = theme
  const { baseSize } = fonts
  return (
    <Frame
      role="img"
      aria-label={`Preview of theme ${theme.name}`}
      style={{
        background: backgrounds.app,
        color: colors.text,
        fontFamily: fonts.ui,
        fontSize: baseSize,
        borderColor: colors.border,
        borderRadius: buttons.radius,
      }}
    >
      {STRIPS.map((strip) => (
        <PreviewStrip key={strip.name} theme={theme} strip={strip} />
      ))}
      <Cards>
        <Card theme={theme} background={backgrounds.surface}>
          <div style={{ fontWeight: 700, fontSize: baseSize + 2 }}>Surface heading</div>
          <div style={{ color: colors.textMuted }}>Muted secondary text</div>
          <div style={{ fontFamily: fonts.mono, fontSize: baseSize - 1 }}>-12.5 dB · 1.2 kHz</div>
        </Card>
        <Card theme={theme} background={backgrounds.surfaceRaised}>
          {(
            [
              ['Primary', colors.primary],
              ['Secondary', colors.secondary],
              ['SOF', colors.sendsOnFader],
            ] as const
          ).map(([name, color]) => (
            <Chip key={name} style={{ background: color }}>
              {name}
            </Chip>
          ))}
        </Card>
        <Signals>
          <span style={{ color: colors.success }}>● OK</span>
          <span style={{ color: colors.warning }}>● Warning</span>
          <span style={{ color: colors.danger }}>● Error</span>
        </Signals>
        <Palette>
          {theme.stripPalette.map((color, at) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: a colour is its place in the palette
            <span key={at} style={{ background: color }} />
          ))}
        </Palette>
        <div
          style={{
            height: 36,
            background: `repeating-linear-gradient(90deg, ${colors.border} 0 1px, transparent 1px 12px), repeating-linear-gradient(${colors.border} 0 1px, transparent 1px 12px), ${backgrounds.designerGrid}`,
          }}
        />
      </Cards>
    </Frame>
  )
}

function PreviewStrip({ theme, strip }: { theme: ThemeDefinition; strip: (typeof STRIPS)[number] }) {
  // A level is shown by cutting off the top of a full-height gradient: 0.8 hides the upper 20%.
  // Shrinking the bar instead would squeeze all the zones into it. Gain reduction is a plain block
  // from the top down. If the palette has no colour at the strip's index, the line at the top
  // stays empty.
  const { colors, backgrounds, fonts, meter, buttons } = theme
  return (
    <Strip
      style={{
        background: strip.selected ? backgrounds.stripSelected : backgrounds.strip,
        borderColor: strip.selected ? colors.select : colors.border,
        borderRadius: buttons.radius,
      }}
    >
      <div style={{ height: 4, background: theme.stripPalette[strip.color] }} />
      <b style={{ fontSize: fonts.baseSize - 2 }}>{strip.name}</b>
      <PreviewButton theme={theme} label="MUTE" on={strip.muted} onColor={buttons.muteOn} offColor={buttons.muteOff} />
      <PreviewButton theme={theme} label="SOLO" on={strip.soloed} onColor={buttons.soloOn} offColor={buttons.soloOff} />
      <Meters>
        {strip.levels.map((level) => (
          <Bar key={level} style={{ background: meter.background, width: 8 }}>
            <div style={{ ...levelStyle(meter), clipPath: `inset(${(1 - level) * 100}% 0 0 0)` }} />
          </Bar>
        ))}
        <Bar style={{ background: meter.background, width: 6 }} title="Gain reduction">
          <div style={{ height: `${strip.reduction}%`, background: meter.gainReduction }} />
        </Bar>
      </Meters>
    </Strip>
  )
}

interface PreviewButtonProps {
  theme: ThemeDefinition
  label: string
  on: boolean
  onColor: string
  offColor: string
}

/**
 * The height follows the theme's touch size but stops at 56px, so a setting of 96 doesn't blow up
 * the strip. When on, the button takes its colour for ground, border and glow; when off, the
 * border and text fall back to the theme's general colours.
 */
function PreviewButton({ theme: { colors, buttons }, label, on, onColor, offColor }: PreviewButtonProps) {
  return (
    <Button
      style={{
        height: Math.min(buttons.minTouchSize, 56),
        borderRadius: buttons.radius,
        background: on ? onColor : offColor,
        color: on ? '#000' : colors.textMuted,
        borderColor: on ? onColor : colors.border,
      }}
    >
      {on && <Glow style={{ boxShadow: `0 0 10px ${onColor}`, borderRadius: buttons.radius }} />}
      {label}
    </Button>
  )
}

/** Where a level stands on the preview's meters, which go from -60 dB to 0 dB. */
const meterPos = (db: number): number => clamp((db + 60) / 60, 0, 1)

/**
 * Builds the meter's full scale from bottom to top, whatever the level; the caller does the
 * cutting.
 */
function levelStyle({
  low,
  mid,
  high,
  clip,
  midThresholdDb,
  highThresholdDb,
}: ThemeDefinition['meter']): CSSProperties {
  // Thresholds of -18 and -6 dB give 70% and 90%. A threshold under -60 dB is held at 0%.
  const [toMid, toHigh] = [meterPos(midThresholdDb) * 100, meterPos(highThresholdDb) * 100]
  // Neighbouring zones share a stop, which makes a hard edge instead of a blend. With 70% and 90%,
  // low ends at 70%, mid at 90% and high at 96%, where clip begins.
  const zones = `${low} 0 ${toMid}%, ${mid} ${toMid}% ${toHigh}%, ${high} ${toHigh}% 96%, ${clip} 96%`
  return { height: '100%', background: `linear-gradient(0deg, ${zones})` }
}

interface CardProps {
  theme: ThemeDefinition
  background: string
  children: React.ReactNode
}

/**
 * The background is passed in so that the same card can show both the plain and the raised
 * surface.
 */
const Card = ({ theme: { colors, buttons }, background, children }: CardProps) => (
  <div style={{ padding: 8, background, border: `1px solid ${colors.border}`, borderRadius: buttons.radius }}>
    {children}
  </div>
)

/**
 * Made of spans, so it may also stand inside text or a button. Hiding the overflow rounds the
 * outer corners of the row.
 */
const Row = styled('span')({
  display: 'flex',
  borderRadius: 4,
  overflow: 'hidden',
  '& span': { width: 18, height: 24 },
})

/**
 * The border names no colour here; the inline borderColor supplies it from the theme. The strips
 * and buttons below do the same.
 */
const Frame = styled('div')({ display: 'flex', gap: 8, padding: 12, border: '1px solid' })

/**
 * Keeps its 88px, padding and border included, when the frame gets narrow; the cards give way
 * instead.
 */
const Strip = styled('div')({
  flexShrink: 0,
  width: 88,
  boxSizing: 'border-box',
  display: 'flex',
  flexDirection: 'column',
  gap: 6,
  padding: 6,
  border: '1px solid',
  textAlign: 'center',
})

/**
 * The relative position makes this the box that the glow fills.
 */
const Button = styled('span')({
  position: 'relative',
  display: 'grid',
  placeItems: 'center',
  border: '1px solid',
  fontSize: 11,
  fontWeight: 700,
})

/**
 * A layer of its own, so that its opacity weakens the shadow without fading the label.
 */
const Glow = styled('span')({ position: 'absolute', inset: 0, opacity: 0.4 })

/**
 * The fixed height is what the percentage heights of the bars and their contents are measured
 * against.
 */
const Meters = styled('div')({ display: 'flex', justifyContent: 'center', gap: 3, height: 120 })

const Bar = styled('div')({ height: '100%' })

/**
 * The minimum of 0 lets the cards shrink below their content's width beside the fixed strips.
 */
const Cards = styled('div')({ flex: 1, minWidth: 0, display: 'flex', flexDirection: 'column', gap: 8 })

const Chip = styled('span')({
  display: 'inline-block',
  margin: '0 4px 4px 0',
  padding: '2px 8px',
  borderRadius: 10,
  color: '#fff',
  fontSize: 11,
  fontWeight: 700,
})

const Signals = styled('div')({ display: 'flex', flexWrap: 'wrap', gap: '0 8px', whiteSpace: 'nowrap' })

/**
 * The colours share the width equally, however many the palette has.
 */
const Palette = styled('div')({ display: 'flex', height: 16, '& span': { flex: 1 } })
