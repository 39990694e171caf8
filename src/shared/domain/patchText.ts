import { BLANK_LINE, isBlank, PATCH_LIST_MAX_LINES, PATCH_NAME_MAX, type PatchLine } from './patchLists'

/** One input of a text, with the channels that the text gives it. */
interface Input extends PatchLine {
  channel?: number | undefined
  /** The last channel of "3-4 OH". */
  until?: number | undefined
  /** The number in "A4", where none is a channel's. */
  socket?: number | undefined
  /** What stands there for 48 V, where nobody can tell whether it asks for it. */
  unclear?: string | undefined
  /** "Drums" alone in its row, where no numbers tell titles from inputs. */
  isPerhapsTitle?: boolean
}

/** Whoever pastes a list hears of each line that isn't in it: it may have been an input. */
interface WithLeftOut<Lines> {
  lines: Lines
  leftOut: string[]
}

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
  const { inputs, others } = listsIn(withNumbersAlike(rowsOf(text)))
  const read = inputs.map(readList)
  const listed = read.flatMap((list) => list.inputs)
  const lines = read.flatMap((list) => list.lines)
  const tooMany = lines.splice(PATCH_LIST_MAX_LINES).map(({ name }) => name)
  const leftOut = [...read.flatMap((list) => list.leftOut), ...others.map(extent), ...tooMany.filter(Boolean)]
  const isNumbered = read.length === 1 && read.every((list) => list.isNumbered)
  const shared = read.flatMap((list) => list.shared)
  return { lines, doubt: doubtAbout(listed, isNumbered, leftOut, shared) }
}

function readList(list: readonly string[][]) {
  const given = inOneColumn(list.filter(isFilled))
  const isTable = given.some((cells) => cells.length > 1)
  const rows = isTable ? withBoxesInARow(given) : given
  const read = isTable ? readTable(rows) : { lines: readColumn(rows.map(([line = '']) => line)), leftOut: [] }
  const isNumbered = isNumbering(read.lines.map(({ channel }) => channel))
  const { lines, leftOut, shared } = inPlace(withPairs(read.lines), isNumbered)
  return {
    inputs: read.lines,
    isNumbered: isNumbered && rows === given,
    lines,
    leftOut: [...read.leftOut, ...leftOut],
    shared,
  }
}

/** Copied alone out of a sheet, a column may have brought its heading. */
function readColumn([first = '', ...others]: readonly string[]): Input[] {
  const isHeaded = others.length > 0 && NAME_HEADINGS.some((heading) => heading.test(first))
  const lines = isHeaded ? others : [first, ...others]
  const inputs = lines.map((line) => readLine(line))
  if (inputs.filter(({ channel }) => channel !== undefined).length * 2 >= inputs.length) {
    // "Condensers need 48V" is a remark, "Hat, 48V" an input.
    const isRemark = ({ channel, phantom }: Input, at: number) =>
      channel === undefined && phantom && !/[,;][^,;]+$/.test(lines[at] ?? '')
    return inputs.map((input, at) => (isRemark(input, at) ? { ...input, phantom: false, unclear: '48V' } : input))
  }
  // "12 String Gtr" among names.
  const isName = ({ channel, until }: Input, at: number) => !until && channel !== undefined && channel !== at + 1
  return inputs.map((input, at) =>
    isName(input, at) ? { ...readLine(lines[at] ?? '', 0), channel: undefined } : input,
  )
}

