import { clamp, freqToPos, posToFreq } from '../../../../shared/utils/faderLaw'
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
  isPinched: boolean,
): DragRatios {
  const ratio = shiftKey ? 0.25 : 1
  if (altKey && !band.fixedQ) return { freq: 0, gain: 0, q: ratio }
  return { freq: ratio, gain: isPinched || !hasGain(band) ? 0 : ratio, q: 0 }
}

/** A band under a pointer. Each of its values is pulled along a travel of its own. */
export interface BandPull {
  freq: Pull
  gain: Pull
  q: Pull
}

export function beginBandPull(band: EqGraphBand, { x, y }: Point, ratios: DragRatios, limits: EqLimits): BandPull {
  const { gainRange, qRange } = limits
  return {
    freq: beginPull(freqToPos(band.freq), x, ratios.freq),
    gain: beginPull((band.gain + gainRange) / (2 * gainRange), -y, ratios.gain),
    q: beginPull(freqToPos(band.q, ...qRange), -y, ratios.q),
  }
}

/** The same pull with the pointer at another place, and what it sets there. */
export function continueBandPull(
  pull: BandPull,
  band: EqGraphBand,
  { x, y }: Point,
  ratios: DragRatios,
  limits: EqLimits,
  plot: EqPlot,
): [BandPull, EqBandPatch] {
  const { gainRange, qRange } = limits
  const qTravelPx = Q_DOUBLING_PX * Math.log2(qRange[1] / qRange[0])
  const next: BandPull = {
    freq: continuePull(pull.freq, x, ratios.freq, plot.width),
    gain: continuePull(pull.gain, -y, ratios.gain, plot.height),
    q: continuePull(pull.q, -y, ratios.q, qTravelPx),
  }
  const patch: EqBandPatch = {}
  if (ratios.freq > 0) patch.freq = freqOf(band, posToFreq(pulledPosition(next.freq, plot.width)))
  if (ratios.gain > 0) patch.gain = gainOf(limits, (pulledPosition(next.gain, plot.height) * 2 - 1) * gainRange)
  if (ratios.q > 0) patch.q = qOf(limits, posToFreq(pulledPosition(next.q, qTravelPx), ...qRange))
  return [next, patch]
}

/** A second finger beside the one that holds a band. */
export interface Pinch {
  finger: Point
  startPx: number
  startQ: number
}

/** Closer fingers count as this far apart, or Q would race. */
const LEAST_PINCH_PX = 20

export const beginPinch = (band: EqGraphBand, held: Point, finger: Point): Pinch => ({
  finger,
  startPx: distancePx(held, finger),
  startQ: band.q,
})

/** Spreading the fingers widens the band, which lowers its Q. */
export const pinchedQ = ({ finger, startPx, startQ }: Pinch, held: Point, limits: EqLimits): number =>
  qOf(limits, (startQ * startPx) / distancePx(held, finger))

const distancePx = (a: Point, b: Point): number => Math.max(LEAST_PINCH_PX, Math.hypot(a.x - b.x, a.y - b.y))
