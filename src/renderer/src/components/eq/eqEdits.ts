import { clamp, freqToPos, posToFreq } from '../../../../shared/utils/faderLaw'
import { isOwn, type OwnPlaces } from '../gestures/ownPlaces'
import { beginPull, continuePull, type Pull, pulledPosition } from '../gestures/pull'
import type { Point } from '../gestures/svgPoint'
import type { EqBandPatch, EqGraphBand } from './eqBand'
import { isPassFilter } from './eqMath'
import type { EqPlot } from './eqPlot'

/** How far the graph can set a band. */
export interface EqLimits {
  /** Up and down from 0, in dB. */
  gainRange: number
  qRange: readonly [min: number, max: number]
}

/** Q doubles or halves on this way. */
const Q_DOUBLING_PX = 60
const WHEEL_Q = 1.08
const PAGE_Q = 1.15

export const hasGain = ({ type }: EqGraphBand): boolean => !isPassFilter(type)

/** In steps that an engineer can read: no finer than a tenth of a hertz, and coarser higher up. */
function freqOf({ freqRange: [min, max] = [20, 20_000] }: EqGraphBand, hz: number): number {
  const held = clamp(hz, min, max)
  if (held >= 1000) return Math.round(held / 10) * 10
  return held >= 100 ? Math.round(held) : Math.round(held * 10) / 10
}

const qOf = ({ qRange: [min, max] }: EqLimits, q: number): number => clamp(Math.round(q * 100) / 100, min, max)

/** Adding 0 turns -0 into 0. */
const gainOf = ({ gainRange }: EqLimits, db: number): number =>
  clamp(Math.round(db * 10) / 10, -gainRange, gainRange) + 0

/** What a key on a band's handle sets; undefined for keys that are none of its own. */
export function keyedEdit(band: EqGraphBand, key: string, fine: boolean, limits: EqLimits): EqBandPatch | undefined {
  const freqBy = (steps: number) => ({
    freq: freqOf(band, posToFreq(freqToPos(band.freq) + steps / (fine ? 240 : 60))),
  })
  const qBy = (factor: number) => (band.fixedQ ? undefined : { q: qOf(limits, band.q * factor) })
  const upBy = (direction: 1 | -1) =>
    hasGain(band) ? { gain: gainOf(limits, band.gain + direction * (fine ? 0.1 : 0.5)) } : qBy(WHEEL_Q ** direction)
  switch (key) {
    case 'ArrowLeft':
      return freqBy(-1)
    case 'ArrowRight':
      return freqBy(1)
    case 'ArrowUp':
      return upBy(1)
    case 'ArrowDown':
      return upBy(-1)
    case 'PageUp':
      return qBy(PAGE_Q)
    case 'PageDown':
      return qBy(1 / PAGE_Q)
    case '0':
    case 'Delete':
    case 'Backspace':
      return hasGain(band) ? { gain: 0 } : undefined
    default:
      return undefined
  }
}

/** What a turn of the wheel over a band's handle sets. */
export function wheeledEdit(band: EqGraphBand, deltaY: number, limits: EqLimits): EqBandPatch | undefined {
  if (band.fixedQ || deltaY === 0) return undefined
  return { q: qOf(limits, deltaY < 0 ? band.q * WHEEL_Q : band.q / WHEEL_Q) }
}

export const pointOf = ({ clientX, clientY }: { clientX: number; clientY: number }): Point => ({
  x: clientX,
  y: clientY,
})

/** What a drag moves: a share of the pointer's way for each, 0 for what stays. */
interface DragRatios {
  freq: number
  gain: number
  q: number
}

export function dragRatios(
  band: EqGraphBand,
  { shiftKey, altKey }: { shiftKey: boolean; altKey: boolean },
): DragRatios {
  const ratio = shiftKey ? 0.25 : 1
  if (altKey && !band.fixedQ) return { freq: 0, gain: 0, q: ratio }
  return { freq: ratio, gain: hasGain(band) ? ratio : 0, q: 0 }
}

/** A band under a pointer. Each of its values is pulled along a travel of its own, and may meanwhile be moved by others. */
export interface BandPull {
  freq: ValuePull
  gain: ValuePull
  q: ValuePull
}

interface ValuePull {
  pull: Pull
  put: OwnPlaces
}

/** Where the band's values stand on their travels. */
function placesOf(band: EqGraphBand, { gainRange, qRange }: EqLimits) {
  return {
    freq: freqToPos(band.freq),
    gain: (band.gain + gainRange) / (2 * gainRange),
    q: freqToPos(band.q, ...qRange),
  }
}

export function beginBandPull(
  band: EqGraphBand,
  { x, y }: Point,
  ratios: DragRatios,
  limits: EqLimits,
  at: number,
): BandPull {
  const begin = (position: number, px: number, ratio: number) => ({
    pull: beginPull(position, px, ratio),
    put: [{ position, at }],
  })
  const { freq, gain, q } = placesOf(band, limits)
  return { freq: begin(freq, x, ratios.freq), gain: begin(gain, -y, ratios.gain), q: begin(q, -y, ratios.q) }
}

/**
 * Brings the pointer to another place, and gives what that sets. What it doesn't move stays out, and the rest goes on from
 * where it stands: two people may hold one band, and each would undo what the other does.
 */
export function continueBandPull(
  held: BandPull,
  band: EqGraphBand,
  { x, y }: Point,
  ratios: DragRatios,
  limits: EqLimits,
  plot: EqPlot,
  at: number,
): EqBandPatch {
  const { gainRange, qRange } = limits
  const stands = placesOf(band, limits)
  const patch: EqBandPatch = {}
  const follow = (value: keyof BandPull, px: number, travelPx: number, valueAt: (position: number) => number) => {
    const { put, pull } = held[value]
    const ratio = ratios[value]
    if (px === pull.px) return
    const from = isOwn(put, stands[value], at) ? pull : beginPull(stands[value], pull.px, ratio)
    const next = continuePull(from, px, ratio, travelPx)
    held[value].pull = next
    if (ratio === 0) return
    patch[value] = valueAt(pulledPosition(next, travelPx))
    put.push({ position: placesOf({ ...band, ...patch }, limits)[value], at })
  }
  follow('freq', x, plot.width, (position) => freqOf(band, posToFreq(position)))
  follow('gain', -y, plot.height, (position) => gainOf(limits, (position * 2 - 1) * gainRange))
  const qTravelPx = Q_DOUBLING_PX * Math.log2(qRange[1] / qRange[0])
  follow('q', -y, qTravelPx, (position) => qOf(limits, posToFreq(position, ...qRange)))
  return patch
}

/** Two fingers that widen or narrow a band. */
export interface Pinch {
  fingers: readonly [Point, Point]
  startPx: number
  startQ: number
}

/** Closer fingers count as this far apart, or Q would race. */
const LEAST_PINCH_PX = 20

export const beginPinch = ({ q }: EqGraphBand, fingers: Pinch['fingers']): Pinch => ({
  fingers,
  startPx: distancePx(fingers),
  startQ: q,
})

/** Spreading the fingers widens the band, which lowers its Q. */
export const pinchedQ = ({ fingers, startPx, startQ }: Pinch, limits: EqLimits): number =>
  qOf(limits, (startQ * startPx) / distancePx(fingers))

const distancePx = ([a, b]: Pinch['fingers']): number => Math.max(LEAST_PINCH_PX, Math.hypot(a.x - b.x, a.y - b.y))
