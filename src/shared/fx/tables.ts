import type { FxParamKind, FxParamSpec, FxUnit } from './records'

type Row<Column extends string> = Readonly<Record<Column, string>>

export type ParamColumn = 'model' | 'token' | 'kind' | 'label' | 'unit' | 'min' | 'max' | 'steps' | 'options' | 'basis'

/** Reads tab-separated text whose first line names the columns. Cells keep their blanks. */
export function readTable<Column extends string>(text: string): Row<Column>[] {
  const [head = '', ...lines] = text.split(/\r?\n/)
  const columns = head.split('\t')
  return lines
    .filter((line) => line !== '')
    .map((line) => {
      const cells = line.split('\t')
      return Object.fromEntries(columns.map((column, at) => [column, cells[at] ?? ''])) as Row<Column>
    })
}

/** Gathers the parameters of each model, in the order of their rows. */
export function readParams<ParamRow extends Row<ParamColumn>>(
  rows: readonly ParamRow[],
  modelOf: (row: ParamRow) => string,
): Map<string, FxParamSpec[]> {
  const byModel = new Map<string, FxParamSpec[]>()
  for (const row of rows) {
    const model = modelOf(row)
    const params = byModel.get(model)
    if (params) params.push(readParam(row))
    else byModel.set(model, [readParam(row)])
  }
  return byModel
}

function readParam(row: Row<ParamColumn>): FxParamSpec {
  const choices = row.options === '' || row.basis === 'open' ? undefined : row.options.split('|')
  return {
    token: row.token,
    kind: row.kind as FxParamKind,
    label: row.label,
    ...(row.unit && { unit: row.unit as FxUnit }),
    ...(row.min && { min: Number(row.min) }),
    ...(row.max && { max: Number(row.max) }),
    ...(row.steps && { steps: Number(row.steps) }),
    ...(choices && (row.kind === 'values' ? { values: choices.map(Number) } : { options: choices })),
  }
}
