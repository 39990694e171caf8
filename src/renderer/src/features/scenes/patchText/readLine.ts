import type { PatchLine } from '../../../../../shared/domain/patchLists'
import { asChannel, lastOf, NUMBER, NUMBER_IN_NAME, NUMBERS } from './channelNumbers'
import { isOneOf, NAME_HEADINGS } from './headings'
import { MARK_ALONE, MARK_BEHIND_NAME, mentionIn } from './phantomMarks'
import type { Row } from './rows'

/** One input of a text, with the channels that the text gives it. */
export interface Input extends PatchLine {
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

/** An input alone in its line or cell. `listedAs` is the channel that another column gives: "57 Snare" and "909 L" are names. */
export function readLine(line: string, listedAs?: number): Input {
  // The mark goes first: without it "48V" alone would lose its number, and a long name its phantom power.
  const mark = MARK_BEHIND_NAME.exec(` ${line}`)
  const text = mark && !MARK_ALONE.test(line) ? ` ${line}`.slice(0, mark.index).trim() : line
  const numbers = NUMBERS.exec(text)
  const until = numbers ? lastOf(numbers) : undefined
  const number = until ? numbers : NUMBER.exec(text)
  const channel = asChannel((number ?? NUMBER_IN_NAME.exec(text))?.[1])
  const isNumbered = channel !== undefined && (listedAs ?? channel) === channel
  const phantom = mark !== null && mark[1] === undefined && !FOR_ALL.test(text)
  return {
    name: number && isNumbered ? text.slice(number[0].length) : text,
    phantom,
    channel,
    until,
    unclear: phantom ? undefined : mentionIn(line),
  }
}

/** Lines without columns. Copied alone out of a sheet, they may have brought their heading. */
export function readColumn([first = '', ...others]: Row): Input[] {
  const isHeaded = others.length > 0 && isOneOf(NAME_HEADINGS, first)
  const lines = isHeaded ? others : [first, ...others]
  const isNumbered = lines.filter((line) => readLine(line).channel !== undefined).length * 2 >= lines.length
  return lines.map((line, at) => {
    if (isNumbered) return readAmongNumbered(line)
    const input = readLine(line)
    // "12 String Gtr" among names.
    const isName = !input.until && input.channel !== at + 1
    return isName ? { ...readLine(line, 0), channel: undefined } : input
  })
}

/** "Condensers need 48V" is a remark, "Hat, 48V" an input. */
export function readAmongNumbered(line: string): Input {
  const input = readLine(line)
  const isRemark = input.channel === undefined && input.phantom && !/[,;][^,;]+$/.test(line)
  return isRemark ? { ...input, phantom: false, unclear: '48V' } : input
}

/** "All DI need 48V" is no input: its 48 V would power whatever comes next. */
const FOR_ALL = /^(?:alle?|tou(?:te)?s|tod[ao]s|tutt[ei])\b/i
