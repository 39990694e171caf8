/** One measured figure. `limit` is what it is held to in the same run; `ok` says whether it holds. */
export interface BenchRow {
  name: string
  value: number
  unit: string
  limit: number
  ok: boolean
}

/** A figure that may not be larger than its limit. */
export const atMost = (name: string, value: number, unit: string, limit: number): BenchRow => ({
  name,
  value,
  unit,
  limit,
  ok: value <= limit,
})

/** A figure that may not be smaller than its limit. */
export const atLeast = (name: string, value: number, unit: string, limit: number): BenchRow => ({
  name,
  value,
  unit,
  limit,
  ok: value >= limit,
})

/** The value that this share of all stays below. */
export const percentile = (values: readonly number[], share: number): number =>
  values.toSorted((a, b) => a - b)[Math.floor(values.length * share)] ?? Number.POSITIVE_INFINITY

export const median = (values: readonly number[]): number => percentile(values, 0.5)
