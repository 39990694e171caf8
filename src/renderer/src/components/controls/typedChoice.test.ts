import { expect, test } from 'vitest'
import { typedAmong } from './typedChoice'

const SCENES = ['1. Open', '2. Storm', '3. Overture', '14. Duel', '25. FinaleLoaded', '30. Exit music', 'Soundcheck']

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
