/*
 * Checks the reading with six printed points over 0 to 10, which puts neighbouring points 2 apart.
 */
import { expect, test } from 'vitest'
import { knobHz } from './knobHz'

// Position 5 is place 2.5, halfway from 120 to 200: 120 × √(200 / 120) = 154.92.
test('a knob reads as the frequency printed at its place, and evenly in octaves between two', () => {
  const points = [33, 73, 120, 200, 300, 440]
  const read = [-1, 0, 5, 6, 10, 11].map((value) => knobHz(value, 0, 10, points))
  for (const [i, hz] of [33, 33, 154.92, 200, 440, 440].entries()) expect(read[i]).toBeCloseTo(hz, 2)
  expect([knobHz(5, 0, 10, []), knobHz(5, 0, 10, [80]), knobHz(5, 10, 10, points)]).toEqual([0, 80, 33])
})
