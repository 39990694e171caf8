import { asChannel, lastOf, NUMBER, NUMBER_CELL } from './channelNumbers'
import { isAnswer, MARK_ALONE } from './phantomMarks'

export type Row = readonly string[]

/** The text's rows of cells; a list without columns has one cell a row. */
export function rowsOf(pasted: string): readonly Row[] {
  // Word processors make long dashes of "1 - Kick" and "3-4 OH".
  const text = pasted.replaceAll('\r\n', '\n').replaceAll(/[–—]/g, '-')
  const separator = separatorOf(text)
  const rows: Row[] = []
  let row: string[] = []
  for (const [, quoted, plain = '', end] of text.matchAll(cellsBy(separator))) {
    row.push((quoted?.replaceAll('""', '"') ?? plain).replaceAll(/\s+/g, ' ').trim())
    if (end === separator) continue
    rows.push(row)
    row = []
  }
  return withNumbersAlike(rows)
}

/**
 * Spreadsheets put a cell in quotes that holds quotes itself, a separator or a line break. One alone says "the same as above":
 * up to the next one, whole rows would be its text.
 */
const cellsBy = (separator: string) =>
  new RegExp(`(?:"(?! *[${separator}\\n])((?:[^"]|"")*)"|([^${separator}\\n]*))([${separator}\\n]|$)`, 'g')

/** Tabs between copied cells. In a file of the kind CSV, every row has all of its separators, or one behind its number. */
function separatorOf(text: string): string {
  const rows = text.split('\n').filter((row) => row.trim())
  const isBetweenCells = (mark: string) =>
    rows.length > 1 &&
    (rows.filter((row) => row.split(mark).length > 2).length * 2 > rows.length ||
      rows.filter((row) => new RegExp(`^"?\\d[\\d/-]*"?[${mark}]`).test(row)).length * 2 > rows.length)
  return (!text.includes('\t') && [';', ',', '|'].find(isBetweenCells)) || '\t'
}

/** Where most numbers stand before their names, and no heading above, a tab behind one of them makes no table. */
function withNumbersAlike(rows: readonly Row[]): readonly Row[] {
  const isAlone = ([first = '', ...others]: Row) => NUMBER_CELL.test(first) && isFilled(others)
  const isBeforeName = ([first = '']: Row) => !NUMBER_CELL.test(first) && NUMBER.test(first)
  const firstInput = rows.findIndex((cells) => isAlone(cells) || isBeforeName(cells))
  const isTable = rows.slice(0, firstInput).some(hasColumns)
  if (isTable || rows.filter(isBeforeName).length <= rows.filter(isAlone).length) return rows
  return rows.map((cells) => (isAlone(cells) ? [cells.slice(0, 2).join(' '), ...cells.slice(2)] : cells))
}

export const isFilled = (cells: Row) => cells.some(Boolean)
export const hasColumns = (cells: Row) => cells.filter(Boolean).length > 1
export const isTitle = (cells: Row) => cells.filter(Boolean).length === 1

/** How a note names a row. */
export const label = (cells: Row = []) => cells.filter(Boolean).slice(0, 2).join(' ')

/** "Kick" or "yes", not "3" or "48V". */
export const isName = (cell: string) => cell !== '' && !MARK_ALONE.test(cell) && !NUMBER_CELL.test(cell)
/** "Kick", not "yes". */
export const isWord = (cell = '') => isName(cell) && !isAnswer(cell)
/** A line beside a table's rows: those have their tabs, even below a title. */
export const isTyped = (cells: Row) => cells.length === 1 && cells.some(isName)

/** The channel's number in that column, if there is one. */
export const channelIn = (cells: Row, column = -1) => asChannel(NUMBER_CELL.exec(cells[column] ?? '')?.[1])
/** The last one of "3-4". */
export const untilIn = (cells: Row, column: number) => {
  const several = NUMBER_CELL.exec(cells[column] ?? '')
  return several ? lastOf(several) : undefined
}

/** What `find` makes of the first one that it takes. */
export function firstOf<Each, Found>(
  list: readonly Each[],
  find: (each: Each) => Found | undefined,
): Found | undefined {
  return list.map(find).find((found) => found !== undefined)
}
