import { PHANTOM_HEADING } from './headings'
import { ASKS, MARK_FIRST, mentionIn, REFUSAL, REFUSES } from './phantomMarks'
import { type Input, readLine } from './readLine'
import { firstOf, isTitle, type Row } from './rows'
import type { TableColumns } from './tableColumns'

/** Tells whether a row of a table asks for 48 V, and where nobody can tell, what stands there. */
export function phantomIn({ names, powered = -1, perhapsPowered, heading, above, body }: TableColumns) {
  const isPowered = (cells: Row) => PHANTOM_HEADING.test(cells[powered] ?? '')
  const firstHeadings = above.find(isPowered) ?? []
  /** Beside ticks, a cross may say no. */
  const isTicked = body.some((cells) => !isTitle(cells) && /^[✓✔☑✅]/u.test(cells[powered] ?? ''))
  const asks = (cell = '') => ASKS.test(cell) && !(isTicked && /^x/i.test(cell))

  /** Another page may have its columns in another order, under `headings` of its own. */
  return (cells: Row, input: Input, headings = firstHeadings): Pick<Input, 'phantom' | 'unclear'> => {
    // A tab too many or too few puts the pad's "yes" below "48V", and cells left out at the end look the same: such a row is
    // read as if it had no heading.
    const isBelowHeading = isPowered(headings) && cells.length === headings.length
    const isMarked = isBelowHeading ? asks(cells[powered]) || isMark(cells[powered]) : cells.some(isMark)
    // A column filled down to its end also ticks the ribbon, whose note says "no 48V".
    const phantom = (input.phantom || isMarked) && !cells.some((cell) => REFUSAL.test(cell))
    // Without a heading, a "yes" may also ask for a stand.
    const isAnyYes = !heading || (powered >= 0 && !isBelowHeading)
    const isBareYes = (cell: string, column: number) =>
      ASKS.test(cell) && (column === perhapsPowered || (isAnyYes && column !== names && /^\D/.test(cell)))
    const answer =
      (!isBelowHeading && (cells.find(isBareYes) ?? firstOf(cells, mentionIn))) || cells[powered] || input.unclear
    return { phantom, unclear: phantom || !answer || REFUSES.test(answer) ? undefined : answer }
  }
}

/** "DPA 48V" beside a name says what it says in a line with it. So does "48V, DPA"; "48V optional" doesn't. */
const isMark = (cell = '') =>
  !WARNS.test(cell) && (readLine(cell).phantom || (MARK_FIRST.test(cell) && ASKS.test(cell)))

/** A remark such as "Ribbon, careful with 48V" asks for none. */
const WARNS = /\?|\b(?:careful|caution|danger|beware|check|ask|maybe|perhaps|if|vorsicht|achtung|evtl|vielleicht)\b/i
