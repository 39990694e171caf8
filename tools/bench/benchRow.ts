/** One measured figure. `limit` is what it is held to in the same run; `ok` says whether it holds. */
export interface BenchRow {
  name: string
  value: number
  unit: string
  limit: number
  ok: boolean
}
