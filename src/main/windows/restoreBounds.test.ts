/*
 * Runs restoreBounds over a table of saved windows and screen layouts, from a window that only
 * needs moving to one that no longer has a screen.
 */
import { expect, test } from 'vitest'
import { type Rect, restoreBounds } from './restoreBounds'

const rect = (x: number, y: number, width: number, height: number): Rect => ({ x, y, width, height })

const laptop = rect(0, 25, 1512, 920)
/**
 * Begins at x 1512, exactly where the laptop's area ends.
 */
const besideIt = rect(1512, 0, 2560, 1415)
const min = { width: 1024, height: 640 }

// In the first row 612 × 645 of 1100 × 700 pixels are in view, just over half, so the window moves
// to x = 1512 − 1100 = 412 and y = 25 + 920 − 700 = 245. With a third on each of two screens,
// neither reaches half: shares are not added up.
test.each<[string, Rect, Rect[], Rect | undefined]>([
  ['past the edge: pulled back', rect(900, 300, 1100, 700), [laptop], rect(412, 245, 1100, 700)],
  ['larger than the screen: cut', rect(-200, 25, 2000, 1200), [laptop], rect(0, 25, 1512, 920)],
  ['on a second screen: as it was', rect(1700, 100, 1400, 900), [laptop, besideIt], rect(1700, 100, 1400, 900)],
  ['its screen has gone: nowhere', rect(1700, 100, 1400, 900), [laptop], undefined],
  ['exactly half of it in view', rect(-600, 25, 1200, 800), [laptop], rect(0, 25, 1200, 800)],
  [
    'a third on each of two screens',
    rect(1012, 0, 1024, 640),
    [rect(0, 0, 1353, 900), rect(1695, 0, 900, 900)],
    undefined,
  ],
  ['smaller than allowed', rect(100, 100, 500, 300), [laptop], rect(100, 100, 1024, 640)],
  ['a screen below the smallest size: all of it', rect(0, 0, 800, 600), [rect(0, 0, 800, 600)], rect(0, 0, 800, 600)],
])('%s', (_, saved, workAreas, expected) => {
  expect(restoreBounds(saved, workAreas, min)).toEqual(expected)
})
