import { NUMBER_CELL } from './channelNumbers'
import { isAnswer } from './phantomMarks'
import { channelIn, isTitle, type Row, untilIn } from './rows'
import { columnsOf, numbersIn } from './tableColumns'

/**
 * The numbers may begin again with each stage box. As channels they would put the second box's inputs into the first one's
 * lines: here they go on behind those.
 */
export function withBoxesInARow(rows: readonly Row[]): readonly Row[] {
  const columns = columnsOf(rows)
  const channels = numbersIn(rows)
  const [found] = (channels === undefined ? columns : [channels])
    .flatMap((numbers) => columns.map((named) => ({ numbers, boxes: boxesBy(named, numbers, rows) })))
    .filter(({ boxes }) => boxes.length > 1)
    .sort((a, b) => a.boxes.length - b.boxes.length)
  if (!found) return rows

  const { numbers, boxes } = found
  const added = new Map<Row, number>()
  let last = 0
  for (const box of boxes) {
    const given = box.map((cells) => channelIn(cells, numbers) ?? 0)
    const more = last === 0 ? 0 : last + 1 - Math.min(...given)
    for (const cells of box) added.set(cells, more)
    last = more + Math.max(...given, ...box.map((cells) => untilIn(cells, numbers) ?? 0))
  }
  const moved = (cell: string, more = 0) => cell.replace(/\d+/g, (digits) => `${Number(digits) + more}`)
  return rows.map((cells) => cells.map((cell, at) => (at === numbers ? moved(cell, added.get(cells)) : cell)))
}

/** The rows of each stage box. Where no column names them, and `named` is that of the numbers, each begins with 1. */
function boxesBy(named: number, numbers: number, rows: readonly Row[]): Row[][] {
  const boxes: Row[][] = []
  let name = ''
  let last = 1
  for (const cells of rows) {
    const number = isTitle(cells) ? undefined : channelIn(cells, numbers)
    if (number === undefined) continue
    const cell = cells[named] ?? ''
    // A merged cell names the box once. A column for 48 V names none.
    const nextName = cell === '' || (isAnswer(cell) && !NUMBER_CELL.test(cell)) ? name : cell
    const isNext = named === numbers ? number === 1 && last > 1 : nextName !== name
    if (isNext || boxes.length === 0) boxes.push([])
    boxes.at(-1)?.push(cells)
    name = nextName
    last = number
  }
  const given = boxes.map((box) => box.map((cells) => channelIn(cells, numbers)))
  const all = given.flat()
  const again = all.length - new Set(all).size
  // The numbers of groups such as "Drums" and "Vocals" go on: one that was there before is a slip.
  // Where no column names the boxes, it takes more of them.
  const beginAgain = again * (named === numbers ? 2 : 3) > all.length - Math.max(...given.map(({ length }) => length))
  // A column with mixes or amounts has its next "box" in nearly every row.
  const areBoxes = all.length * 2 >= boxes.length * 3
  return areBoxes && beginAgain && given.every((box) => new Set(box).size === box.length) ? boxes : []
}
