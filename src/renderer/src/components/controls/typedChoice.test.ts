/*
 * Checks which choice typed text leads to, comparing the choice itself, so that no match shows as
 * undefined.
 */
import { expect, test } from 'vitest'
import { typedAmong } from './typedChoice'

const SCENES = ['1. Open', '2. Storm', '3. Overture', '14. Duel', '25. Finale\nLoaded', '30. Exit music', 'Soundcheck']

// "x" misses "Exit" because text is only found where a word begins.
test.each([
  ['3', '3. Overture'],
  ['3 Ov', '3. Overture'],
  ['30', '30. Exit music'],
  ['1', '1. Open'],
  ['14', '14. Duel'],
  ['ov', '3. Overture'],
  ['so', 'Soundcheck'],
  ['x', undefined],
])('"%s" typed in a list finds %s', (typed, scene) => {
  expect(SCENES[typedAmong(SCENES, typed)]).toBe(scene)
})

/**
 * A cue's own number, leading zeros dropped, goes before its place in the list; no cue is called
 * 5, so the fifth choice is found.
 */
const INSERTED = ['1. Preset', '2. 01 Open', '3. 2', '4. 2.5 Duel', '5. 3\nLoaded', '6. 4 Hands']

test.each([
  ['1', '2. 01 Open'],
  ['2', '3. 2'],
  ['2.5', '4. 2.5 Duel'],
  ['3', '5. 3\nLoaded'],
  ['5', '5. 3\nLoaded'],
])('"%s" typed in a show whose cues have numbers of their own finds %s', (typed, scene) => {
  expect(INSERTED[typedAmong(INSERTED, typed)]).toBe(scene)
})
