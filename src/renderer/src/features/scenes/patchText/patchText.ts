import { isBlank, PATCH_LIST_MAX_LINES, type PatchLine } from '../../../../../shared/domain/patchLists'
import { isNumbering } from './channelNumbers'
import { doubtAbout } from './doubts'
import { readColumn, readLine } from './readLine'
import { readTable } from './readTable'
import { type Row, rowsOf } from './rows'
import { inOneColumn, listsIn } from './severalLists'
import { withBoxesInARow } from './stageBoxes'
import { toLines } from './toLines'

interface PastedList {
  lines: PatchLine[]
  /** What the text may have meant otherwise, in words for the engineer; empty where it is clear. */
  doubt: string
}

/** Lines as text, for `parsePatchText`. A number holds the place of a blank one, and of a name such as "2 Toms". */
export function patchText(lines: readonly PatchLine[]): string {
  const last = lines.findLastIndex((line) => !isBlank(line))
  return lines
    .slice(0, last + 1)
    .map(({ name, phantom }, at) => {
      const text = `${name}${phantom ? ', 48V' : ''}`
      return text && readLine(name).channel === undefined ? text : `${at + 1}. ${text}`.trim()
    })
    .join('\n')
}

/** Pasted text as patch lines: an input a line, such as "3. Snare Top, 48V", or rows of a spreadsheet. */
export function parsePatchText(text: string): PastedList {
  const lists = listsIn(rowsOf(text))
  const read = lists.inputs.map(readList)
  const lines = read.flatMap((list) => list.lines)
  const tooMany = lines.splice(PATCH_LIST_MAX_LINES).map(({ name }) => name)
  const doubt = doubtAbout({
    inputs: read.flatMap((list) => list.inputs),
    isNumbered: read.length === 1 && read.every((list) => list.isNumbered),
    leftOut: [...read.flatMap((list) => list.leftOut), ...lists.leftOut, ...tooMany.filter(Boolean)],
    shared: read.flatMap((list) => list.shared),
  })
  return { lines, doubt }
}

function readList(list: readonly Row[]) {
  const given = inOneColumn(list)
  const rows = withBoxesInARow(given)
  const isTable = rows.some((cells) => cells.length > 1)
  const read = isTable ? readTable(rows) : { inputs: readColumn(rows.map(([line = '']) => line)), leftOut: [] }
  const isNumbered = isNumbering(read.inputs.map(({ channel }) => channel))
  const { lines, leftOut, shared } = toLines(read.inputs, isNumbered)
  return {
    inputs: read.inputs,
    isNumbered: isNumbered && rows === given,
    lines,
    leftOut: [...read.leftOut, ...leftOut],
    shared,
  }
}
