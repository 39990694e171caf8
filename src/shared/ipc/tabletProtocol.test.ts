/*
 * Pins down the bytes of a meter frame and the name that is kept for a new tablet.
 */
import { expect, test } from 'vitest'
import { cleanDeviceName, decodeMeterFrame, encodeMeterFrame } from './tabletProtocol'

test('a meter frame crosses the network as its header and its values', () => {
  const bytes = encodeMeterFrame(3, 7, Float32Array.of(-10, -20.5))
  // Little-endian throughout: 03000000 is version 3, 07000000 is number 7, and 000020c1 is -10 as
  // a 32-bit float.
  expect(Buffer.from(bytes).toString('hex')).toBe('0300000007000000000020c10000a4c1')
  expect(decodeMeterFrame(bytes)).toEqual({
    type: 'frame',
    layoutVersion: 3,
    seq: 7,
    values: Float32Array.of(-10, -20.5),
  })
  // A header alone is a valid frame without values.
  expect(decodeMeterFrame(bytes.slice(0, 8))?.values).toHaveLength(0)
  // 7 bytes are less than a header, and 9 don't divide into whole floats.
  expect([7, 9].map((length) => decodeMeterFrame(bytes.slice(0, length)))).toEqual([undefined, undefined])
})

// Control characters are removed, not replaced, so the tab in the third name leaves no space.
test.each([
  [42, 'Tablet'],
  ['\u0007 \t ', 'Tablet'],
  ['\n Stage\tiPad \u007f', 'StageiPad'],
  ['x'.repeat(50), 'x'.repeat(40)],
])('a tablet that calls itself %j is kept as %j', (name, kept) => {
  expect(cleanDeviceName(name)).toBe(kept)
})
