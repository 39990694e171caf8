/*
 * Checks where a strip is still heard against what its fader says, using plain value maps in place
 * of the store. The large table lays a few changed keys over one base console, in which ch.1 is
 * down but feeds bus.2 from before its fader, and asks playsOnlyIn for ch.1. The tests after it
 * use small maps of their own, for a console that is not fully read and for the mains and matrices
 * behind a mix.
 */
import { expect, test } from 'vitest'
import { sendKeys } from '../../../shared/domain/outlets'
import type { ParamValues } from '../../../shared/domain/params'
import { hallsBehind, mainsInto, playsOnlyIn } from './playsOnlyIn'

/**
 * The send to main.1 has no mode and falls silent with the fader, while the one to bus.2 is PRE
 * and goes on. The tags put ch.1 in DCA 1 and mute group 1, which the cases on groups depend on.
 */
const SENT: ParamValues = {
  'ch.1/tags': '#D1,#M1',
  'ch.1/fader': -144,
  'ch.1/send.bus.2.on': true,
  'ch.1/send.bus.2.mode': 'PRE',
  'ch.1/send.bus.2.level': 0,
  'ch.1/send.main.1.on': true,
  'ch.1/send.main.1.level': 0,
  'bus.2/fader': 0,
  'dca.1/fader': 0,
}
/**
 * A send that is on at 0 dB, with no mode, so it follows the fader of the strip it leaves. Cases
 * that need it before the fader add that key themselves.
 */
const feeds = (from: string, to: string): ParamValues => ({
  [`${from}/send.${to}.on`]: 1,
  [`${from}/send.${to}.level`]: 0,
})
/**
 * The bus is silent itself, yet its send to the matrix is taken before the fader, so the outlet is
 * mtx.1 and not bus.2.
 */
const BUS_DOWN = { 'bus.2/fader': -144, ...feeds('bus.2', 'mtx.1'), 'bus.2/send.mtx.1.pre': 1 }
/**
 * ch.9 takes bus.2 as its source and sends it to main.1, so what reaches bus.2 ends up in the
 * hall. The index counts legs: 4 belongs to bus 2, not to bus 4.
 */
const PLAYED = {
  'ch.9/fader': 0,
  'ch.9/input.source.group': 'BUS',
  'ch.9/input.source.index': 4, // its right leg
  ...feeds('ch.9', 'main.1'),
}
const UP = { 'ch.1/fader': -5 }
/**
 * The key is set to false and not left out, because isRead asks whether it is present. Without it
 * the strip would count as not yet read and the result would be undefined.
 */
const OFF_MAIN = { ...UP, 'ch.1/send.main.1.on': false }
/**
 * Both channels take local input 2 and ch.9 is up. It has no send keys here, and what is absent
 * doesn't count as off: a case below has to switch its main send off explicitly to make it count
 * as sent nowhere.
 */
const TWIN: ParamValues = {
  'ch.9/fader': 0,
  ...Object.fromEntries(['ch.1', 'ch.9'].map((strip) => [`${strip}/input.source.group`, 'LCL'])),
  'ch.1/input.source.index': 2,
  'ch.9/input.source.index': 2,
}
/** Channel 9 plays what is taken from channel 1. */
const TAPPED: ParamValues = {
  ...{ 'ch.9/fader': 0, 'ch.9/input.source.group': 'USR', 'ch.9/input.source.index': 3, ...feeds('ch.9', 'main.1') },
  ...{ 'in.USR.3/user.group': 'CH', 'in.USR.3/user.index': 1 },
}
/**
 * The fader of ch.1 is still at -144 from the base, but the mute decides: playsOnlyIn then looks
 * for another open strip and ignores the PRE send to bus.2.
 */
const MUTED = { ...TWIN, 'ch.1/mute': true }

