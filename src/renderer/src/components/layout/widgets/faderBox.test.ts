/*
 * Checks the pixel layout of a fader widget for both orientations, then how many lines its caption
 * gets.
 */
import { expect, test } from 'vitest'
import { faderBox } from './faderBox'

const look = { orientation: 'vertical', showLabel: true, showScale: true, hasMeter: true, letters: 4 } as const

test('a fader fills its box beside the meter and the texts, and drops its scale when it gets narrow', () => {
  const large = faderBox({ width: 72, height: 288 }, { ...look, font: 12, cell: 24 })
  expect(large.length).toBeCloseTo(250.56)
  expect(large.breadth).toBeCloseTo(51.12)
  expect(large).toMatchObject({ meter: 10.8, showScale: true })
  // Here 36 less paddings of 4, meter of 6 and gap of 2 leaves 24, under the 40 a scale needs.
  expect(faderBox({ width: 36, height: 144 }, { ...look, font: 6, cell: 12 })).toMatchObject({
    breadth: 24,
    showScale: false,
  })
  // The side text is capped at ten fonts, 120, and split 72 to 48.
  const lying = faderBox({ width: 400, height: 96 }, { ...look, orientation: 'horizontal', font: 12, cell: 24 })
  expect(lying).toMatchObject({ caption: 72, readout: 48, breadth: 60 })
  expect(lying.length).toBeCloseTo(269.2)
})

test('a long caption gets more lines: “Backing Vox 1” and its sends would all read “Backing …”', () => {
  const lines = (orientation: 'vertical' | 'horizontal', height: number, letters: number) =>
    faderBox({ width: 400, height }, { ...look, orientation, letters, font: 12, cell: 24 }).captionLines
  expect(lines('horizontal', 72, 4)).toBe(1)
  // Thirteen letters need about 106 pixels but have 72; lines of 11.52 fit six times into 72.
  expect(lines('horizontal', 72, 13)).toBe(6)
  // As low as a fader can be.
  expect(lines('horizontal', 24, 13)).toBe(2)
})
