import { isNumbering } from './channelNumbers'
import { ANY_HEADING, INPUT_HEADINGS, isOneOf } from './headings'
import { REFUSES } from './phantomMarks'
import { readLine } from './readLine'
import { channelIn, hasColumns, isFilled, isTitle, isWord, label, type Row } from './rows'

/**
 * A page may also list monitors or outputs: under a title or heading of their own, the numbers begin again. Under one that was
 * there before, but for its letter or number ("Box B"), stand more inputs.
 */
export function listsIn(rows: readonly Row[]) {
  const numbersOf = numbersBy(rows)
  const isNumbered = (cells: Row) => numbersOf(cells).some((number) => number !== undefined)
  const hasHeading = (list: readonly Row[], known: readonly RegExp[]) =>
    list.some((cells) => !isNumbered(cells) && cells.some((cell) => isOneOf(known, cell)))

  let list: Row[] = []
  let inputs = [list]
  const others: Row[][] = []
  const headings: Row[] = []
  let isBelowGap = false
  for (const [at, cells] of rows.entries()) {
    if (!isFilled(cells)) {
      // What stands right below an input is no heading of the next list.
      if (!isBelowGap) list.push(...headings.splice(0))
      isBelowGap = true
      continue
    }
    if (!isNumbered(cells)) {
      headings.push(cells)
      continue
    }
    const [first = []] = inputs
    const last = inputs.at(-1) ?? first
    const isKnown = (heading: Row) => inputs.flat().some((row) => !isNumbered(row) && isAlike(row, heading))
    const isMore = headings.length > 0 ? headings.every(isKnown) : list === last
    const isApart = isBelowGap || headings.length > 0
    const isNamedAnew = !isMore && headings.some(hasColumns)
    const numbers = rows.slice(at, at + 2).map(numbersOf)
    const isNew = isApart && beginsAgain(last.filter(isNumbered).map(numbersOf), numbers, isNamedAnew)

    if (isNew && isMore) {
      list = first.slice(0, first.findIndex(isNumbered)).filter(hasColumns)
      inputs.push(list)
    } else if (isNew) {
      list = []
      // Then those before were the outputs, or chapters.
      const areInputs = hasHeading(headings, INPUT_HEADINGS) && !hasHeading(inputs.flat(), ANY_HEADING)
      others.push(areInputs ? inputs.flat() : list)
      if (areInputs) inputs = [list]
    } else if (isMore) list = last
    list.push(...headings.splice(0), cells)
    isBelowGap = false
  }
  list.push(...headings)
  return { inputs, leftOut: others.map((other) => `${label(other[0])} to ${label(other.at(-1))}`) }
}

type Numbers = readonly (number | undefined)[]

/** The number in each cell of a row. */
function numbersBy(rows: readonly Row[]): (cells: Row) => Numbers {
  const isTable = rows.some(hasColumns)
  const numbers = new Map(
    rows.map((cells) => {
      // "2. Monitors" above a table is its title.
      const isLine = !(isTable && isTitle(cells))
      const numberIn = (cell: string, column: number) =>
        channelIn(cells, column) ?? (column === 0 && isLine ? readLine(cell).channel : undefined)
      return [cells, cells.map(numberIn)]
    }),
  )
  return (cells) => numbers.get(cells) ?? []
}

/** Its first or second number was there before, or the columns have new names. */
function beginsAgain(list: readonly Numbers[], [numbers = [], next = []]: readonly Numbers[], isNamedAnew: boolean) {
  const columns = numbers
    .map((number, column) => {
      const before = list.map((row) => row[column])
      const given = [number, next[column]].filter((each) => each !== undefined)
      const isListed = given.some((each) => before.includes(each)) || (number === 1 && isNamedAnew)
      return { before, number, goesOn: number !== undefined && !isListed }
    })
    .filter(({ before }) => isNumbering(before))
  // The numbers of stage boxes may begin again beside those of the channels.
  return list.length > 1 && columns.some(({ number }) => number === 1) && !columns.some(({ goesOn }) => goesOn)
}

/** "Box B", "Drums 2", "Stage left". */
const MARK_OF_PLACE = /^(?:\d+|\p{L}{1,2}|left|right)$/u
const isAlike = (...rows: readonly Row[]) => new Set(rows.map(withoutMark)).size === 1
const withoutMark = (cells: Row) =>
  cells
    .join('\t')
    .toLowerCase()
    .replace(/\d+|\p{L}+/gu, (word) => (MARK_OF_PLACE.test(word) ? '' : word))

/** Sheets of one page have channels 17 to 32 beside the first ones, under the same heading. */
export function inOneColumn(rows: readonly Row[]): readonly Row[] {
  const found = rows
    .map((cells) => {
      // "No" above the numbers has a name beside it: several times "no" are answers.
      const isHeading = (cell: string, at: number) =>
        isOneOf(ANY_HEADING, cell) && (!REFUSES.test(cell) || isWord(cells[at + 1]))
      const first = cells.findIndex(isHeading)
      // Under "Ch" alone may stand the same numbers again, or the mixes.
      const isRepeated = (at: number) => [0, 1].every((next) => cells[at + next] === cells[first + next])
      return { width: cells.length, starts: cells.flatMap((_, at) => (isRepeated(at) ? [at] : [])) }
    })
    .find(({ starts }) => starts.length > 1)
  if (!found) return rows
  const { width, starts } = found
  const margin = starts[0] ?? 0
  return starts
    .flatMap((start, at) =>
      rows.map((cells) => {
        // A row that doesn't fit the heading mustn't seem to fit its half.
        const more = cells.length === width ? 0 : 1
        return cells.slice(start - margin, (starts[at + 1] ?? Infinity) - margin + more)
      }),
    )
    .filter(isFilled)
}