test.each<[string, ParamValues, string[] | undefined]>([
  ['a strip that is down', {}, ['bus.2']],
  ['one whose mix is in the foyer, too', feeds('bus.2', 'mtx.1'), ['bus.2', 'mtx.1']],
  ['one whose mix is in the hall', { 'bus.2/send.main.1.on': 1, 'bus.2/send.main.1.level': 0 }, ['main.1']],
  ['one whose mix a channel plays in the hall', PLAYED, ['main.1']],
  ['one whose mix a channel plays to nobody', { ...PLAYED, 'ch.9/mute': true }, ['bus.2']],
  [
    'one whose mix a channel would play but for its alt source',
    { ...PLAYED, 'ch.9/input.altSource.on': true },
    ['bus.2'],
  ],
  ['one that a channel plays from before its fader', { ...TAPPED, 'in.USR.3/user.tap': 'PRE' }, ['main.1']],
  ['one that a channel plays from behind its fader', TAPPED, ['bus.2']],
  ['one that is down without a source', { 'ch.1/input.source.group': 'OFF' }, undefined],
  ['one that is up', UP, undefined],
  ['one whose DCA is down', { 'ch.1/fader': 0, 'dca.1/fader': -144 }, ['bus.2']],
  ['a muted one', { 'ch.1/mute': true }, undefined],
  ['one in a muted group', { 'mgrp.1/mute': true }, undefined],
  ['a send behind the fader', { 'ch.1/send.bus.2.mode': 'POST' }, undefined],
  ['a send that is off', { 'ch.1/send.bus.2.on': false }, undefined],
  ['a send that is down', { 'ch.1/send.bus.2.level': -144 }, undefined],
  ['a mix that is muted', { 'bus.2/mute': true }, undefined],
  ['a strip that is up, in no main', OFF_MAIN, ['bus.2']],
  ['one whose send to the main is down', { ...UP, 'ch.1/send.main.1.level': -144 }, ['bus.2']],
  [
    'one that goes there by a group',
    { ...OFF_MAIN, 'bus.2/send.main.1.on': 1, 'bus.2/send.main.1.level': 0 },
    undefined,
  ],
  ['one that goes there by a channel that plays its mix', { ...OFF_MAIN, ...PLAYED }, undefined],
  ['one that goes there by a channel that plays it', { ...OFF_MAIN, ...TAPPED }, undefined],
  [
    'one that goes there by two groups',
    { ...OFF_MAIN, ...feeds('bus.2', 'bus.3'), ...feeds('bus.3', 'bus.2'), ...feeds('bus.3', 'main.1') },
    undefined,
  ],
  ['one whose bus is down, but feeds the stream before that', BUS_DOWN, ['mtx.1']],
  [
    'one whose bus plays through another in the hall',
    { ...feeds('bus.2', 'bus.3'), ...feeds('bus.3', 'main.1'), ...feeds('bus.3', 'bus.2') },
    ['main.1'],
  ],
  ['one whose input is open on another strip', TWIN, ['ch.9']],
  [
    'one whose input goes to a mix from there, too, past a fader that is down',
    { ...TWIN, 'ch.9/fader': -144, ...feeds('ch.9', 'bus.3'), 'ch.9/send.bus.3.mode': 'PRE', 'bus.3/fader': 0 },
    ['bus.2'],
  ],
  ['a muted one whose input is open there', MUTED, ['ch.9']],
  ['one whose pair is open there', { ...MUTED, 'ch.9/input.source.index': 1, 'in.LCL.2/mode': 'ST' }, ['ch.9']],
  ['one beside which another input is open', { ...MUTED, 'ch.9/input.source.index': 1 }, undefined],
  ['one whose input is muted there, too', { ...MUTED, 'ch.9/mute': true }, undefined],
  ['one beside which the other strip plays its alt source', { ...MUTED, 'ch.9/input.altSource.on': true }, undefined],
  [
    'one whose input is the alt source of another strip',
    {
      ...MUTED,
      'ch.9/input.source.index': 1,
      'ch.9/input.altSource.on': true,
      'ch.9/input.altSource.group': 'LCL',
      'ch.9/input.altSource.index': 2,
    },
    ['ch.9'],
  ],
  [
    'one whose input goes to a mix from another strip that is down',
    { ...MUTED, 'ch.9/fader': -144, ...feeds('ch.9', 'bus.2'), 'ch.9/send.bus.2.mode': 'PRE' },
    ['ch.9'],
  ],
  ['one that its mute group silences, too', { ...MUTED, 'mgrp.1/mute': true }, ['ch.9']],
  ['one whose input is sent nowhere from there', { ...MUTED, 'ch.9/send.main.1.on': false }, undefined],
  [
    'one that is on its alt source, while its input is open there',
    {
      ...MUTED,
      'ch.1/input.altSource.on': true,
      'ch.1/input.altSource.group': 'USB',
      'ch.1/input.altSource.index': 1,
    },
    ['ch.9'],
  ],
  ['one that only its mute group silences, while its input is open there', { ...TWIN, 'mgrp.1/mute': true }, ['ch.9']],
  [
    'one that is sent nowhere while its input is open there',
    { ...OFF_MAIN, ...TWIN, 'ch.1/send.bus.2.level': -50 },
    ['ch.9'],
  ],
  ['one that is sent nowhere', { ...OFF_MAIN, 'ch.1/send.bus.2.on': false }, []],
])('%s still plays in: %j', (_, changed, mixes) => {
  // These matter to a strip that is up; for one that is down, playsOnlyIn finds the outlets from
  // the values alone.
  const sends = [sendKeys('ch.1', 'bus.2'), sendKeys('ch.1', 'main.1')]
  expect(playsOnlyIn({ ...SENT, ...changed }, 'ch.1', sends)).toEqual(mixes)
})

test('no strip seems to have lost its main while the console is being read', () => {
  const sends = [sendKeys('ch.1', 'main.1')]
  // The fader is known but the on key of the main send is not, so the answer is undefined and not
  // an empty list, which would report a lost main.
  expect(playsOnlyIn({ 'ch.1/fader': -5 }, 'ch.1', sends)).toBeUndefined()
})

test('a wedge says where the audience hears it, too: in a main, or in the matrix that the hall hangs on', () => {
  const wedge = { 'bus.2/fader': 0, 'mtx.1/fader': 0, 'main.1/fader': 0 }
  const inHall = { ...wedge, ...feeds('bus.2', 'mtx.1') }
  expect(hallsBehind(wedge, 'bus.2')).toEqual([])
  expect(hallsBehind(inHall, 'bus.2')).toEqual(['mtx.1'])
  // A mix is not listed as a hall behind itself.
  expect(hallsBehind(inHall, 'mtx.1')).toEqual([])
  // The bus is down, but its sends are followed all the same, since raising it would fill the
  // hall. Once a main is found, the matrix is no longer named.
  expect(hallsBehind({ ...inHall, ...feeds('bus.2', 'main.1'), 'bus.2/fader': -144 }, 'bus.2')).toEqual(['main.1'])
})

test('a matrix says which main it gets as a whole, whatever its own sends are', () => {
  const foyer = { ...feeds('main.1', 'mtx.1'), ...feeds('main.4', 'mtx.1'), 'main.4/mute': true }
  // main.4 has the same send but is muted, so nothing of it arrives.
  expect(mainsInto(foyer, 'mtx.1')).toEqual(['main.1'])
})
