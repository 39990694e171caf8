import type { ParamValue } from '../../../../../shared/domain/params'

/** What an effect's parameters hold, by token. Those that the console hasn't told yet are missing. */
export type FxValues = Readonly<Record<string, ParamValue | undefined>>

/** What a drawing shows goes by another name in each model: the first of them that the model has. */
export const TOKENS = {
  decay: ['dcy'],
  delayTime: ['time', 'dly'],
  depth: ['depth', 'depl', 'range', 'lfo', 'edep'],
  feedback: ['feed', 'sust'],
  highCut: ['hc', 'hfs'],
  lowCut: ['lc', 'erlc'],
  preDelay: ['pdel', 'rvpdly', 'erpdly'],
  speed: ['spd'],
  width: ['sprd', 'wid', 'st'],
} as const satisfies Record<string, readonly string[]>

/** The first of these parameters that holds a number; a switch counts as 0 or 1. */
export function numberOf(values: FxValues, tokens: readonly string[], fallback: number): number {
  for (const token of tokens) {
    const value = values[token]
    if (typeof value === 'boolean') return Number(value)
    if (typeof value === 'number' && Number.isFinite(value)) return value
  }
  return fallback
}

export function upperText(values: FxValues, token: string): string {
  const value = values[token]
  return typeof value === 'string' ? value.toUpperCase() : ''
}

/** Points along an axis of time in seconds. */
export type TimePoints = readonly (readonly [seconds: number, height: number])[]

/** `count` + 1 values from 0 to 1, both included. */
export const steps = (count: number): number[] => Array.from({ length: count + 1 }, (_, i) => i / count)
