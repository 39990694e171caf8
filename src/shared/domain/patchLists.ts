/** The longest source name that the console takes. */
export const PATCH_NAME_MAX = 16
export const PATCH_LIST_MAX_LINES = 64

export interface PatchLine {
  /** Empty leaves the name of that channel's source as it is. */
  name: string
  /** The input needs 48 V. */
  phantom: boolean
}

/** An input list of a festival or tour. Line N is what feeds channel N. */
export interface PatchList {
  id: string
  name: string
  notes?: string
  /** Wall clock, in ms since 1970. */
  createdAt: number
  updatedAt: number
  lines: PatchLine[]
}

export interface SavePatchListRequest {
  /** Absent for a new list. */
  id?: string
  name: string
  notes?: string
  lines: PatchLine[]
}

/** Pasted text as patch lines: an input a line, such as "3. Snare Top, 48V". */
export const parsePatchText = (text: string): PatchLine[] =>
  text
    .split(/\r?\n/)
    .map((line) => line.trim())
    .filter((line) => line !== '')
    .slice(0, PATCH_LIST_MAX_LINES)
    .map(parseLine)

const PHANTOM_MARK = /(?:^|[\s,;])(?:\+?48v|\+48|phantom)$/i
const MARK_BEHIND_NAME = /[\s,;]+(?:\+?48v|\+48|phantom)$/i
/** A spreadsheet may have more columns behind it, such as the stand. */
const PHANTOM_CELL = /\t *(?:\+?48v|\+48|phantom) *(?=\t)/i
const CHANNEL_NUMBER = /^[0-9]+\s*[.):\t-]?\s+/

function parseLine(row: string): PatchLine {
  const line = row.replace(PHANTOM_CELL, '')
  // The mark goes first: without it "48V" alone would lose its number, and a long name its phantom power.
  // A line out of a spreadsheet has tabs between its columns, and the console would get them with the name.
  const name = line.replace(MARK_BEHIND_NAME, '').replace(CHANNEL_NUMBER, '').replaceAll('\t', ' ').trim()
  return { name: name.slice(0, PATCH_NAME_MAX), phantom: line !== row || PHANTOM_MARK.test(line) }
}
