import { byNumber, isNumbering } from './channelNumbers'
import {
  ANY_NUMBER_HEADING,
  isOneOf,
  NAME_HEADING,
  NAME_HEADINGS,
  NUMBER_HEADINGS,
  PERHAPS_PHANTOM_HEADING,
  PHANTOM_HEADING,
} from './headings'
import { isAnswer, MARK_CELL, MENTION } from './phantomMarks'
import { channelIn, firstOf, hasColumns, isTitle, isTyped, isWord, type Row } from './rows'

export type TableColumns = ReturnType<typeof columnsIn>

/** What a table's columns hold, by their headings or else by what stands below. */
export function columnsIn(rows: readonly Row[]) {
  const numbers = numbersIn(rows)
  const others = columnsOf(rows).filter((column) => column !== numbers)

  const firstRow = rows.find((cells) => !isTitle(cells)) ?? rows[0] ?? []
  const firstInput =
    numbers === undefined
      ? rows.indexOf(firstRow) + 1
      : rows.findIndex((cells) => channelIn(cells, numbers) !== undefined)
  const above = rows.slice(0, firstInput)
  const headingFor = (pattern: RegExp) =>
    firstOf(above, (cells) => others.find((column) => pattern.test(cells[column] ?? '')))
  // "Source" and "Input" may stand above the stage box's sockets. A choir's "S1" and "A1" are names, below "Name".
  const holdsSockets = (column: number) =>
    rows.slice(firstInput).every(({ [column]: cell = '' }) => cell === '' || SOCKET.test(cell))
  const headed = NAME_HEADINGS.flatMap((pattern) =>
    others.filter((column) => above.some(({ [column]: cell = '' }) => pattern.test(cell))),
  )
  const named = headingFor(NAME_HEADING) ?? headed.find((column) => !holdsSockets(column)) ?? headed[0]
  // "KM 184" is an input's microphone.
  const hasNumber = firstRow.some((cell) => /\d/.test(cell.replace('48', '')))
  const isAboveAnswers = (column: number) =>
    PHANTOM_HEADING.test(firstRow[column] ?? '') && holdsAnswers(rows.slice(firstInput), column)
  const isGuessed = numbers === undefined && named === undefined && !hasNumber && others.some(isAboveAnswers)
  const hasHeading = numbers !== undefined || named !== undefined || isGuessed
  const powered = hasHeading ? headingFor(PHANTOM_HEADING) : undefined
  const perhapsPowered = hasHeading ? headingFor(PERHAPS_PHANTOM_HEADING) : undefined

  const body = hasHeading ? rows.slice(firstInput) : rows
  const cellsIn = (column: number) => body.filter((cells) => !isTitle(cells)).map((cells) => cells[column] ?? '')
  // The same stage box may stand in each row.
  const namesIn = (column: number) => new Set(cellsIn(column).filter((cell) => isWord(cell) && !SOCKET.test(cell))).size
  const most = Math.max(1, ...others.map(namesIn))
  // "Drums" stands once for all its rows, mostly before their numbers.
  const isFull = (column: number) => namesIn(column) >= (column < (numbers ?? 0) ? most : (most + 1) / 2)
  const names = named ?? others.find(isFull) ?? others.find((column) => cellsIn(column).some(isWord)) ?? 0
  // "Drums" may stand in one merged cell, beside "Kick" and "Snare".
  const details = others.find((column) => column > names && column !== powered && isFull(column))
  // "1" in each row is an amount.
  const sockets = others.find((column) => {
    const cells = cellsIn(column)
    return column !== powered && cells.every((cell) => SOCKET.test(cell)) && new Set(cells).size * 2 >= cells.length
  })

  const isNumberHeading = (cells: Row) => numbers !== undefined && isOneOf(ANY_NUMBER_HEADING, cells[numbers])
  // Without one that is known, the row above the inputs may be the first of them.
  const known = above.findLast((cells) => isOneOf(NAME_HEADINGS, cells[names]) || isNumberHeading(cells))
  const heading = known ?? (isGuessed ? firstRow : undefined)
  return { numbers, names, details, sockets, powered, perhapsPowered, heading, isGuessed, isNumberHeading, above, body }
}

/** Nobody knows all words for "Instrument", but no input that needs 48 V stands above a column of yes and no. */
function holdsAnswers(rows: readonly Row[], column: number): boolean {
  const cells = rows.filter(hasColumns).map((row) => row[column] ?? '')
  const isAnswered = cells.some((cell) => isAnswer(cell) && !MENTION.test(cell))
  const isEmpty = cells.length > 0 && !cells.some(Boolean)
  return (isAnswered || isEmpty) && !cells.some((cell) => MARK_CELL.test(cell))
}

/** The column with the channels' numbers. However many names somebody types below a table, it has one. */
export function numbersIn(list: readonly Row[]): number | undefined {
  const rows = list.filter((cells) => !isTyped(cells))
  const columns = columnsOf(rows)
  const channelsOf = (column: number) => rows.map((cells) => channelIn(cells, column))
  // Under its heading the order doesn't matter: some sheets go by the stage box, or have the singer first.
  const numbersUnder = (heading: RegExp) =>
    columns.find((column) => {
      const at = rows.findIndex((cells) => heading.test(cells[column] ?? '') && !isTitle(cells))
      const last = channelsOf(column).findLastIndex((channel) => channel !== undefined)
      const below = rows.slice(at, last + 1).filter((cells) => !isTitle(cells))
      return at >= 0 && last > at && isNumbering(below.map((cells) => channelIn(cells, column)).sort(byNumber))
    })
  const isRising = (column: number) => {
    const given = channelsOf(column).filter((channel) => channel !== undefined)
    return given.every((channel, at) => channel >= (given[at - 1] ?? 1))
  }
  return (
    firstOf(NUMBER_HEADINGS, numbersUnder) ??
    columns.find((column) => isRising(column) && isNumbering(channelsOf(column))) ??
    columns.slice(0, 1).find((column) => isNumbering(channelsOf(column)))
  )
}

export const columnsOf = (rows: readonly Row[]) =>
  Array.from({ length: Math.max(...rows.map((cells) => cells.length)) }, (_, column) => column)

/** "A1", "A 1", "Box 2", "SB1/4", "SB1 4". */
const SOCKET = /^(?:[a-z]|sb|box)? ?\d+$|^[a-z]*\d+[-/.: ]\d+$/i
