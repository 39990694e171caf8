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

/**
 * "DPA 48V" beside a name says what it says in a line with it. So does "48V, DPA"; "48V optional" and "protect from 48V"
 * don't.
 */
const isMark = (cell = '') =>
  !WARNS.test(cell) && ((MARK_FIRST.test(cell) && ASKS.test(cell)) || (readLine(cell).phantom && isMicrophone(cell)))

/** Nobody can tell all the words of a remark, but those that stand beside a mark: a make, a model, or what it is. */
const isMicrophone = (cell: string) =>
  cell.split(/[^\p{L}\d+]+/u).every((word) => /[\p{Lu}\d]|^$/u.test(word) || KIND.test(word))
const KIND = /^(?:cond(?:enser)?|active|aktive?r?|di|mic|headset|lav(?:alier)?|needs?|phantom|power)$/

/** A remark such as "Ribbon, careful with 48V" asks for none. */
const WARNS =
  /\?|\b(?:careful|caution|danger|beware|check|ask|maybe|perhaps|if|ribbon|extern\w*|own|psu|batter\w*|vorsicht|achtung|evtl|vielleicht|eigene\w*)\b/i
