/*
 * Checks the wording of the note against a fake API: two layouts take the plural, one takes the
 * singular, and a profile is mentioned only where the answer names one.
 */
import { expect, test } from 'vitest'
import { ok } from '../../../../shared/ipc/results'
import { installFakeApi } from '../../services/testing/fakeApi'
import { layoutButtonsNote } from './layoutButtonsNote'

test('layouts with a button for a scene are named, with the profile of those that aren’t at hand', async () => {
  const found = [{ layouts: ['Sunday', 'Choir'] }, { profile: 'Youth', layouts: ['Band'] }]
  installFakeApi({ profiles: { getLayoutsWith: async () => ok(found) } })
  expect(await layoutButtonsNote('service')).toBe(
    ' The layouts “Sunday” and “Choir” have buttons for it. The layout “Band” of the profile “Youth” has a button for it.',
  )
})
