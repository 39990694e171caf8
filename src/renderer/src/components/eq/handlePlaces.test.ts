/*
 * Checks that crowded handles step aside in band order.
 */
import { expect, test } from 'vitest'
import type { EqGraphBand } from './eqBand'
import { eqPlot } from './eqPlot'
import { handlePlaces } from './handlePlaces'

test('bands at the same frequency and gain keep a handle each', () => {
  const band = (freq: number): EqGraphBand => ({
    ...{ type: 'peak', freq, gain: 0, q: 1, id: '', label: '', name: '', active: true, color: '' },
  })
  const places = handlePlaces([band(200), band(200), band(205), band(1000)], eqPlot(640, 280, 15))
  // Gain 0 lies exactly on the middle, not below it, so steps go down: 26, then 52 past both
  // earlier handles.
  expect(places.map(({ asidePx }) => asidePx)).toEqual([0, 26, 52, 0])
})
