import type { FxParamKind, FxParamSpec, FxUnit } from './records'

/** The cells of each row of a tab-separated table, without its heading. Cells keep their blanks. */
export function readTable(text: string): string[][] {
  const [, ...lines] = text.split(/\r?\n/)
  return lines.filter((line) => line !== '').map((line) => line.split('\t'))
}

/**
 * The parameters of each model, in the order of their rows. The model's own cells come first in a row
 * and name it here, joined by "/": "HALL", "gate/LA".
 */
export function readParams(text: string): ReadonlyMap<string, readonly FxParamSpec[]> {
  const byModel = new Map<string, FxParamSpec[]>()
  for (const cells of readTable(text)) {
    const model = cells.slice(0, -PARAM_CELLS).join('/')
    const param = readParam(cells.slice(-PARAM_CELLS))
    const params = byModel.get(model)
    if (params) params.push(param)
    else byModel.set(model, [param])
  }
  return byModel
}

const PARAM_CELLS = 9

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
