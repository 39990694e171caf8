/*
 * Plays short finger paths through readMovement for a control that travels along x, on a page that
 * never scrolls, and checks only the last reading.
 */
import { expect, test } from 'vitest'
import { readMovement } from './readMovement'

test.each<[string, [x: number, y: number, ms?: number][], 'x' | 'swipe']>([
  ['along the travel', [[9, 2]], 'x'],
  [
    'along it after a crooked start',
    [
      [1, 3],
      [12, 6],
    ],
    'x',
  ],
  ['along it, quickly and aslant', [[40, 25]], 'x'],
  [
    'along it after it has rested and drifted',
    [
      [0, 5, 300],
      [12, 7, 320],
    ],
    'x',
  ],
  ['across', [[2, 9]], 'swipe'],
  [
    'across, and then along it',
    [
      [0, 5],
      [12, 7],
    ],
    'swipe',
  ],
])('a finger that goes %s', (_, places, expected) => {
  let before = { x: 0, y: 0 }
  // At the default 50 ms a finger is still quick; 300 ms is past REST_MS, so its whole way from
  // the press counts.
  const read = places.map(([x, y, ms = 50]) => {
    const meaning = readMovement({ x, y, before, ms }, 'x', () => false)
    before = { x, y }
    return meaning
  })
  expect(read.at(-1)).toBe(expected)
})
