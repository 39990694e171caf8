import { clamp } from '../../../../shared/utils/faderLaw'

const EDGE_PX = 6
const CURVE_STEPS = 96

export type TransferPlot = ReturnType<typeof transferPlot>

/** A square with the input level along it and the output level up it, both from `minDb` to 0. */
export function transferPlot(size: number, minDb: number) {
  const fontPx = Math.max(9, Math.round(size / 26))
  const left = Math.max(22, 3 * fontPx)
  const side = size - left - EDGE_PX
  return {
    size,
    minDb,
    fontPx,
    left,
    top: EDGE_PX,
    side,
    /** A level off the plot lies off the square; `onPlot` brings it to the edge. */
    x: (db: number) => left + ((db - minDb) / -minDb) * side,
    y: (db: number) => EDGE_PX + (db / minDb) * side,
    dbAtX: (px: number) => minDb + ((px - left) / side) * -minDb,
    dbAtY: (px: number) => ((px - EDGE_PX) / side) * minDb,
    onPlot: (db: number) => clamp(db, minDb, 0),
  }
}

export function curvePoints(plot: TransferPlot, transfer: (inDb: number) => number, threshold: number): string {
  const { minDb, onPlot } = plot
  const inputs = Array.from({ length: CURVE_STEPS + 1 }, (_, i) => minDb - (i / CURVE_STEPS) * minDb)
  // The step of a gate is drawn upright.
  if (threshold > minDb && threshold < 0) inputs.push(threshold - 0.001, threshold)
  return inputs
    .sort((a, b) => a - b)
    .map((db) => `${plot.x(db).toFixed(1)},${plot.y(onPlot(transfer(db))).toFixed(1)}`)
    .join(' ')
}

/** Every 10 dB on a large plot, every 20 dB on a small one. */
export function levelLines({ size, minDb }: TransferPlot): number[] {
  const step = size >= 320 ? 10 : 20
  return Array.from({ length: Math.floor(-minDb / step) + 1 }, (_, i) => -i * step)
}
