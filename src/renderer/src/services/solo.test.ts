/*
 * Runs the clearing of solos on the real console store with a fake computer behind it, and checks
 * both the counts given and what was sent.
 */
import { beforeEach, expect, test } from 'vitest'
import { useConsoleStore } from '../state/consoleStore'
import { clearSolo } from './solo'
import { installFakeApi } from './testing/fakeApi'
import { freshStores } from './testing/freshStores'

beforeEach(freshStores)

test('every solo is cleared in one write', async () => {
  const computer = installFakeApi()
  expect(await clearSolo()).toBe(0)
  // Three of these five count: 1 and true are on, while the text '1' and channel 41 are passed
  // over.
  useConsoleStore
    .getState()
    .hydrate(
      { 'dca.2/solo': 1, 'ch.3/solo': true, 'ch.4/solo': '1', 'ch.41/solo': true, 'ch.1/gate.sc.listen': 1 },
      undefined,
      false,
    )
  expect(await clearSolo()).toBe(3)
  expect(await clearSolo()).toBe(0)
  // A single call in all, so the runs that found nothing sent nothing. Keys go by path, then
  // strip, not in the order hydrated.
  expect(computer.calls('params.set')).toEqual([
    [
      [
        { key: 'ch.3/solo', value: false },
        { key: 'dca.2/solo', value: false },
        { key: 'ch.1/gate.sc.listen', value: false },
      ],
    ],
  ])
})
