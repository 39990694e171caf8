/*
 * Sends sample answers through the packing of their channel and through JSON text, then compares
 * what arrives with what went in. Both are compared as text, because that also shows the order of
 * keys and fields, which a deep comparison would pass over.
 */
import { expect, test } from 'vitest'
import { IPC_CHANNELS } from './operations'
import { PACKINGS } from './packedAnswers'

const fader = {
  type: 'float',
  range: { min: -144, max: 10, step: 0.1, scale: 'fader' },
  syncPriority: 0,
  snapshot: true,
}
const solo = { type: 'bool', syncPriority: 0, snapshot: false }

test.each([
  [
    IPC_CHANNELS.getDescriptors,
    [
      { key: 'ch.1/fader', ...fader },
      { key: 'ch.1/solo', ...solo },
      { key: 'ch.2/fader', ...fader },
      { key: 'ch.2/solo', ...solo },
      // The same path, but less of it.
      { key: 'mtx.1/fader', ...fader, unit: 'dB' },
      { key: 'mtx.2/fader', ...fader },
      // A model's parameters come later than the rest of their strip.
      { key: 'ch.1/eq.model', ...solo, type: 'enum', enumValues: ['STD', 'SOUL'], readOnly: true },
    ],
  ],
  [IPC_CHANNELS.getDescriptors, []],
  [
    IPC_CHANNELS.getSnapshot,
    { fromCache: true, values: { 'ch.2/name': 'Ann\n"A"', 'ch.1/name': '', 'ch.1/mute': false, 'ch.2/fader': -144 } },
  ],
  [IPC_CHANNELS.getSnapshot, { fromCache: false, values: {} }],
])('a tablet reads what %s answers as the computer said it, in the same order', (channel, answer) => {
  // A channel without a packing leaves `arrived` undefined, which equals no text, so a packing
  // dropped from the map fails here too.
  const packing = PACKINGS.get(channel)
  const arrived = packing?.unpack(JSON.parse(JSON.stringify(packing.pack(answer))))
  expect(JSON.stringify(arrived)).toBe(JSON.stringify(answer))
})
