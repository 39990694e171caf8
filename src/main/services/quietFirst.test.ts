/*
 * Checks which part of the result each change lands in, and the order inside a part where that
 * matters. Both tests feed `quietFirst` a list of changes and a lookup of the values held before,
 * since the same change sorts differently depending on what the console holds.
 */
import { expect, test } from 'vitest'
import type { ParamChange, ParamKey, ParamValue } from '../../shared/domain/params'
import { quietFirst } from './quietFirst'

test('a channel opens only after its EQ, gain and input have changed', () => {
  const song: [
    ParamKey,
    before: ParamValue | undefined,
    after: ParamValue,
    when: keyof ReturnType<typeof quietFirst>,
  ][] = [
    ['ch.1/fader', -20, 0, 'louder'],
    ['ch.1/input.source.index', 1, 2, 'others'],
    ['ch.2/fader', 0, -20, 'quieter'],
    ['ch.2/mute', false, true, 'quieter'],
    ['ch.3/mute', true, false, 'louder'],
    ['ch.3/eq.band.low.gain', 6, -6, 'others'],
    ['ch.3/preamp.phantom', false, true, 'preamps'],
    ['ch.4/fader', -5, -5, 'others'],
    ['ch.4/send.bus.1.on', false, true, 'louder'],
    ['ch.4/send.bus.1.level', -5, -10, 'quieter'],
    ['ch.5/fader', undefined, -30, 'louder'],
    ['mgrp.1/mute', 1, 0, 'louder'],
    ['ch.6/tags', '#D1', '', 'quieter'],
    ['dca.1/fader', 0, -144, 'quieter'],
    ['ch.7/tags', '#D1,#D2', '', 'others'],
    ['ch.8/tags', '', '#D1', 'others'],
    ['dca.2/fader', -10, -20, 'quieter'],
  ]
  // ch.5's fader maps to undefined, as an unknown value would, and its change to -30 still counts
  // as louder.
  const before = new Map(song.map(([key, held]) => [key, held]))
  const sorted = quietFirst(
    song.map(([key, , value]) => ({ key, value })),
    (key) => before.get(key),
  )
  const when = Object.entries(sorted).flatMap(([part, changes]) => changes.map(({ key }: ParamChange) => [key, part]))
  // The comparison by part below loses order. ch.6 leaves only DCA 1, held at 0, so it must go
  // before that falls to -144; ch.7 also leaves DCA 2, held at -10, and stays in others.
  expect(sorted.quieter[0]?.key).toBe('ch.6/tags')
  expect(Object.fromEntries(when)).toEqual(Object.fromEntries(song.map(([key, , , part]) => [key, part])))
})

test.each([
  ['goes to its alt source', false, ['in.A.13/preamp.gain', 'ch.2/input.altSource.on', 'ch.2/preamp.gain']],
  ['comes back from it', true, ['ch.2/preamp.gain', 'ch.2/input.altSource.on', 'in.A.13/preamp.gain']],
])('a channel that %s plays neither microphone with a wrong gain', (_, isAlt, order) => {
  const held = new Map<ParamKey, ParamValue>([
    ['ch.2/input.altSource.group', 'A'],
    ['ch.2/input.altSource.index', 13],
    ['ch.2/input.altSource.on', isAlt],
  ])
  // Both cases pass the same order, so only the held switch decides: when off, ch.2 is heard and
  // in.A.13 may change first; when on, the reverse.
  const changes: ParamChange[] = [
    { key: 'ch.2/input.altSource.on', value: !isAlt },
    { key: 'ch.2/preamp.gain', value: 20 },
    { key: 'in.A.13/preamp.gain', value: 30 },
  ]
  expect(quietFirst(changes, (key) => held.get(key)).preamps.map(({ key }) => key)).toEqual(order)
})