function doubtAbout(
  inputs: readonly Input[],
  isNumbered: boolean,
  leftOut: readonly string[],
  shared: readonly string[],
): string {
  const begunByNumber = inputs.filter(({ name, channel }) => channel !== undefined || /^\d/.test(name)).length
  const isMoved = inputs.some(({ socket }, at) => socket !== undefined && socket !== at + 1)
  const names = [...new Set(inputs.map(({ name }) => name))].filter((name) => !leftOut.includes(name))
  const alike = names.filter((name) => names.some((other) => other !== name && cut(other) === cut(name)))
  const shortened = names.filter((name) => name.length > PATCH_NAME_MAX && !alike.includes(name))
  const titles = inputs.filter(({ isPerhapsTitle }) => isPerhapsTitle).map(({ name }) => name)
  const unclear = inputs.flatMap(({ name, channel, unclear }) =>
    unclear ? [`${name || (channel ?? '')} “${unclear}”`.trim()] : [],
  )
  const doubts = [
    leftOut.length > 0 && `Left out: ${named(leftOut)}.`,
    !isNumbered &&
      (begunByNumber > 1 || isMoved) &&
      'Inputs and their 48V are in the order of the text, not by their numbers.',
    titles.length > 0 && `Perhaps titles, not inputs: ${named(titles)}.`,
    shared.length > 0 && `The same number, so one line and one 48V: ${named(shared)}.`,
    // All of them: whose microphone it is nobody could tell.
    alike.length > 0 && `The same once cut to ${PATCH_NAME_MAX} characters: ${alike.join(', ')}.`,
    shortened.length > 0 && `Cut to ${PATCH_NAME_MAX} characters: ${named(shortened)}.`,
    unclear.length > 0 && `48V is off where the list isn’t clear: ${named(unclear)}.`,
  ]
  return doubts.filter(Boolean).join(' ')
}

const cut = (name: string) => name.slice(0, PATCH_NAME_MAX).trim()

const NAMED = 3

function named(items: readonly string[]): string {
  const more = items.length > NAMED ? ` and ${items.length - NAMED} more` : ''
  return items.slice(0, NAMED).join(', ') + more
}

/**
 * Spreadsheets put a cell in quotes that holds quotes itself, a separator or a line break. One alone says "the same as above":
 * up to the next one, whole rows would be its text.
 */
const cellsBy = (separator: string) =>
  new RegExp(`(?:"(?! *[${separator}\\n])((?:[^"]|"")*)"|([^${separator}\\n]*))([${separator}\\n]|$)`, 'g')

function rowsOf(pasted: string): string[][] {
  // Word processors make long dashes of "1 - Kick" and "3-4 OH".
  const text = pasted.replaceAll('\r\n', '\n').replaceAll(/[–—]/g, '-')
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

const isFilled = (cells: readonly string[]) => cells.some(Boolean)
const hasColumns = (cells: readonly string[]) => cells.filter(Boolean).length > 1
const isTitle = (cells: readonly string[]) => cells.filter(Boolean).length === 1

const label = (cells: readonly string[] = []) => cells.filter(Boolean).slice(0, 2).join(' ')
const extent = (rows: readonly string[][]) => `${label(rows[0])} to ${label(rows.at(-1))}`

/** Where most numbers stand before their names, and no heading above, a tab behind one of them makes no table. */
function withNumbersAlike(rows: readonly string[][]): readonly string[][] {
  const isAlone = ([first = '', ...others]: readonly string[]) => NUMBER_CELL.test(first) && isFilled(others)
  const isBeforeName = ([first = '']: readonly string[]) => !NUMBER_CELL.test(first) && NUMBER.test(first)
  const firstInput = rows.findIndex((cells) => isAlone(cells) || isBeforeName(cells))
  const isTable = rows.slice(0, firstInput).some(hasColumns)
  if (isTable || rows.filter(isBeforeName).length <= rows.filter(isAlone).length) return rows
  return rows.map((cells) => (isAlone(cells) ? [cells.slice(0, 2).join(' '), ...cells.slice(2)] : cells))
}

/**
 * A page may also list monitors or outputs: under a title or heading of their own, the numbers begin again. Under one that was
 * there before, but for its letter or number ("Box B"), stand more inputs.
 */
function listsIn(rows: readonly string[][]) {
  const isTable = rows.some(hasColumns)
  const numberIn = (cells: readonly string[], column: number) => {
    const cell = cells[column] ?? ''
    // "2. Monitors" above a table is its title.
    const isLine = column === 0 && !(isTable && isTitle(cells))
    return asChannel(NUMBER_CELL.exec(cell)?.[1]) ?? (isLine ? readLine(cell).channel : undefined)
  }
  const isNumbered = (cells: readonly string[]) => cells.some((_, column) => numberIn(cells, column) !== undefined)
  /** Its first or second number was there before, or the columns have new names. */
  const beginsAgain = (
    list: readonly string[][],
    [cells = [], next = []]: readonly string[][],
    isNamedAnew: boolean,
  ) => {
    const numbered = list.filter(isNumbered)
    const columns = cells
      .map((_, column) => {
        const before = numbered.map((row) => numberIn(row, column))
        const number = numberIn(cells, column)
        const given = [number, numberIn(next, column)].filter((each) => each !== undefined)
        const isListed = given.some((each) => before.includes(each)) || (number === 1 && isNamedAnew)
        return { before, number, goesOn: number !== undefined && !isListed }
      })
      .filter(({ before }) => isNumbering(before))
    // The numbers of stage boxes may begin again beside those of the channels.
    return numbered.length > 1 && columns.some(({ number }) => number === 1) && !columns.some(({ goesOn }) => goesOn)
  }
  const hasHeading = (list: readonly string[][], patterns: readonly RegExp[]) =>
    list.some((cells) => !isNumbered(cells) && cells.some((cell) => patterns.some((pattern) => pattern.test(cell))))

  let inputs: string[][][] = [[]]
  const others: string[][][] = []
  let list = inputs[0] ?? []
  const headings: string[][] = []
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
    const isKnown = (heading: string[]) => inputs.flat().some((row) => !isNumbered(row) && isAlike(row, heading))
    const isMore = headings.length > 0 ? headings.every(isKnown) : list === last
    const isApart = isBelowGap || headings.length > 0
    const isNew = isApart && beginsAgain(last, rows.slice(at, at + 2), !isMore && headings.some(hasColumns))
    // Then those before were the outputs, or chapters.
    const areInputs = isNew && hasHeading(headings, INPUT_HEADINGS) && !hasHeading(inputs.flat(), ANY_HEADING)

    if (isNew) list = isMore ? first.slice(0, first.findIndex(isNumbered)).filter(hasColumns) : []
    else if (isMore) list = last
    if (isNew && isMore) inputs.push(list)
    else if (areInputs) {
      others.push(inputs.flat())
      inputs = [list]
    } else if (isNew) others.push(list)
    list.push(...headings.splice(0), cells)
    isBelowGap = false
  }
  list.push(...headings)
  return { inputs, others }
}

