import { asChannel, byNumber, NUMBER_CELL } from './channelNumbers'
import { type Input, readAmongNumbered, readLine } from './readLine'
import { channelIn, firstOf, isName, isTitle, isTyped, isWord, label, type Row, untilIn } from './rows'
import { columnsIn } from './tableColumns'
import { phantomIn } from './tablePhantom'

/** Of a spreadsheet's columns only the channel's number, the name and the mark for 48 V count. */
export function readTable(rows: readonly Row[]) {
  const columns = columnsIn(rows)
  const { numbers, names, details = -1, sockets = -1, heading, isGuessed, isNumberHeading, body } = columns
  const top = heading ? rows.indexOf(heading) : 0
  const fromHeading = rows.slice(top)
  const goingOn = numbers === undefined ? [] : namesBelow(fromHeading, numbers)
  const phantomOf = phantomIn(columns)
  // Each stage box may have a title of its own, and the heading once more.
  const isAgain = (cells: Row) => cells.filter(Boolean).join('\t') === heading?.filter(Boolean).join('\t')
  const nameIn = (cells: Row) => {
    // A tab too many has pushed the name on.
    const isPushed = cells.length > (heading?.length ?? Infinity)
    const detail = cells[isPushed ? names + 1 : details] ?? ''
    return cells[names] || (isWord(detail) ? detail : '')
  }
  // Where most rows have nothing but a name, they are inputs.
  const hasFewTitles = body.filter(isTitle).length * 3 <= body.length

  const channels = new Set(rows.map((cells) => channelIn(cells, numbers)))
  const highest = Math.max(...[...channels].map((channel) => channel ?? 0))
  let last = 0
  /**
   * "1O" behind 9: left out, its microphone would get neither its name nor its 48 V. Behind the last input only what reads
   * like the next number counts, since the monitors' list may stand there.
   */
  const mistyped = (cells: Row, cell: string): number | undefined => {
    const isNumber = asTyped(cell) === last + 1 || (last > 0 && last + 1 < highest && HAS_DIGIT.test(cell))
    return cells[names] && isNumber && !channels.has(last + 1) ? last + 1 : undefined
  }

  /** Whoever pastes a list hears of each line that isn't in it: it may have been an input. */
  const leftOut = rows.slice(0, top).filter(isTyped).map(label)
  if (isGuessed) leftOut.push(label(heading))
  /** Somebody has typed "17 Vox" below the table or between its rows, or "Vox" alone. */
  const typedIn = (cells: Row, below: readonly Row[]): Input[] => {
    const typed = readLine(cells.find(isName) ?? '')
    const next = firstOf(below, (row) => channelIn(row, numbers))
    const isBelow = last > 0 && next === undefined
    const isNew = typed.channel !== undefined && !channels.has(typed.channel)
    if (isNew && (isBelow || (typed.channel ?? 0) < (next ?? 0))) return [typed]
    if (isNew || isBelow || isTyped(cells)) leftOut.push(typed.name)
    return []
  }

  let headings: Row | undefined
  const inputs = fromHeading.flatMap((cells, at): Input[] => {
    if (at > 0 && (isNumberHeading(cells) || isAgain(cells))) headings = cells
    if (isAgain(cells) || goingOn.includes(cells)) return []
    if (names > 0 && !cells[names] && isTitle(cells) && cells.some(isName)) return typedIn(cells, fromHeading.slice(at))

    const input = readLine(nameIn(cells), channelIn(cells, numbers))
    const power = phantomOf(cells, input, headings)
    if (numbers === undefined) {
      const channel = input.channel ?? channelIn(cells, 0)
      const socket = asChannel(/\d+$/.exec(cells[sockets] ?? '')?.[0])
      return [{ ...input, ...power, channel, socket, isPerhapsTitle: hasFewTitles && isTitle(cells) }]
    }

    const number = cells[numbers] ?? ''
    const channel = channelIn(cells, numbers) ?? mistyped(cells, number)
    // Titles and sums between the inputs, and perhaps an input.
    if (channel === undefined) {
      const name = cells[names] ?? ''
      if (isName(name)) leftOut.push(NUMBER_CELL.test(number) ? name : label(cells))
      return []
    }
    const until = untilIn(cells, numbers)
    last = until ?? channel
    return [{ name: input.name, ...power, channel, until }]
  })
  if (numbers === undefined) return { inputs, leftOut }
  const end = Math.max(0, ...inputs.map(({ channel = 0, until = channel }) => until))
  for (const [at, [name = '']] of goingOn.entries())
    inputs.push({ ...readAmongNumbered(name), channel: end + at + 1, isPerhapsTitle: hasFewTitles })
  return { inputs: inputs.sort((a, b) => byNumber(a.channel, b.channel)), leftOut }
}

/** Several names typed below the last number are the next inputs. One alone may also be a title or a sum. */
function namesBelow(rows: readonly Row[], numbers: number): readonly Row[] {
  const isNumbered = (cells: Row) =>
    channelIn(cells, numbers) !== undefined || (isTyped(cells) && readLine(label(cells)).channel !== undefined)
  const below = rows.slice(rows.findLastIndex(isNumbered) + 1)
  const end = below.findIndex((cells) => !isTyped(cells) || ENDS_LETTER.test(label(cells)))
  const names = end < 0 ? below : below.slice(0, end)
  return names.length > 1 ? names : []
}

/** "Cheers, Anna" below the list in her mail. */
const ENDS_LETTER =
  /[,:!?]$|\b(?:cheers|thank|thx|regards|wishes|danke|gr[uü](?:ß|ss)|merci|gracias|saludos|grazie|saluti)/i

const HAS_DIGIT = /^(?=.*\d)\S{1,4}$/
/** What a hurried hand types beside or in place of digits. */
const asTyped = (cell: string) =>
  Number(
    cell
      .replace(/^#|[,;?]$/g, '')
      .replace(/o/gi, '0')
      .replace(/[il]/gi, '1'),
  )
