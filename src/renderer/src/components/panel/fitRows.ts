import type { FaceSection } from './face'

/** The room of one column of knobs or switches, in pixels. */
export const FIT_COLUMN = 116
/** The room of one column that holds a list. */
export const FIT_LIST_COLUMN = 150
/** The inner margin of one section. */
const FIT_SECTION = 26

/**
 * How many controls to stack in a column so that a wide panel spreads sideways and stays on the screen.
 * Nothing where it has to stand as designed: no panel gets higher than that.
 */
export function fitRows(
  sections: readonly FaceSection[],
  width: number,
  columnWidth: (section: FaceSection) => number = () => FIT_COLUMN,
): number | undefined {
  const tallest = Math.max(1, ...sections.map(designedRows))
  for (let rows = 1; rows < tallest; rows++) {
    let needed = 0
    for (const section of sections) {
      const columns = Math.ceil(section.controls.length / Math.min(rows, designedRows(section)))
      needed += columns * columnWidth(section) + FIT_SECTION
    }
    if (needed <= width) return rows
  }
  return undefined
}

const designedRows = ({ rows, controls }: FaceSection) => Math.max(1, Math.min(rows ?? Infinity, controls.length))