/** "Box B", "Drums 2", "Stage left". */
const MARK_OF_PLACE = /^(?:\d+|\p{L}{1,2}|left|right)$/u
const isAlike = (...rows: readonly string[][]) => new Set(rows.map(withoutMark)).size === 1
const withoutMark = (cells: readonly string[]) =>
  cells
    .join('\t')
    .toLowerCase()
    .replace(/\d+|\p{L}+/gu, (word) => (MARK_OF_PLACE.test(word) ? '' : word))

/** Sheets of one page have channels 17 to 32 beside the first ones, under the same heading. */
function inOneColumn(rows: readonly string[][]): readonly string[][] {
  const found = rows
    .map((cells) => {
      // "No" above the numbers has a name beside it: several times "no" are answers.
      const isHeading = (cell: string, at: number) =>
        ANY_HEADING.some((pattern) => pattern.test(cell)) && (!REFUSES.test(cell) || isWord(cells[at + 1]))
      const first = cells.findIndex(isHeading)
      // Under "Ch" alone may stand the same numbers again, or the mixes.
      const isRepeated = (at: number) => [0, 1].every((next) => cells[at + next] === cells[first + next])
      return { width: cells.length, starts: first < 0 ? [] : cells.flatMap((_, at) => (isRepeated(at) ? [at] : [])) }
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

/**
 * Tabs between copied cells. In a file of the kind CSV, every row has all of its separators, or one behind its number.
 */
function separatorOf(text: string): string {
  const rows = text.split('\n').filter((row) => row.trim())
  const isBetweenCells = (mark: string) =>
    rows.length > 1 &&
    (rows.filter((row) => row.split(mark).length > 2).length * 2 > rows.length ||
      rows.filter((row) => new RegExp(`^"?\\d[\\d/-]*"?[${mark}]`).test(row)).length * 2 > rows.length)
  return (!text.includes('\t') && [';', ',', '|'].find(isBetweenCells)) || '\t'
}

/** Each microphone of "3-4 OH" needs its name and 48 V. */
function withPairs(inputs: readonly Input[]): Input[] {
  const listed = new Set(inputs.map(({ channel }) => channel))
  return inputs.flatMap((input) => {
    const { channel = 0, until = channel } = input
    const others = Array.from({ length: until - channel }, (_, at) => channel + at + 1)
    return others.some((other) => listed.has(other))
      ? [input]
      : [input, ...others.map((other) => ({ ...input, channel: other }))]
  })
}

/**
 * An input without a number comes after the one before it. Where there is no room for it, it is a heading. Nor does one whose
 * number is another's push the rest aside: each would get the next one's 48 V.
 */
function inPlace(listed: readonly Input[], isNumbered: boolean) {
  const inputs = isNumbered ? inOrder(listed) : listed
  const lines: PatchLine[] = []
  const leftOut: string[] = []
  const shared: string[] = []
  for (const [at, { name, phantom, channel }] of inputs.entries()) {
    const line = { name: cut(name), phantom }
    const place = channel === undefined ? -1 : channel - 1
    const other = lines[place]
    if (isNumbered && channel !== undefined && !other) {
      while (lines.length < channel - 1) lines.push(BLANK_LINE)
    } else if (isNumbered) {
      const next = inputs.slice(at + 1).find((each) => each.channel !== undefined)?.channel
      // "Stagebox 2" between 12 and 17, where "Stagebox 1" was one too.
      const isHeading =
        channel === undefined &&
        leftOut.length > 0 &&
        inputs[at - 1]?.channel !== undefined &&
        (inputs[at + 1]?.channel ?? 0) > lines.length + 2
      const hasRoom = !isHeading && (next === undefined || next > lines.length + 1)
      const both = other && joined(other.name, line.name)
      if (!hasRoom && both) lines[place] = { ...other, name: both }
      if (!hasRoom && other && name) shared.push(`${other.name} / ${name}`)
      if (!hasRoom && !both?.endsWith(line.name)) leftOut.push(name)
      if (!hasRoom) continue
    }
    lines.push(line)
  }
  return { lines, leftOut, shared }
}

const joined = (...names: string[]) => cut(names.filter(Boolean).join(' / '))

/** By their channels. What has none stays behind the input that it follows. */
function inOrder(inputs: readonly Input[]): Input[] {
  let last = 0
  return inputs
    .map((input) => {
      last = input.channel ?? last
      return { input, place: last }
    })
    .sort((a, b) => a.place - b.place)
    .map(({ input }) => input)
}

/**
 * Channels may stand in any order. Other numbers, such as those of stage boxes, begin again or stand here and there. One in
 * four may be a slip: the same as the one before it.
 */
function isNumbering(numbers: readonly (number | undefined)[]): boolean {
  const given = numbers.filter((number) => number !== undefined)
  const different = given.filter((number, at) => number !== given[at - 1])
  const beginsAgain = new Set(different).size < different.length
  return given.length * 2 >= numbers.length && !beginsAgain && (given.length - different.length) * 4 <= given.length
}

const asChannel = (digits: string | undefined): number | undefined => {
  const number = Number(digits)
  return number >= 1 && number <= PATCH_LIST_MAX_LINES ? number : undefined
}

/** "3", "Ch 03", "#3". */
const FIRST = '^(?:#|(?:ch(?:annel)?\\.?|kanal|input) ?)?(\\d+)[.):]?'
const UNTIL = '( ?[-/+&] ?)(\\d+)'
/** "2 x Vox" are two of them. */
const BEFORE_NAME = '(?:\\s*[.):-]?\\s+(?!x )|[.):]?$)'
const NUMBER_CELL = new RegExp(`${FIRST}(?:${UNTIL})?[.):]?$`, 'i')
const NUMBER = new RegExp(FIRST + BEFORE_NAME, 'i')
const NUMBERS = new RegExp(FIRST + UNTIL + BEFORE_NAME, 'i')
/** "3.Snare" keeps its name, but is the third input. */
const NUMBER_IN_NAME = /^(\d+)[.):]\p{L}/u

/** "7/8" is a stereo pair, "21-24" a choir. "7 - 57 Snare" names a microphone. */
function lastOf([, first, mark, last]: RegExpExecArray): number | undefined {
  const steps = Number(last) - Number(first)
  return steps === 1 || (steps > 1 && mark === '-') ? asChannel(last) : undefined
}

const MARK = '(?:[+p]?48 ?v|[+p]48|phantom(?: power)?)'
const MARK_ALONE = new RegExp(`^${MARK}$`, 'i')
/** "KMS 105 (48V)" among the microphones. */
const MARK_CELL = new RegExp(`^(?:.* )?\\(${MARK}\\)$|^${MARK}$`, 'i')
/** "Beta 91A 48V": a model has a digit. Any other sentence may well be "Ribbon, do not use 48V". */
const MARKED_MODEL = /^(?:[a-z]+[ -])?[a-z]*\d[\w-]*,? [+p]?48 ?v$/i
const NOT = `(?:${[
  "no|not|never|without|w/o(?:ut)?|minus|off|avoid|disable|(?:do|does|need)n['’]?t",
  'nein|keine?|nicht|nie(?:mals)?|ohne|geen|niet|zonder|ikke|ingen|inte|ej|uden|uten|utan|bez',
  'non|pas|sans|jamais|aucune?|sin|sem|não|nada|nunca|senza|niente',
  // A tick box that is empty or crossed out.
  '[[(][ _-]?[\\])]|[☐□✗✘❌]',
].join('|')})`
/** Also "do not use 48V" and "jamais de 48V". */
const NOT_ASKED = `(?:do )?${NOT} (?:\\p{L}+ ){0,3}`
const MARK_BEHIND_NAME = new RegExp(`[\\s,;]+(?:[-/:] )?(${NOT_ASKED})?(?:${MARK}|\\(${MARK}\\))$`, 'iu')

const YES = '(?:x|y|yes|on|true|1|ja?|an|ein|wahr|oui|vrai|s[iíì]m?|[✓✔☑✅●•*]\\uFE0F?|p?\\+?48 ?v?|phantom)'
/** Nothing else counts: 48 V that "n/a", "on request" or "ribbon" had turned on could destroy a microphone. */
const ASKS = new RegExp(`^${YES}(?: ${YES})*[.!]?(?:$| ?[(,;])(?!.*\\b${NOT}\\b)`, 'iu')
const REFUSES = new RegExp(
  `^(?:${MARK},? )?(?:${NOT}(?![\\p{L}\\d])|(?:n|n/?a|none|aus|false|falsch|faux|[-0])[.!]*$)`,
  'iu',
)
const REFUSAL = new RegExp(`(?:^|[^\\p{L}])${NOT_ASKED}\\(?${MARK}`, 'iu')
const MENTION = new RegExp(`^(?:.*?\\W)?(${MARK}(?!\\w).*)$`, 'iu')

/** "Condenser, 48V please": nobody can tell all the words that may stand around it. */
function mentionIn(text: string): string | undefined {
  const mention = REFUSAL.test(text) ? undefined : MENTION.exec(text)?.[1]
  return mention && !REFUSES.test(mention) ? mention : undefined
}

/** "All DI need 48V" is no input: its 48 V would power whatever comes next. */
const FOR_ALL = /^(?:alle?|tou(?:te)?s|tod[ao]s|tutt[ei])\b/i

/** `listedAs` is the channel that another column gives: "57 Snare" and "909 L" are names. */
function readLine(line: string, listedAs?: number): Input {
  // The mark goes first: without it "48V" alone would lose its number, and a long name its phantom power.
  const mark = MARK_BEHIND_NAME.exec(` ${line}`)
  const isAlone = MARK_ALONE.test(line)
  const text = mark && !isAlone ? ` ${line}`.slice(0, mark.index).trim() : line
  const numbers = NUMBERS.exec(text)
  const until = numbers ? lastOf(numbers) : undefined
  const number = until ? numbers : NUMBER.exec(text)
  const channel = asChannel((number ?? NUMBER_IN_NAME.exec(text))?.[1])
  const isNumbered = channel !== undefined && (listedAs ?? channel) === channel
  const phantom = (isAlone || (mark !== null && mark[1] === undefined)) && !FOR_ALL.test(text)
  return {
    name: number && isNumbered ? text.slice(number[0].length) : text,
    phantom,
    channel,
    until,
    unclear: phantom ? undefined : mentionIn(line),
  }
}

const HAS_DIGIT = /^(?=.*\d)\S{1,4}$/
/** What a hurried hand types beside or in place of digits. */
const asTyped = (cell: string) =>
  Number(
    cell
      .replace(/^#|[,;?]$/g, '')
      .replace(/o/gi, '0')
      .replace(/[il]/gi, '1'),
  )
const CHANNEL_HEADING = /^\D*\b(?:ch|channel|kanal|voie|canale?)\b\D*$/i
/** "Console ch." goes before "Ch", and that before "Snake ch." */
const NUMBER_HEADINGS = [/^\D*(?:desk|console|pult)\D*$/i, /^(?:ch|channel|kanal|voie|canale?)\b\D*$/i, CHANNEL_HEADING]
/** Each stage box may have its own numbers below it. */
const ANY_NUMBER_HEADING = [...NUMBER_HEADINGS, /^(?:n[or°]|#|in)\.?$/i]
const NAME_HEADINGS = [
  /^(?:input |channel |ch\.? |kanal ?)?(?:names?|nome?|nombre)$/i,
  /^(?:source|fuente|character|role|rolle|(?:in)?strument|instr?\.?|src\.?|signal|description|label|quelle|bezeichnung|beschreibung|belegung|d[ée]signation)[eosn]?$/i,
  /^(?:input|channel|eingang|kanal|entr[ée]e|voie|entrada|ingresso)s?$/i,
]
const INPUT_HEADINGS = [CHANNEL_HEADING, /\binputs?\b/i]
const ANY_HEADING = [...INPUT_HEADINGS, ...ANY_NUMBER_HEADING, ...NAME_HEADINGS]
/** A cross below "No 48V" forbids it. */
const PHANTOM_HEADING = new RegExp(
  String.raw`^(?!${NOT} ).*(?:\bp?48 ?v?\b|\bphant|\bfant(?:[oô]+m|asma)|\bph\.? ?(?:power|pwr)|speisung)`,
  'iu',
)
/** "Ph." may also be the phase, and "Power" a socket. */
const PERHAPS_PHANTOM_HEADING = /^(?:ph|power|pwr|alim\S*)\.?$/i

const columnsOf = (rows: readonly string[][]) =>
  Array.from({ length: Math.max(...rows.map((cells) => cells.length)) }, (_, column) => column)
const channelIn = (cells: readonly string[], column: number) => asChannel(NUMBER_CELL.exec(cells[column] ?? '')?.[1])
const untilIn = (cells: readonly string[], column: number) => {
  const several = NUMBER_CELL.exec(cells[column] ?? '')
  return several ? lastOf(several) : undefined
}

/** The column with the channels' numbers. */
function numbersIn(rows: readonly string[][]): number | undefined {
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

/**
 * The numbers may begin again with each stage box. As channels they would put the second box's inputs into the first one's
 * lines: here they go on behind those.
 */
function withBoxesInARow(rows: readonly string[][]): readonly string[][] {
  const columns = columnsOf(rows)
  const channels = numbersIn(rows)
  const [found] = (channels === undefined ? columns : [channels])
    .flatMap((numbers) => columns.map((named) => ({ numbers, boxes: boxesBy(named, numbers, rows) })))
    .filter(({ boxes }) => boxes.length > 1)
    .sort((a, b) => a.boxes.length - b.boxes.length)
  if (!found) return rows

  const { numbers, boxes } = found
  const added = new Map<readonly string[], number>()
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
function boxesBy(named: number, numbers: number, rows: readonly string[][]): (readonly string[])[][] {
  const boxes: (readonly string[])[][] = []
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

/** Of a spreadsheet's columns only the channel's number, the name and the mark for 48 V count. */
function readTable(rows: readonly string[][]): WithLeftOut<Input[]> {
  const numbers = numbersIn(rows)
  const channelsOf = (column: number) => rows.map((cells) => channelIn(cells, column))
  const others = columnsOf(rows).filter((column) => column !== numbers)

  const firstRow = rows.find((cells) => !isTitle(cells)) ?? rows[0] ?? []
  const firstInput =
    numbers === undefined
      ? rows.indexOf(firstRow) + 1
      : rows.findIndex((cells) => channelIn(cells, numbers) !== undefined)
  const headingFor = (pattern: RegExp) =>
    firstOf(rows.slice(0, firstInput), (cells) => others.find((column) => pattern.test(cells[column] ?? '')))
  const named = firstOf(NAME_HEADINGS, headingFor)
  // Nobody knows all words for "Instrument", but no input that needs 48 V stands above a column of yes and no.
  const isAboveAnswers = (column: number) => {
    const below = rows
      .slice(firstInput)
      .filter(hasColumns)
      .map((cells) => cells[column] ?? '')
    const isAnswered =
      below.some((cell) => isAnswer(cell) && !MENTION.test(cell)) || (below.length > 0 && !below.some(Boolean))
    return PHANTOM_HEADING.test(firstRow[column] ?? '') && isAnswered && !below.some((cell) => MARK_CELL.test(cell))
  }
  // "KM 184" is an input's microphone.
  const hasNumber = firstRow.some((cell) => /\d/.test(cell.replace('48', '')))
  const isGuessed = numbers === undefined && named === undefined && !hasNumber && others.some(isAboveAnswers)
  const hasHeading = numbers !== undefined || named !== undefined || isGuessed
  const powered = hasHeading ? headingFor(PHANTOM_HEADING) : undefined
  const perhapsPowered = hasHeading ? headingFor(PERHAPS_PHANTOM_HEADING) : undefined
  const body = hasHeading ? rows.slice(firstInput) : rows
  const cellsIn = (column: number) => body.filter((cells) => !isTitle(cells)).map((cells) => cells[column] ?? '')
  const isNamed = (column: number) => cellsIn(column).some(isWord)
  // The same stage box may stand in each row.
  const namesIn = (column: number) => new Set(cellsIn(column).filter((cell) => isWord(cell) && !SOCKET.test(cell))).size
  const most = Math.max(1, ...others.map(namesIn))
  // "Drums" stands once for all its rows, mostly before their numbers.
  const isFull = (column: number) => namesIn(column) >= (column < (numbers ?? 0) ? most : (most + 1) / 2)
  const names = named ?? others.find(isFull) ?? others.find(isNamed) ?? 0
  // "1" in each row is an amount.
  const sockets = others.find((column) => {
    const cells = cellsIn(column)
    return column !== powered && cells.every((cell) => SOCKET.test(cell)) && new Set(cells).size * 2 >= cells.length
  })
  // "Drums" may stand in one merged cell, beside "Kick" and "Snare".
  const details = others.find((column) => column > names && column !== powered && isFull(column))
  const detailIn = (cells: readonly string[]) => {
    // A tab too many has pushed the name on.
    const isPushed = cells.length > (heading?.length ?? Infinity)
    const cell = cells[isPushed ? names + 1 : (details ?? -1)] ?? ''
    return isWord(cell) ? cell : ''
  }
  const isNumberHeading = (cells: readonly string[]) =>
    numbers !== undefined && ANY_NUMBER_HEADING.some((pattern) => pattern.test(cells[numbers] ?? ''))
  // Without one that is known, the row above the inputs may be the first of them.
  const known = rows
    .slice(0, firstInput)
    .findLast((cells) => NAME_HEADINGS.some((pattern) => pattern.test(cells[names] ?? '')) || isNumberHeading(cells))
  const heading = known ?? (isGuessed ? firstRow : undefined)
  // Each stage box may have a title of its own, and the heading once more.
  const isAgain = (cells: readonly string[]) => cells.filter(Boolean).join('\t') === heading?.filter(Boolean).join('\t')
  const inputs = heading ? rows.slice(rows.indexOf(heading)) : rows

  const listed = new Set(numbers === undefined ? [] : channelsOf(numbers))
  let last = 0
  const highest = Math.max(...[...listed].map((channel) => channel ?? 0))
  /**
   * "1O" behind 9: left out, its microphone would get neither its name nor its 48 V. Behind the last input only what reads
   * like the next number counts, since the monitors' list may stand there.
   */
  const mistyped = (cells: readonly string[], column: number): number | undefined => {
    const cell = cells[column] ?? ''
    const isNumber = asTyped(cell) === last + 1 || (last > 0 && last + 1 < highest && HAS_DIGIT.test(cell))
    return cells[names] && isNumber && !listed.has(last + 1) ? last + 1 : undefined
  }
  const isPowered = (cells: readonly string[] = []) => PHANTOM_HEADING.test(cells[powered ?? -1] ?? '')
  /** Another page may have its columns in another order. */
  let above = rows.slice(0, firstInput).find(isPowered)
  /** Beside ticks, a cross may say no. */
  const isTicked = powered !== undefined && cellsIn(powered).some((cell) => /^[✓✔☑✅]/u.test(cell))
  const asks = (cell = '') => ASKS.test(cell) && !(isTicked && /^x/i.test(cell))
  // Where most rows have nothing but a name, they are inputs.
  const hasFewTitles = body.filter(isTitle).length * 3 <= body.length
  const leftOut = isGuessed ? [label(firstRow)] : []
  const read = inputs.flatMap((cells, at): Input[] => {
    if (at > 0 && (isNumberHeading(cells) || isAgain(cells))) above = cells
    if (isAgain(cells)) return []
    if (names > 0 && !cells[names] && isTitle(cells) && cells.some(isName)) {
      const typed = readLine(cells.find(isName) ?? '')
      // Somebody has typed "17 Vox" below the table or between its rows, or "Vox" alone.
      const next = numbers === undefined ? undefined : firstOf(inputs.slice(at), (row) => channelIn(row, numbers))
      const isBelow = last > 0 && next === undefined
      const isNew = typed.channel !== undefined && !listed.has(typed.channel)
      if (isNew && (isBelow || (typed.channel ?? 0) < (next ?? 0))) return [typed]
      if (isNew || isBelow) leftOut.push(typed.name)
      return []
    }
    const input = readLine(
      cells[names] || detailIn(cells),
      numbers === undefined ? undefined : channelIn(cells, numbers),
    )
    // A tab too many or too few puts the pad's "yes" below "48V", and cells left out at the end look the same: such a row is
    // read as if it had no heading.
    const power = isPowered(above) && cells.length === above?.length ? powered : undefined
    const isMarked =
      power === undefined ? cells.some((cell) => MARK_CELL.test(cell) || MARKED_MODEL.test(cell)) : asks(cells[power])
    // A column filled down to its end also ticks the ribbon, whose note says "no 48V".
    const phantom = (input.phantom || isMarked) && !cells.some((cell) => REFUSAL.test(cell))
    // There, a "yes" may also ask for a stand.
    const hasNoHeading = inputs === rows || power !== powered
    const isBareYes = (cell: string, column: number) =>
      ASKS.test(cell) && (column === perhapsPowered || (hasNoHeading && column !== names && /^\D/.test(cell)))
    const answer =
      (power === undefined && (cells.find(isBareYes) ?? firstOf(cells, mentionIn))) ||
      cells[powered ?? -1] ||
      input.unclear
    const unclear = phantom || !answer || REFUSES.test(answer) ? undefined : answer
    if (numbers === undefined) {
      const socket = sockets === undefined ? undefined : asChannel(/\d+$/.exec(cells[sockets] ?? '')?.[0])
      const isPerhapsTitle = hasFewTitles && isTitle(cells)
      return [{ ...input, phantom, unclear, channel: input.channel ?? channelIn(cells, 0), socket, isPerhapsTitle }]
    }

    const channel = channelIn(cells, numbers) ?? mistyped(cells, numbers)
    // Titles and sums between the inputs, and perhaps an input.
    if (channel === undefined) {
      const name = cells[names] ?? ''
      if (isName(name)) leftOut.push(NUMBER_CELL.test(cells[numbers] ?? '') ? name : label(cells))
      return []
    }
    const until = untilIn(cells, numbers)
    last = until ?? channel
    return [{ name: input.name, phantom, unclear, channel, until }]
  })
  const lines = numbers === undefined ? read : read.sort((a, b) => byNumber(a.channel, b.channel))
  return { lines, leftOut }
}

/** "A1", "A 1", "Box 2", "SB1/4", "SB1 4". */
const SOCKET = /^(?:[a-z]|sb|box)? ?\d+$|^[a-z]*\d+[-/.: ]\d+$/i
const isAnswer = (cell: string) => ASKS.test(cell) || REFUSES.test(cell)
const isName = (cell: string) => cell !== '' && !MARK_ALONE.test(cell) && !NUMBER_CELL.test(cell)
const isWord = (cell = '') => isName(cell) && !isAnswer(cell)

const byNumber = (a = 0, b = 0) => a - b

function firstOf<Each, Found>(list: readonly Each[], find: (each: Each) => Found | undefined): Found | undefined {
  return list.map(find).find((found) => found !== undefined)
}
