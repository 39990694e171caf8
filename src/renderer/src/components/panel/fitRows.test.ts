/*
 * Checks the number of rows chosen for a given width, mostly at the exact pixel where the answer
 * changes.
 */
import { expect, test } from 'vitest'
import type { FaceSection } from './face'
import { FIT_COLUMN, FIT_LIST_COLUMN, fitRows } from './fitRows'

const section = (count: number, rows?: number): FaceSection => ({
  title: `${count}`,
  controls: Array.from({ length: count }, (_, i) => ({ token: `${i}`, label: `${i}` })),
  ...(rows && { rows }),
})

/**
 * One row takes 12 columns of 116 and 4 margins of 26, which is 1496 pixels; two rows take 7
 * columns, which is 916.
 */
const four = [section(6, 3), section(4, 3), section(1, 3), section(1, 3)]
/**
 * The title is the number of controls, so this widens the section of four: 8 × 116 + 4 × 150 + 104
 * = 1632.
 */
const withList = ({ title }: FaceSection) => (title === '4' ? FIT_LIST_COLUMN : FIT_COLUMN)

test.each([
  ['all in one row', four, 1496, undefined, 1],
  ['a pixel less', four, 1495, undefined, 2],
  ['still two rows', four, 916, undefined, 2],
  ['too narrow for fewer rows than designed', four, 915, undefined, undefined],
  ['not measured yet', four, 0, undefined, undefined],
  ['a width that is no number', four, Number.NaN, undefined, undefined],
  ['a list needs more room', four, 1496, withList, 2],
  ['and gets it', four, 1632, withList, 1],
  ['a single column beside a single row', [section(5, 1), section(3)], 980, undefined, 1],
  ['nothing to gain', [section(5, 1)], 5000, undefined, undefined],
])('%s', (_name, sections, width, columnWidth, rows) => {
  expect(fitRows(sections, width, columnWidth)).toBe(rows)
})
