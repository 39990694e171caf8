/*
 * Compares the whole icon table, order included, with a list of number runs, then looks up a few
 * icons.
 */
import { expect, test } from 'vitest'
import { WING_ICONS, wingIcon } from './icons'

test('the numbers are the console’s own', () => {
  const runs = [
    [0, 14],
    [100, 114],
    [200, 224],
    [300, 319],
    [400, 409],
    [500, 524],
    [600, 614],
  ] as const
  // Both ends belong to a run: 0 to 14 gives 15 numbers.
  const ids = runs.flatMap(([from, to]) => Array.from({ length: to - from + 1 }, (_, i) => from + i))
  expect(WING_ICONS.map((icon) => icon.id)).toEqual(ids)
  expect([0, 112, 224, 614, 15].map((id) => wingIcon(id)?.name)).toEqual([
    'No icon',
    'Choir',
    'Claps',
    'Rack / outboard',
    undefined,
  ])
})
