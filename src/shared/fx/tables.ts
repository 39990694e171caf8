import { memoize } from '../utils/memoize'
import type { FxParamKind, FxParamSpec, FxUnit } from './records'

/** The cells of each row of a tab-separated table, without its heading. Cells keep their blanks. */
export function readTable(text: string): string[][] {
  return readLines(text).map((line) => line.split('\t'))
}

/**
 * Finds the parameters of a model, in the order of their rows. What a row begins with names the model: "HALL",
 * "gate\tLA". Rows are read for the first who asks: there are a thousand of them, and no start needs one.
 */
export function readParams(text: string): (model: string) => readonly FxParamSpec[] {
  const lines = readLines(text)
  return memoize((model) =>
    lines
      .filter((line) => line.startsWith(`${model}\t`))
      .map((line) => readParam(line.split('\t').slice(-PARAM_CELLS))),
  )
}

const PARAM_CELLS = 9

function readLines(text: string): string[] {
  const [, ...lines] = text.split(/\r?\n/)
  return lines.filter((line) => line !== '')
}

function readParam([token = '', kind, label = '', unit, min, max, steps, options, basis]: string[]): FxParamSpec {
  const choices = options && basis !== 'open' ? options.split('|') : undefined
  return {
    token,
    kind: kind as FxParamKind,
    label,
    ...(unit && { unit: unit as FxUnit }),
    ...(min && { min: Number(min) }),
    ...(max && { max: Number(max) }),
    ...(steps && { steps: Number(steps) }),
    ...(choices && (kind === 'values' ? { values: choices.map(Number) } : { options: choices })),
  }
}
