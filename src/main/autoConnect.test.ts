/*
 * Checks case by case which saved console is chosen at the start, with small numbers in the place
 * of times.
 */
import { expect, test } from 'vitest'
import { createDefaultProfile } from '../shared/defaults/profile'
import type { SavedConnection } from '../shared/schemas/profile'
import { planAutoConnection } from './autoConnect'

const saved = (host: string, more: Partial<SavedConnection> = {}): SavedConnection => ({
  id: host,
  name: host,
  host,
  port: 2223,
  autoConnect: false,
  ...more,
})
const flagged = { autoConnect: true }
const used = (lastConnectedAt: number) => ({ lastConnectedAt })

// Each row holds a title, the saved connections, autoConnectLast and the expected host. In the
// first, 'c' was used last, at 3, but isn't flagged; of the flagged ones 'b' with 2 beats 'a' with
// 1.
test.each<[string, SavedConnection[], boolean, string | undefined]>([
  [
    'the most recent of the flagged',
    [saved('a', { ...flagged, ...used(1) }), saved('b', { ...flagged, ...used(2) }), saved('c', used(3))],
    true,
    'b',
  ],
  ['none flagged: the last one used', [saved('a', used(1)), saved('b', used(2))], true, 'b'],
  ['none ever used: the first one saved', [saved('a'), saved('b')], true, 'a'],
  ['none flagged, and the last one is not wanted', [saved('a', used(1))], false, undefined],
  ['none saved', [], true, undefined],
])('%s', (_, connections, autoConnectLast, host) => {
  const { preferences } = createDefaultProfile('id', 'Show', 0)
  const plan = planAutoConnection({ connections, preferences: { ...preferences, autoConnectLast } })
  // Without an expected host the right side is undefined, just like the target of a missing plan.
  expect(plan?.target).toEqual(host && { host, port: 2223 })
})
