import { BLANK_LINE, PATCH_LIST_MAX_LINES, PATCH_NAME_MAX, type PatchLine } from './patchLists'

/** One input of a text, with the channel that the text gives it. */
interface Input extends PatchLine {
  channel?: number | undefined
}

/** Lines as text, for `parsePatchText`. A blank one between others holds its place by its number. */
export function patchText(lines: readonly PatchLine[]): string {
  const last = lines.findLastIndex(({ name, phantom }) => name !== '' || phantom)
  return lines
    .slice(0, last + 1)
    .map(({ name, phantom }, at) => (name || phantom ? `${name}${phantom ? ', 48V' : ''}` : `${at + 1}.`))
    .join('\n')
}

/** Pasted text as patch lines: an input a line, such as "3. Snare Top, 48V", or rows of a spreadsheet. */
export function parsePatchText(text: string): PatchLine[] {
  const rows = inOneColumn(rowsOf(text).filter((cells) => cells.some(Boolean)))
  const isTable = rows.some((cells) => cells.length > 1)
  return inPlace(isTable ? readTable(rows) : rows.map(([line = '']) => readLine(line)))
}

/** Spreadsheets put a cell in quotes that holds quotes itself, a separator or a line break. */
const cellsBy = (separator: string) => new RegExp(`(?:"((?:[^"]|"")*)"|([^${separator}\\n]*))(${separator}|\\n|$)`, 'g')

function rowsOf(pasted: string): string[][] {
  const text = pasted.replaceAll('\r\n', '\n')
  const separator = separatorOf(text)
  const rows: string[][] = []
  let row: string[] = []
  for (const [, quoted, plain = '', end] of text.matchAll(cellsBy(separator))) {
    row.push((quoted?.replaceAll('""', '"') ?? plain).replaceAll(/\s+/g, ' ').trim())
    if (end === separator) continue
    rows.push(row)
    row = []
    if (end === '') break
  }
  return rows
}

/** Sheets of one page have channels 17 to 32 beside the first ones, under the same heading. */
function inOneColumn(rows: readonly string[][]): readonly string[][] {
  const starts = rows
    .map((cells) => {
      const heading = cells.find((cell) => NUMBER_HEADING.test(cell))
      return cells.flatMap((cell, at) => (cell === heading ? [at] : []))
    })
    .find(({ length }) => length > 1)
  if (!starts) return rows
  return starts
    .flatMap((start, at) => rows.map((cells) => cells.slice(at === 0 ? 0 : start, starts[at + 1])))
    .filter((cells) => cells.some(Boolean))
}

/**
 * Tabs between copied cells. In a file of the kind CSV, every row has all of its semicolons or commas, or one behind its
 * number.
 */
function separatorOf(text: string): string {
  const rows = text.split('\n').filter((row) => row.trim())
  const isBetweenCells = (mark: string) =>
    rows.length > 1 &&
    (rows.every((row) => row.split(mark).length > 2) ||
      rows.filter((row) => new RegExp(`^"?\\d+"?${mark}`).test(row)).length * 2 > rows.length)
  return (!text.includes('\t') && [';', ','].find(isBetweenCells)) || '\t'
}

/**
 * An input without a number comes after the one before it. Where there is no room for it, it is a heading. Nor does one whose
 * number is another's push the rest aside: each would get the next one's 48 V.
 */
function inPlace(inputs: readonly Input[]): PatchLine[] {
  const isNumbered = isNumbering(inputs.map(({ channel }) => channel))
  const lines: PatchLine[] = []
  for (const [at, { name, phantom, channel }] of inputs.entries()) {
    const line = { name: name.slice(0, PATCH_NAME_MAX).trim(), phantom }
    const place = channel === undefined ? -1 : channel - 1
    const other = lines[place]
    if (isNumbered && channel !== undefined && !other) {
      while (lines.length < channel - 1) lines.push(BLANK_LINE)
    } else if (isNumbered) {
      const next = inputs.slice(at + 1).find((each) => each.channel !== undefined)?.channel
      const hasRoom = next === undefined || next > lines.length + 1
      if (!hasRoom && other) lines[place] = { ...other, name: joined(other.name, line.name) }
      if (!hasRoom) continue
    }
    lines.push(line)
  }
  return lines.slice(0, PATCH_LIST_MAX_LINES)
}

const joined = (...names: string[]) => names.join(' / ').slice(0, PATCH_NAME_MAX).trim()

/** Other numbers, such as those of stage boxes, begin again or stand here and there. One in four may be a slip. */
function isNumbering(numbers: readonly (number | undefined)[]): boolean {
  const given = numbers.filter((number) => number !== undefined)
  const isRising = given.every((number, at) => number >= (given[at - 1] ?? 1))
  const doubled = given.length - new Set(given).size
  return given.length * 2 >= numbers.length && isRising && doubled * 4 <= given.length
}

const asChannel = (digits: string | undefined): number | undefined => {
  const number = Number(digits)
  return number >= 1 && number <= PATCH_LIST_MAX_LINES ? number : undefined
}

const CHANNEL_NUMBER = /^(\d+)(?:\s*[.):-]?\s+|[.):]$)/
const MARK = '(?:[+p]?48 ?v|[+p]48|phantom)'
const MARK_ALONE = new RegExp(`^${MARK}$`, 'i')
/** "KMS 105 (48V)" among the microphones. */
const MARK_CELL = new RegExp(`^(?:.* )?\\(${MARK}\\)$|^${MARK}$`, 'i')
/** "Beta 91A 48V": a model has a digit. Any other sentence may well be "Ribbon, do not use 48V". */
const MARKED_MODEL = /^(?:[a-z]+[ -])?[a-z]*\d[\w-]*,? [+p]?48 ?v$/i
const MARK_BEHIND_NAME = new RegExp(`[\\s,;]+(no |without )?(?:${MARK}|\\(${MARK}\\))$`, 'i')

