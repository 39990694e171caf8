/** What the console's dynamics do to a steady level: from the level at the input to that at the output, in dB. */

interface CompressorCurveParams {
  threshold: number
  /** The n of n:1. */
  ratio: number
  /** The width of the knee; 0 is a hard one. */
  kneeDb: number
  makeup?: number
}

interface ExpanderCurveParams {
  threshold: number
  /** How much faster the level falls below the threshold. */
  ratio: number
  makeup?: number
}

interface GateCurveParams {
  threshold: number
  /** How far the gate closes. */
  range: number
}

/** How far under the threshold the expander's ratio and the gate's range are taken hold of. */
export const HANDLE_BELOW_DB = 10

/** The console's knee goes from 0 to 5. */
export const kneeWidthDb = (knee: number): number => 2 * Math.max(0, knee)

export function compressorOutputDb(x: number, { threshold, ratio, kneeDb, makeup = 0 }: CompressorCurveParams): number {
  const over = x - threshold
  const slope = 1 / Math.max(1, ratio)
  if (kneeDb > 0 && Math.abs(over) <= kneeDb / 2) {
    return x + ((slope - 1) * (over + kneeDb / 2) ** 2) / (2 * kneeDb) + makeup
  }
  return (over > 0 ? threshold + over * slope : x) + makeup
}

export function expanderOutputDb(x: number, { threshold, ratio, makeup = 0 }: ExpanderCurveParams): number {
  return (x >= threshold ? x : threshold + (x - threshold) * Math.max(1, ratio)) + makeup
}

export function gateOutputDb(x: number, { threshold, range }: GateCurveParams): number {
  return x >= threshold ? x : x - Math.max(0, range)
}

// The same curves read backwards: the setting with which they pass through a point that was dragged there.

/** The ratio that lets an input of 0 dB out at this level. Infinite at the threshold and below it. */
export function ratioForOutputAtZero(outDb: number, { threshold, makeup = 0 }: Omit<ExpanderCurveParams, 'ratio'>) {
  if (threshold >= 0) return 1
  const out = outDb - makeup - threshold
  return out <= 0 ? Infinity : Math.max(1, -threshold / out)
}

export function expanderRatioForOutput(outDb: number, { threshold, makeup = 0 }: Omit<ExpanderCurveParams, 'ratio'>) {
  return Math.max(1, (threshold + makeup - outDb) / HANDLE_BELOW_DB)
}

export function gateRangeForOutput(outDb: number, { threshold }: Omit<GateCurveParams, 'range'>): number {
  return Math.max(0, threshold - HANDLE_BELOW_DB - outDb)
}
