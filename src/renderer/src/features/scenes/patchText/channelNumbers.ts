import { PATCH_LIST_MAX_LINES } from '../../../../../shared/domain/patchLists'

export const asChannel = (digits: string | undefined): number | undefined => {
  const number = Number(digits)
  return number >= 1 && number <= PATCH_LIST_MAX_LINES ? number : undefined
}

/** "3", "Ch 03", "#3". */
const FIRST = '^(?:#|(?:ch(?:annel)?\\.?|kanal|input) ?)?(\\d+)[.):]?'
const UNTIL = '( ?[-/+&] ?)(\\d+)'
/** "2 x Vox" are two of them. */
const BEFORE_NAME = '(?:\\s*[.):-]?\\s+(?!x )|[.):]?$)'
/** A cell with the channel alone, or with a pair. */
export const NUMBER_CELL = new RegExp(`${FIRST}(?:${UNTIL})?[.):]?$`, 'i')
/** What stands before the name in a line: "3. Snare", "3-4 OH". */
export const NUMBER = new RegExp(FIRST + BEFORE_NAME, 'i')
export const NUMBERS = new RegExp(FIRST + UNTIL + BEFORE_NAME, 'i')
/** "3.Snare" keeps its name, but is the third input. */
export const NUMBER_IN_NAME = /^(\d+)[.):]\p{L}/u

/** "7/8" is a stereo pair, "21-24" a choir. "7 - 57 Snare" names a microphone. */
export function lastOf([, first, mark, last]: RegExpExecArray): number | undefined {
  const steps = Number(last) - Number(first)
  return steps === 1 || (steps > 1 && mark === '-') ? asChannel(last) : undefined
}

/**
 * Channels may stand in any order. Other numbers, such as those of stage boxes, begin again or stand here and there. One in
 * four may be a slip: the same as the one before it.
 */
export function isNumbering(numbers: readonly (number | undefined)[]): boolean {
  const given = numbers.filter((number) => number !== undefined)
  const different = given.filter((number, at) => number !== given[at - 1])
  const beginsAgain = new Set(different).size < different.length
  return given.length * 2 >= numbers.length && !beginsAgain && (given.length - different.length) * 4 <= given.length
}

export const byNumber = (a = 0, b = 0) => a - b
