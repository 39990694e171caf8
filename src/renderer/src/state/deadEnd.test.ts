/*
 * Lays small sets of changes over one open strip and checks which closed mix is named as the
 * reason that nobody hears it, or which mixes still have it. Later spreads win, so a row states
 * only what differs from the base.
 */
import { expect, test } from 'vitest'
import type { ParamValues } from '../../../shared/domain/params'
import { deadEnd, leftIn } from './deadEnd'

const OPEN: ParamValues = {
  'ch.1/fader': -5,
  'ch.1/input.source.group': 'LCL',
  'ch.1/send.main.1.on': true,
  'ch.1/send.main.1.level': 0,
  'main.1/fader': 0,
}
const MUTED = { 'main.1/mute': true }
/** A drum that goes there by its group. */
const DRUM = {
  ...{ 'ch.1/send.main.1.on': false, 'ch.1/send.bus.5.on': 1, 'ch.1/send.bus.5.level': 0 },
  ...{ 'bus.5/send.main.1.on': 1, 'bus.5/send.main.1.level': 0 },
}
/**
 * The direct send to main.1 stays on beside this one, so the strip has two ways out.
 */
const SECOND_MAIN = { 'ch.1/send.main.2.on': 1, 'ch.1/send.main.2.level': 0 }
/**
 * Taken off the main, so the matrix is the only way out that the strip has left.
 */
const STREAM = { 'ch.1/send.main.1.on': false, 'ch.1/send.mtx.2.on': 1, 'ch.1/send.mtx.2.level': 0 }

// The strip's own mute is checked first, so the last row gives undefined although its main is
// muted, too. A muted bus is named where it was the only way out, but not where a matrix still
// plays: the strip is then meant for the stream.
test.each<[string, ParamValues, string | undefined]>([
  ['an open strip', {}, undefined],
  ['one without a source', { 'ch.1/input.source.group': 'OFF' }, 'noSource'],
  ['one whose main is muted', MUTED, 'main.1'],
  ['one whose main is down', { 'main.1/fader': -144 }, 'main.1'],
  ['a drum', DRUM, undefined],
  ['one whose main is muted behind its group', { ...DRUM, ...MUTED }, 'main.1'],
  ['one whose group is muted', { ...DRUM, 'bus.5/mute': true }, 'bus.5'],
  [
    'one whose group has another main, too',
    { ...DRUM, ...MUTED, 'bus.5/send.main.2.on': 1, 'bus.5/send.main.2.level': 0 },
    'main.1',
  ],
  ['one for a stream whose matrix is muted', { ...STREAM, 'mtx.2/mute': 1 }, 'mtx.2'],
  ['one for a stream whose reverb is muted', { ...STREAM, ...DRUM, 'bus.5/mute': 1 }, undefined],
  ['one whose main is muted while the stream’s goes on', { ...MUTED, ...SECOND_MAIN }, 'main.1'],
  ['one whose subs are muted', { ...SECOND_MAIN, 'main.2/mute': true }, undefined],
  ['one that is muted itself', { ...MUTED, 'ch.1/mute': true }, undefined],
])('%s is told apart from one that nobody hears: %j', (_, values, expected) => {
  expect(deadEnd({ ...OPEN, ...values }, 'ch.1')).toBe(expected)
})

// A matrix falls silent with a main only if nothing else reaches it. The send before the fader
// still delivers at -144, and a direct send from ch.1 keeps the matrix fed though the main is
// muted.
test.each<[string, ParamValues, string | undefined]>([
  ['gets an open main', {}, undefined],
  ['gets a main that is muted', MUTED, 'main.1'],
  ['gets a main before its fader, which is down', { 'main.1/fader': -144, 'main.1/send.mtx.1.pre': 1 }, undefined],
  ['gets a speaker as well', { ...MUTED, 'ch.1/send.mtx.1.on': 1, 'ch.1/send.mtx.1.level': 0 }, undefined],
])('a matrix that %s', (_, values, expected) => {
  const fed = { 'mtx.1/fader': 0, 'main.1/send.mtx.1.on': 1, 'main.1/send.mtx.1.level': 0 }
  expect(deadEnd({ ...OPEN, ...fed, ...values }, 'mtx.1')).toBe(expected)
})

// Bus 5 is muted, so it no longer has the strip. Bus 7 is open but leads to main.1, which rules it
// out even while that main is muted. Bus 6 has no send to a main and is the one left.
test('a speaker whose group is muted is still on the stream, but not in the reverb', () => {
  const sends = ['ch.1/send.bus.6', 'ch.1/send.bus.7', 'bus.7/send.main.1']
  const sent = Object.fromEntries(
    sends.flatMap((send) => [
      [`${send}.on`, 1],
      [`${send}.level`, 0],
    ]),
  )
  const values = {
    ...OPEN,
    ...DRUM,
    ...sent,
    'bus.5/mute': true,
    'main.1/mute': true,
    'bus.6/fader': 0,
    'bus.7/fader': 0,
  }
  expect(leftIn(values, 'ch.1')).toEqual(['bus.6'])
})
