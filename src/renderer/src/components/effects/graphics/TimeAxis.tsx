/*
 * Provides the time scale shared by the drawings: conversion between seconds and drawing units,
 * the grid with its labels, and envelope paths. A drawing passes the `scale` from `useTimeAxis` to
 * `TimeAxis` and `envelopePath`, so that grid, curve and handles agree even while the axis is
 * held. The duration must be above 0, as it is divided by.
 */
import { clamp } from '../../../../../shared/utils/faderLaw'
import type { TimePoints } from '../shapes/fxValues'
import { BASE, LEFT, PLOT_HEIGHT, PLOT_WIDTH, TOP, useColours } from './frame'
import { useHeld } from './useHeld'

/** An axis over this many seconds, which stands still while `hold` says so. */
export function useTimeAxis(duration: number) {
  const [scale, hold] = useHeld(duration)
  return {
    scale,
    hold,
    /** Kept on the plot. */
    x: (seconds: number) => LEFT + clamp(seconds / scale, 0, 1) * PLOT_WIDTH,
    /** Wherever it falls. */
    raw: (seconds: number) => LEFT + (seconds / scale) * PLOT_WIDTH,
    // The inverse of `raw`, without limits: a place left of the plot gives a negative time.
    at: (x: number) => ((x - LEFT) / PLOT_WIDTH) * scale,
  }
}

/** "0", "250 ms", "2.5 s", "12 s". */
export function fmtTime(seconds: number): string {
  if (seconds === 0) return '0'
  if (seconds < 1) return `${Math.round(seconds * 1000)} ms`
  return `${seconds.toFixed(seconds < 10 ? 1 : 0)} s`
}

const STEPS = [0.005, 0.01, 0.02, 0.05, 0.1, 0.2, 0.25, 0.5, 1, 2, 5, 10]

/** At most eight times, evenly from 0. */
function niceTicks(max: number): number[] {
  // The smallest step that fits: 3 s takes 0.5, which gives 7 ticks. The limit of eight holds up
  // to 70 s; beyond that the step stays at 10.
  const step = STEPS.find((candidate) => max / candidate <= 7) ?? 10
  // The small addition rescues a last tick lost to rounding: 0.7 / 0.1 comes out just below 7.
  return Array.from({ length: Math.floor(max / step + 1e-9) + 1 }, (_, i) => i * step)
}

export function TimeAxis({ duration, labels = true }: { duration: number; labels?: boolean }) {
  const { grid, text } = useColours()
  return (
    <>
      {niceTicks(duration).map((seconds) => {
        const x = LEFT + (seconds / duration) * PLOT_WIDTH
        return (
          <g key={seconds}>
            <line x1={x} x2={x} y1={TOP} y2={BASE} stroke={grid} />
            {labels && (
              <text x={x} y={154} textAnchor="middle">
                {fmtTime(seconds)}
              </text>
            )}
          </g>
        )
      })}
      <line x1={LEFT} x2={LEFT + PLOT_WIDTH} y1={BASE} y2={BASE} stroke={text} strokeOpacity={0.5} />
    </>
  )
}

/** A line through heights from 0 to 1; closed, the area under it. */
export function envelopePath(envelope: TimePoints, duration: number, close: boolean): string {
  const points = envelope.map(([seconds, height]) => {
    const x = LEFT + (seconds / duration) * PLOT_WIDTH
    return `${x.toFixed(1)},${(BASE - height * PLOT_HEIGHT).toFixed(1)}`
  })
  // Closes along the base line from the plot's right corner to its left one, wherever the last
  // point lies.
  const end = close ? `L${LEFT + PLOT_WIDTH},${BASE} L${LEFT},${BASE} Z` : ''
  return `M${points.join(' L')} ${end}`
}
