/*
 * Runs bestFirst over one list of labels and checks which label leads and that groups are not
 * split. An empty text ranks all labels alike, so the first one stays first.
 */
import { expect, test } from 'vitest'
import { bestFirst } from './bestFirst'

const STRIPS = [
  'CH 1 · Choir L',
  'CH 2 · Choir R',
  'CH 3',
  'CH 4 · Vox 10',
  'CH 5 · Vox 1',
  'BUS 1 · Wedge 3',
  'BUS 2 · Choir',
]

test.each([
  ['Choir R', 'CH 2 · Choir R'],
  ['choir', 'BUS 2 · Choir'],
  ['vox 1', 'CH 5 · Vox 1'],
  ['3', 'CH 3'],
  ['bus 1', 'BUS 1 · Wedge 3'],
  ['', 'CH 1 · Choir L'],
])('of all that may be meant by "%s", %s comes first, and its group stays whole', (typed, first) => {
  const groupOf = (strip: string) => strip.slice(0, 2)
  const found = bestFirst(STRIPS, typed, String, groupOf)
  expect(found[0]).toBe(first)
  // Counts the places where the group changes: CH and BU give 2 when whole, and a split group
  // would give at least 3.
  expect(found.map(groupOf).filter((group, at, all) => group !== all[at - 1])).toHaveLength(2)
})
