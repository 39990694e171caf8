/*
 * Checks the fader's arithmetic without a page: drags go through the pull functions and `capDb`,
 * keys through `keyedDb`.
 */
import { expect, test } from 'vitest'
import { dbToFaderPos } from '../../../../shared/utils/faderLaw'
import { beginPull, continuePull, pulledPosition } from '../gestures/pull'
import { capDb, keyedDb } from './faderMoves'

const TRAVEL_PX = 300

/** Presses at `db` and moves the pointer to each place in turn, in px above the press. */
function drag(db: number, ...moves: readonly { upPx: number; ratio?: number; travelPx?: number }[]): number {
  let pull = beginPull(dbToFaderPos(db), 0, 1)
  let shown = db
  for (const { upPx, ratio = 1, travelPx = TRAVEL_PX } of moves) {
    // Each move continues the pull before it, so a new ratio or travel counts from where the cap
    // then is.
    pull = continuePull(pull, upPx, ratio, travelPx)
    shown = capDb(pulledPosition(pull, travelPx))
  }
  return shown
}

test.each([
  ['a tenth of the travel up from 0 dB', 0, [{ upPx: 30 }], 4],
  ['the same finely', 0, [{ upPx: 30, ratio: 0.25 }], 1],
  ['past the top and back to the press', 0, [{ upPx: 400 }, { upPx: 0 }], 0],
  ['to the bottom, which is off', -20, [{ upPx: -200 }], -144],
  ['just off the bottom', -144, [{ upPx: 1 }], -88.4],
  ['fine from half way: on from there, not back', 0, [{ upPx: 30 }, { upPx: 60, ratio: 0.25 }], 5],
  ['coarse again after that', 0, [{ upPx: 30 }, { upPx: 60, ratio: 0.25 }, { upPx: 90 }], 9],
  ['on a fader that grows under the finger: on from there', 0, [{ upPx: 30 }, { upPx: 90, travelPx: 600 }], 8],
])('a drag %s', (_, db, moves, expected) => {
  // `toBe` tells -0 from 0, so a level of -0 would fail.
  expect(drag(db, ...moves)).toBe(expected)
})

// Rounding follows the step: -20.3700012 + 0.1 gives -20.3. Out of silence, ArrowUp from -144 aims
// at -143 and is raised to -89, while PageUp from -90 reaches -84 unaided.
test.each([
  ['ArrowUp', -20, false, -19],
  ['ArrowLeft', -20, true, -20.1],
  ['ArrowRight', -20.370_001_2, true, -20.3],
  ['ArrowUp', 9.6, false, 10],
  ['PageDown', 0, false, -6],
  ['Home', -40, false, 10],
  ['End', -40, false, -144],
  ['0', -40, false, 0],
  ['ArrowUp', -144, false, -89],
  ['PageUp', -144, false, -89],
  ['ArrowUp', -90, true, -89],
  ['PageUp', -90, false, -84],
  ['ArrowDown', -89, false, -90],
  ['x', -20, false, undefined],
])('%s at %d dB (fine %s) gives %s', (key, db, fine, expected) => {
  expect(keyedDb(key, db, fine)).toBe(expected)
})
