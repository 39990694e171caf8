/*
 * Draws each voice of a pitch effect as an arrow from the original pitch along a scale in
 * semitones, with a handle at the tip where the pitch can be set. `pitchVoices` gives the shifts,
 * and the largest of them decides how many octaves the scale spans. A handle reports its place
 * back through `semitonesAt`, and holds the span so that the scale does not change under the
 * pointer.
 */
import { clamp } from '../../../../../shared/utils/faderLaw'
import { type PitchVoice, pitchVoices } from '../shapes/pitch'
import { anchorAt, Drawing, GraphicPanel, LEFT, PLOT_WIDTH, useColours } from './frame'
import { Grip } from './Grip'
import { type DrawnEffect, useFxDrag } from './useFxDrag'
import { useHeld } from './useHeld'

const SCALE_Y = 86
const NO_HANDLE: ReadonlySet<string> = new Set(['SUB', 'SUB-M'])

/** How far each voice is shifted from the original. */
export function PitchGraphic(effect: DrawnEffect) {
  const { code, values } = effect
  const voices = pitchVoices(code, values)
  const colours = useColours()
  // Rounded up to whole octaves and never less than one: a shift of 19 semitones gives 24, and no
  // shift at all gives 12.
  const [span, hold] = useHeld(Math.max(12, ...voices.map(({ semitones }) => 12 * Math.ceil(Math.abs(semitones) / 12))))
  const isDual = code === 'D-PITCH'
  // Handles are matched to voices by their index, so the first parameter must belong to the first
  // voice and the second to the second.
  const first = useFxDrag(effect, NO_HANDLE.has(code) ? [] : [isDual ? 'semi1' : 'semi'], 'steps')
  const second = useFxDrag(effect, isDual ? ['semi2'] : [], 'steps')

  const raw = (semitones: number) => LEFT + ((semitones + span) / (2 * span)) * PLOT_WIDTH
  // While the span is held, a voice can lie beyond it; its arrow then stops at the edge of the
  // plot.
  const x = (semitones: number) => raw(clamp(semitones, -span, span))
  const semitonesAt = (px: number) => ((px - LEFT) / PLOT_WIDTH) * 2 * span - span
  // A span of 12 gives 25 ticks from −12 to 12, with the original pitch in the middle at 336.
  const ticks = Array.from({ length: 2 * span + 1 }, (_, i) => i - span)
  const octaves = ticks.filter((semitone) => semitone % 12 === 0)
  return (
    <GraphicPanel
      label="Pitch shift"
      caption={voices.map(pitchText).join(' · ')}
      interactive={Boolean(first || second)}
    >
      <Drawing height={120} name={first || second ? 'Pitch shift graph' : undefined}>
        {ticks.map((semitone) => {
          const isOctave = semitone % 12 === 0
          return (
            <line
              key={semitone}
              x1={raw(semitone)}
              x2={raw(semitone)}
              y1={SCALE_Y}
              y2={isOctave ? 74 : 81}
              stroke={isOctave ? colours.text : colours.grid}
              strokeWidth={isOctave ? 2 : 1}
            />
          )
        })}
        {octaves.map((semitone, i) => (
          <text key={semitone} x={raw(semitone)} y={102} textAnchor={anchorAt(i, octaves.length)}>
            {semitone === 0 ? 'original' : `${sign(semitone)}${Math.abs(semitone) / 12} oct`}
          </text>
        ))}
        <line x1={LEFT} x2={LEFT + PLOT_WIDTH} y1={SCALE_Y} y2={SCALE_Y} stroke={colours.text} strokeOpacity={0.5} />
        {voices.map(({ semitones, level }, i) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: a voice is its number
          <Voice key={i} from={x(0)} to={x(semitones)} y={rowOf(i)} level={level} />
        ))}
        {[first, second].map((drag, i) => {
          const voice = voices[i]
          if (!drag || !voice) return null
          // What the voice is shifted beyond its semitone parameter. With 3 semitones and a voice
          // at 3.25 this is 0.25; a handle dragged to 5.3 then sets round(5.3 − 0.25) = 5, and the
          // fraction is kept.
          const cents = voice.semitones - drag.value
          return (
            <Grip
              key={drag.param}
              drag={drag}
              name={isDual ? `Voice ${i + 1} pitch handle` : 'Pitch handle'}
              axis="x"
              at={{ x: x(voice.semitones), y: rowOf(i) }}
              origin={{ x: raw(voice.semitones), y: rowOf(i) }}
              valueText={pitchText(voice)}
              // Whole semitones: the cents have a knob of their own.
              valueAt={(point) => Math.round(semitonesAt(point.x) - cents)}
              onHold={hold}
            />
          )
        })}
      </Drawing>
    </GraphicPanel>
  )
}

/**
 * Two voices stand at 30 and 52, clear of the octave ticks, which start at 74.
 */
const rowOf = (voice: number) => 30 + 22 * voice

/** An arrow from the original pitch. */
function Voice({ from, to, y, level }: { from: number; to: number; y: number; level: number }) {
  const { line, strong } = useColours()
  // The shaft ends 8 units before the tip and the head is 10 long, so they overlap and the thick
  // line does not show past the point. An unshifted voice is only a dot.
  const direction = to < from ? -1 : 1
  return (
    <g opacity={0.35 + 0.65 * level}>
      {to !== from && (
        <>
          <line x1={from} x2={to - 8 * direction} y1={y} y2={y} stroke={line} strokeWidth={3} />
          <polygon points={`${to},${y} ${to - 10 * direction},${y - 7} ${to - 10 * direction},${y + 7}`} fill={line} />
        </>
      )}
      <circle cx={from} cy={y} r={4} fill={strong} />
    </g>
  )
}

const sign = (value: number) => (value > 0 ? '+' : value < 0 ? '−' : '')

function pitchText({ semitones }: PitchVoice): string {
  const size = Math.abs(semitones)
  return `${sign(semitones)}${Number.isInteger(size) ? size : size.toFixed(2)} st`
}