function readLine(line: string): Input {
  // The mark goes first: without it "48V" alone would lose its number, and a long name its phantom power.
  const mark = MARK_BEHIND_NAME.exec(` ${line}`)
  const isAlone = MARK_ALONE.test(line)
  const text = mark && !isAlone ? ` ${line}`.slice(0, mark.index).trim() : line
  const number = CHANNEL_NUMBER.exec(text)
  return {
    name: number ? text.slice(number[0].length) : text,
    phantom: isAlone || (mark !== null && mark[1] === undefined),
    channel: asChannel(number?.[1]),
  }
}

/** "7", "CH 07", and "7/8" for a stereo pair. */
const NUMBER_CELL = /^(?:ch(?:annel)?\.? ?|input ?)?(\d+)[.):]?(?: ?[-/+&] ?(\d+))?$/i
const HAS_DIGIT = /^(?=.*\d)\S{1,4}$/
/** What a hurried hand types beside or in place of digits. */
const asTyped = (cell: string) =>
  Number(
    cell
      .replace(/^#|[,;?]$/g, '')
      .replace(/o/gi, '0')
      .replace(/[il]/gi, '1'),
  )
/** "Ch", "Console ch.", "Kanal-Nr." */
const NUMBER_HEADING = /^\D*\b(?:ch|channel|kanal)\b\D*$/i
const NAME_HEADINGS = [
  /^(?:input |channel |ch\.? )?names?$/i,
  /^(?:source|instrument|signal|description|label)s?$/i,
  /^(?:input|channel)s?$/i,
]
const PHANTOM_HEADING = /\bp?48 ?v?\b|phantom/i
/** Nothing else counts: 48 V that "n/a" or "ribbon" had turned on could destroy a microphone. */
const YES = /^(?:x|y|yes|on|true|1|ja?|oui|s[ií]m?|[✓✔☑✅●•*]|p?\+?48 ?v?|phantom)(?![\p{L}\p{N}/])/iu

/** Of a spreadsheet's columns only the channel's number, the name and the mark for 48 V count. */
function readTable(rows: readonly string[][]): Input[] {
  const columns = Array.from({ length: Math.max(...rows.map((cells) => cells.length)) }, (_, column) => column)
  const channelIn = (cells: readonly string[], column: number) => asChannel(NUMBER_CELL.exec(cells[column] ?? '')?.[1])
  const channelsOf = (column: number) => rows.map((cells) => channelIn(cells, column))
  // Under its heading the order doesn't matter: some sheets go by the stage box, or have the singer first.
  const isHeaded = (column: number) =>
    rows.some((cells) => NUMBER_HEADING.test(cells[column] ?? '')) && isNumbering(channelsOf(column).sort(byNumber))
  const numbers = columns.find(isHeaded) ?? columns.find((column) => isNumbering(channelsOf(column)))
  const others = columns.filter((column) => column !== numbers)

  const firstInput = numbers === undefined ? 1 : rows.findIndex((cells) => channelIn(cells, numbers) !== undefined)
  const headingFor = (pattern: RegExp) =>
    rows
      .slice(0, firstInput)
      .map((cells) => others.find((column) => pattern.test(cells[column] ?? '')))
      .find((column) => column !== undefined)
  const named = NAME_HEADINGS.map(headingFor).find((column) => column !== undefined)
  const hasHeading = numbers !== undefined || named !== undefined
  const powered = hasHeading ? headingFor(PHANTOM_HEADING) : undefined
  const inputs = hasHeading ? rows.slice(firstInput) : rows
  const names =
    named ?? others.find((column) => inputs.some((cells) => cells[column] && !MARK_ALONE.test(cells[column]))) ?? 0

  const listed = new Set(numbers === undefined ? [] : channelsOf(numbers))
  let last = 0
  const highest = Math.max(...[...listed].map((channel) => channel ?? 0))
  /**
   * "1O" behind 9: left out, its microphone would get neither its name nor its 48 V. Behind the last input only what reads
   * like the next number counts, since the monitors' list may stand there.
   */
  const mistyped = (cells: readonly string[], column: number): number | undefined => {
    const cell = cells[column] ?? ''
    const isNumber = asTyped(cell) === last + 1 || (last + 1 < highest && HAS_DIGIT.test(cell))
    return cells[names] && isNumber && !listed.has(last + 1) ? last + 1 : undefined
  }
  const read = inputs.flatMap((cells): Input[] => {
    const channel = numbers === undefined ? undefined : (channelIn(cells, numbers) ?? mistyped(cells, numbers))
    // Titles and sums between the inputs.
    if (numbers !== undefined && channel === undefined) return []
    last = channel ?? last
    const { name, phantom, channel: ownNumber } = readLine(cells[names] ?? '')
    const isMarked =
      powered === undefined
        ? cells.some((cell) => MARK_CELL.test(cell) || MARKED_MODEL.test(cell))
        : YES.test(cells[powered] ?? '')
    const input = { name, phantom: phantom || isMarked, channel: channel ?? ownNumber }
    // Both microphones of a pair need their name and 48 V.
    const partner = numbers === undefined ? undefined : asChannel(NUMBER_CELL.exec(cells[numbers] ?? '')?.[2])
    const isPair = channel !== undefined && partner === channel + 1 && !listed.has(partner)
    if (!isPair) return [input]
    last = partner
    return [input, { ...input, channel: partner }]
  })
  return numbers === undefined ? read : read.sort((a, b) => byNumber(a.channel, b.channel))
}

const byNumber = (a = 0, b = 0) => a - b
