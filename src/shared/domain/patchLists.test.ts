/*
 * Runs pasted lines through the parser and compares names and 48 V.
 */
import { expect, test } from 'vitest'
import { parsePatchText } from './patchLists'

// The mark comes off before the cut to 16 characters, so a long name keeps its 48 V. "SM48V" has
// no separator before it and stays a name.
test.each([
  ['1 Kick In, 48V', 'Kick In', true],
  ['2. Kick Out', 'Kick Out', false],
  ['3\tSnare Top', 'Snare Top', false],
  ['4) Overhead L +48', 'Overhead L', true],
  ['5 Overhead R +48V', 'Overhead R', true],
  ['TrackL/Click\t48V', 'TrackL/Click', true],
  ['6\tHat\tKM 184\t48V', 'Hat KM 184', true],
  ['7\tRide\tC451\t48V\tboom', 'Ride C451 boom', true],
  ['A name that is far too long, Phantom', 'A name that is f', true],
  ['48V', '48V', true],
  ['SM48V', 'SM48V', false],
  ['10-Kick', '10-Kick', false],
])('%j', (line, name, phantom) => {
  expect(parsePatchText(line)).toEqual([{ name, phantom }])
})

test('empty lines count for nothing, and a list ends at 64 lines', () => {
  // If blank lines counted, Input 32 would be the last within 64.
  const lines = parsePatchText(Array.from({ length: 65 }, (_, i) => `Input ${i + 1}`).join('\r\n\r\n'))
  expect(lines).toHaveLength(64)
  expect(lines[63]?.name).toBe('Input 64')
})
