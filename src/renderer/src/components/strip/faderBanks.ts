import { type StripId, type StripKind, stripIndexOf, stripKindOf } from '../../../../shared/domain/entities'

/** Faders per bank, as offered; 0 puts all strips in one bank. */
export const BANK_SIZES = [8, 12, 16, 24, 0] as const

export type BankSize = (typeof BANK_SIZES)[number]

/** The strips that lie under the faders together, like a layer of the console's surface. */
export interface FaderBank {
  /** From 0. */
  index: number
  size: BankSize
  label: string
  /** Never empty. */
  strips: readonly StripId[]
}

const SHORT_PREFIX: Readonly<Record<StripKind, string>> = { ch: '', aux: 'A', bus: 'B', main: 'M', mtx: 'MX', dca: 'D' }

/** As the console's layer keys print it: "3" for a channel, "MX2" for a matrix. */
export const stripShortLabel = (strip: StripId): string => `${SHORT_PREFIX[stripKindOf(strip)]}${stripIndexOf(strip)}`

/** Such as "33–40 · A1–8". */
const bankLabel = (strips: readonly StripId[]): string => runsOfOneKind(strips).map(runLabel).join(' · ')

export function buildBanks(strips: readonly StripId[], size: BankSize): FaderBank[] {
  const step = size || strips.length
  return Array.from({ length: step && Math.ceil(strips.length / step) }, (_, index) => {
    const ofBank = strips.slice(index * step, (index + 1) * step)
    return { index, size, label: bankLabel(ofBank), strips: ofBank }
  })
}

/** The first bank for a strip that is in none. */
export const bankOf = (banks: readonly FaderBank[], strip: StripId): number =>
  banks.find(({ strips }) => strips.includes(strip))?.index ?? 0

function runsOfOneKind(strips: readonly StripId[]): StripId[][] {
  const runs: StripId[][] = []
  for (const strip of strips) {
    const run = runs.at(-1)
    if (run?.[0] && stripKindOf(run[0]) === stripKindOf(strip)) run.push(strip)
    else runs.push([strip])
  }
  return runs
}

function runLabel(run: readonly StripId[]): string {
  const [first, last] = [run[0], run.at(-1)]
  if (!first || !last) return ''
  return first === last ? stripShortLabel(first) : `${stripShortLabel(first)}–${stripIndexOf(last)}`
}
