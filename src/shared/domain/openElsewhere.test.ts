/*
 * Checks two ways in which a mix can still carry a microphone: through another strip that plays
 * the same input, or through a bus although the strip's own send is off. Each row is spread over a
 * base set of values and wins over it, so it names only what differs.
 */
import { expect, test } from 'vitest'
import { groupInMix, openInMix } from './openElsewhere'
import type { ParamValues } from './params'

/** The pastor's microphone, on a strip for the hall that is muted, and on one that only the stream takes. */
const SERVICE: ParamValues = {
  ...Object.fromEntries(['ch.2', 'ch.30'].map((strip) => [`${strip}/input.source.group`, 'LCL'])),
  ...{ 'ch.2/input.source.index': 2, 'ch.30/input.source.index': 2 },
  ...{ 'ch.2/mute': 1, 'ch.2/send.bus.2.on': 1, 'ch.2/send.bus.2.level': 0 },
  ...{ 'ch.30/fader': -144, 'ch.30/send.bus.2.on': 1, 'ch.30/send.bus.2.level': 0, 'ch.30/send.bus.2.mode': 'PRE' },
}

// In the base, ch.30 is down at -144 but reaches bus.2 because its send is PRE; as POST it is lost
// with the fader. A fader without a value doesn't count as down, so ch.2 is open as soon as its
// mute is 0.
test.each<[string, ParamValues, string | undefined]>([
  ['before the fader of another strip', {}, 'ch.30'],
  ['while its own send is off', { 'ch.2/mute': 0, 'ch.2/send.bus.2.on': 0 }, 'ch.30'],
  ['no more than through the strip itself', { 'ch.2/mute': 0 }, undefined],
  ['behind the fader of another strip, which is down', { 'ch.30/send.bus.2.mode': 'POST' }, undefined],
  ['in another mix only', { 'ch.30/fader': 0, 'ch.30/send.bus.2.on': 0, 'ch.30/send.main.1.on': 1 }, undefined],
  ['nowhere, since the mix is muted', { 'bus.2/mute': 1 }, undefined],
])('a mix still has a closed microphone %s', (_, changed, open) => {
  expect(openInMix({ ...SERVICE, ...changed }, 'ch.2', 'bus.2')).toBe(open)
})

/** A singer in the group of the choir, which the drummer has in his ears. */
const CHOIR: ParamValues = {
  ...{ 'ch.2/send.bus.9.on': 1, 'ch.2/send.bus.9.level': 0, 'ch.2/send.bus.2.on': 0, 'ch.2/send.bus.2.level': 0 },
  ...{ 'bus.9/send.bus.2.on': 1, 'bus.9/send.bus.2.level': 0 },
}

// The path runs from ch.2 over bus.9 to bus.2, and a mute on any of the three breaks it. With its
// own send on, ch.2 feeds the mix directly and no group is named.
test.each<[string, ParamValues, string | undefined]>([
  ['still has him through a group', {}, 'bus.9'],
  ['has him by his own send', { 'ch.2/send.bus.2.on': 1 }, undefined],
  ['has lost him with the group', { 'bus.9/mute': 1 }, undefined],
  ['has lost him with his microphone', { 'ch.2/mute': 1 }, undefined],
  ['has nobody while it is muted itself', { 'bus.2/mute': 1 }, undefined],
])('a mix %s', (_, changed, group) => {
  expect(groupInMix({ ...CHOIR, ...changed }, 'ch.2', 'bus.2')).toBe(group)
})
