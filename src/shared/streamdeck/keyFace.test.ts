/*
 * Checks what a Stream Deck key shows for given parameter values, with no device or console behind
 * it. A table sends one key and one set of values at a time through keyFace and compares the whole
 * face. The tests after it fill in what the table leaves out of the context: the strip that is
 * still open, the flashing light, the scene library and the desk's name. The last one turns to
 * keyDependencies, the parameters on which a face depends.
 */
import { expect, test, vi } from 'vitest'
import { MEMBERSHIP_KEYS } from '../domain/muteGroups'
import type { ParamKey, ParamValues } from '../domain/params'
import { talkDestinations } from '../domain/talkDestinations'
import type { StreamDeckAction, StreamDeckKey } from '../schemas/streamDeck'
import { dim } from './keyColors'
import { type KeyFaceContext, keyFace, openPastMute } from './keyFace'
import { keyDependencies } from './keyKinds'

/**
 * A parameter that a case doesn't name reads as undefined, as if the console hadn't reported it.
 * The fields in `more` are spread last, so they win over the page defaults, from which the page
 * key's "1 / 3" comes.
 */
const desk = (values: ParamValues, more: Partial<KeyFaceContext> = {}): KeyFaceContext => ({
  values: { get: (key: ParamKey) => values[key] },
  page: 0,
  pageCount: 3,
  ...more,
})

const muteKick: StreamDeckAction = { kind: 'mute', strip: 'ch.1' }
/**
 * Dimming multiplies each channel by 0.45 and rounds: 224, 70 and 98 become 101, 32 and 44, thus
 * "#65202c".
 */
const kickColor = dim('#e04662')
/**
 * Name and colour each come in two versions that differ, so a face that took "ch one" instead of
 * the shown name would fail.
 */
const kick = { 'ch.1/name': 'ch one', 'ch.1/shown.name': 'Kick In', 'ch.1/color': 2, 'ch.1/shown.color': 6 }
/**
 * Spread into the faces of keys that are off. White ink also says that the background's brightness
 * is at most 150: even a white key, dimmed to 115 in each channel, keeps it.
 */
const OFF = { foreground: '#ffffff', active: false }

// Some rows hold only by a detail. An empty label is kept by `??` but is falsy in the choice of
// the top line, so "CH 1" stays above it. The red mute group key is dimmed from 198, 40, 40 to 89,
// 18, 18, or it would look muted. For the DCA that mutes nobody, all tags are "#M3": the same
// number, but a mute group's. The talkback's destinations are all set to false, since one that is
// unknown would make the key say "ON".
test.each<[string, StreamDeckKey | undefined, ParamValues, object]>([
  ['an empty key', undefined, {}, { label: '', background: '#000000', ...OFF }],
  [
    'a strip that sounds',
    { action: muteKick },
    kick,
    { top: 'CH 1', label: 'Kick In', sub: 'mute', background: kickColor, ...OFF },
  ],
  [
    'a muted strip, whatever colour the key has',
    { action: muteKick, color: '#00ff00' },
    { ...kick, 'ch.1/mute': 1 },
    { top: 'CH 1', label: 'Kick In', sub: 'MUTED', background: '#c62828', foreground: '#ffffff', active: true },
  ],
  [
    'a strip that sounds, beside a group that is muted',
    { action: muteKick },
    { ...kick, 'ch.1/tags': '#D1,#M1', 'mgrp.2/mute': true, 'dca.1/fader': -3 },
    { top: 'CH 1', label: 'Kick In', sub: 'mute', background: kickColor, ...OFF },
  ],
  [
    'a strip that its mute group silences',
    { action: muteKick },
    { ...kick, 'ch.1/tags': '#M1', 'mgrp.1/mute': true },
    { top: 'CH 1', label: 'Kick In', sub: 'MG MUTE', background: kickColor, ...OFF },
  ],
  [
    'a DCA of which a mute group silences every strip',
    { action: { kind: 'mute', strip: 'dca.2' } },
    { 'ch.5/tags': '#D2,#M2', 'ch.6/tags': '#M2,#D2', 'ch.7/tags': '#D1', 'mgrp.2/mute': true },
    { top: 'DCA 2', label: 'DCA 2', sub: 'MG MUTE', background: '#153263', ...OFF },
  ],
  [
    'a DCA of which other groups silence every strip',
    { action: { kind: 'mute', strip: 'dca.2' } },
    { 'ch.5/tags': '#D2,#M2', 'ch.6/tags': '#D1,#D2', 'mgrp.2/mute': true, 'dca.1/mute': true },
    { top: 'DCA 2', label: 'DCA 2', sub: 'DCA MUTE', background: '#153263', ...OFF },
  ],
  [
    'a DCA of which one strip still sounds',
    { action: { kind: 'mute', strip: 'dca.2' } },
    { 'ch.5/tags': '#D2,#M2', 'ch.6/tags': '#D2', 'mgrp.2/mute': true },
    { top: 'DCA 2', label: 'DCA 2', sub: 'mute', background: '#153263', ...OFF },
  ],
  [
    'a strip that another one’s solo in place silences',
    { action: muteKick },
    { ...kick, 'sys/solo.mode': 'SIP', 'ch.2/solo': true },
    { top: 'CH 1', label: 'Kick In', sub: 'SIP MUTE', background: kickColor, ...OFF },
  ],
  [
    'a strip without a name, on a key with a colour',
    { action: { kind: 'solo', strip: 'mtx.2' }, color: '#ffffff' },
    {},
    { top: 'MTX 2', label: 'MTX 2', sub: 'solo', background: '#737373', ...OFF },
  ],
  [
    'a soloed strip',
    { action: { kind: 'solo', strip: 'dca.4' }, label: 'BAND' },
    { 'dca.4/solo': true },
    { label: 'BAND', sub: 'SOLO', background: '#f9a825', foreground: '#000000', active: true },
  ],
  [
    'a solo that would take everybody else from the audience',
    { action: { kind: 'solo', strip: 'ch.1' } },
    { ...kick, 'sys/solo.mode': 'SIP' },
    { top: 'CH 1', label: 'Kick In', sub: 'SIP', background: kickColor, ...OFF },
  ],
  [
    'an empty label hides the name and leaves the strip’s number',
    { action: muteKick, label: '' },
    kick,
    { top: 'CH 1', label: '', sub: 'mute', background: kickColor, ...OFF },
  ],
  [
    'a mute group that the console named',
    { action: { kind: 'muteGroup', group: 1 } },
    { 'mgrp.1/name': 'Mgrp. 1' },
    { top: 'MUTE GRP 1', label: 'MG 1', sub: 'mute', background: '#4a2c5e', ...OFF },
  ],
  [
    'a red key of a mute group that is open',
    { action: { kind: 'muteGroup', group: 1 }, color: '#c62828' },
    {},
    { top: 'MUTE GRP 1', label: 'MG 1', sub: 'mute', background: '#591212', ...OFF },
  ],
  [
    'a mute group that the engineer named',
    { action: { kind: 'muteGroup', group: 3 } },
    { 'mgrp.3/name': ' DRUMS ', 'mgrp.3/mute': 1 },
    { top: 'MUTE GRP 3', label: 'DRUMS', sub: 'MUTED', background: '#c62828', foreground: '#ffffff', active: true },
  ],
  [
    'a mute group that mutes nothing',
    { action: { kind: 'muteGroup', group: 3 } },
    { ...Object.fromEntries(MEMBERSHIP_KEYS.map((key) => [key, '#M1'])), 'mgrp.3/mute': 1 },
    { top: 'MUTE GRP 3', label: 'MG 3', sub: 'empty', background: '#c62828', foreground: '#ffffff', active: true },
  ],
  [
    'a DCA that mutes nobody',
    { action: { kind: 'mute', strip: 'dca.3' } },
    { ...Object.fromEntries(MEMBERSHIP_KEYS.map((key) => [key, '#M3'])), 'dca.3/mute': 1 },
    { top: 'DCA 3', label: 'DCA 3', sub: 'empty', background: '#c62828', foreground: '#ffffff', active: true },
  ],
  [
    'a cough button of a strip that its mute group silences',
    { action: { kind: 'momentary', key: 'ch.1/mute' }, label: 'COUGH' },
    { 'ch.1/tags': '#M1', 'mgrp.1/mute': true },
    { label: 'COUGH', sub: 'MG MUTE', background: '#263238', ...OFF },
  ],
  [
    'a key that opens a microphone which its mute group silences',
    { action: { kind: 'set', key: 'ch.1/mute', value: false }, label: 'PASTOR ON' },
    { 'ch.1/mute': false, 'ch.1/tags': '#M1', 'mgrp.1/mute': true },
    { label: 'PASTOR ON', sub: 'MG MUTE', background: '#2e7d32', foreground: '#ffffff', active: true },
  ],
  [
    'a switch that is on',
    { action: { kind: 'momentary', key: 'ch.40/eq.on' } },
    { 'ch.40/eq.on': true, 'ch.40/name': 'Vox' },
    { top: 'CH 40 Vox', label: 'eq.on', sub: 'ON', background: '#2e7d32', foreground: '#ffffff', active: true },
  ],
  [
    'a talkback that is open to nobody',
    { action: { kind: 'momentary', key: 'sys/talk.A.on' }, label: 'TALK' },
    { ...Object.fromEntries(talkDestinations('sys/talk.A.on').map((key) => [key, false])), 'sys/talk.A.on': true },
    { label: 'TALK', sub: 'to nobody', background: '#2e7d32', foreground: '#ffffff', active: true },
  ],
  [
    'a bright key of the user’s own can be read',
    { action: { kind: 'scene', command: 'next' }, color: '#FFEB3B' },
    {},
    { label: 'NEXT', background: '#FFEB3B', foreground: '#000000', active: false },
  ],
  [
    'a value that is in place, as the console rounds it',
    { action: { kind: 'set', key: 'ch.1/fader', value: 0 } },
    { 'ch.1/fader': 0.00001 },
    { top: 'CH 1', label: '0', sub: 'fader', background: '#2e7d32', foreground: '#ffffff', active: true },
  ],
  [
    'a send that is set to silence',
    { action: { kind: 'set', key: 'ch.5/send.bus.12.level', value: -144 } },
    { 'ch.5/name': 'Keys' },
    { top: 'CH 5 Keys', label: '-∞', sub: '→ BUS 12', background: '#263238', ...OFF },
  ],
  [
    'where a talkback is heard',
    { action: { kind: 'toggle', key: 'sys/talk.A.bus.12' } },
    {},
    { top: 'Talk A', label: '→ BUS 12', sub: 'OFF', background: '#263238', ...OFF },
  ],
  [
    'a page key',
    { action: { kind: 'page', target: 2 } },
    {},
    { label: 'PAGE 3', sub: '1 / 3', background: '#37474f', ...OFF },
  ],
])('%s', (_, key, values, face) => {
  // toEqual treats an undefined field like a missing one, but a `top` or `sub` with text that the
  // row doesn't list fails. No row sets `openOn`, so the table never reaches the "IN" and "ON"
  // texts.
  expect(keyFace(key, desk(values))).toEqual(face)
})

test('a MUTE key of a microphone whose DCA is down names the main that has it by a bus all the same', () => {
  // The channel's own fader is up at 0, so only the DCA at -144 takes it down. The fader of bus 3
  // is up in both cases, which leaves the sends as the sole difference.
  const down = { ...kick, 'ch.1/fader': 0, 'ch.1/tags': '#D1', 'dca.1/fader': -144, 'bus.3/fader': 0 }
  // PRE takes the signal ahead of the fader, so the DCA that is down doesn't silence this send.
  const early = { 'ch.1/send.bus.3.on': 1, 'ch.1/send.bus.3.level': 0, 'ch.1/send.bus.3.mode': 'PRE' }
  const inMain = { 'bus.3/send.main.1.on': 1, 'bus.3/send.main.1.level': 0, 'main.1/fader': 0 }
  // keyFace doesn't search for the open strip itself: the caller runs openPastMute on the same
  // values and hands over the result.
  const sub = (values: ParamValues) =>
    keyFace({ action: muteKick }, desk(values, { openOn: openPastMute({ action: muteKick }, values) })).sub
  // Without the sends no main is found, and the text falls back to what silences the strip. With
  // them `openOn` is main 1, which besideMute reports before it looks at any group.
  expect([sub(down), sub({ ...down, ...early, ...inMain })]).toEqual(['DCA DOWN', 'IN MAIN 1'])
})

test('a tap key flashes with its delay, and says when there is none', () => {
  const tap: StreamDeckKey = { action: { kind: 'tap', slot: 3 } }
  // Lit at every call, so a key that stays inactive below does so because the light was never
  // asked.
  const tapLit = vi.fn(() => true)
  const faceWith = (values: ParamValues) => keyFace(tap, desk(values, { tapLit }))

  // The value 2 at param.time isn't taken for a delay time here: the model decides whether there
  // is a delay to tap.
  expect(faceWith({ 'fx.3/model': 'HALL', 'fx.3/param.time': 2 })).toMatchObject({ sub: 'no delay', active: false })
  // A delay whose time hasn't arrived shows its model's name instead of milliseconds.
  expect(faceWith({ 'fx.3/model': 'ST-DL' })).toMatchObject({ sub: 'Stereo Delay', active: false })
  // Has to stand before the next face, whose call would be counted too.
  expect(tapLit).not.toHaveBeenCalled()

  // 375.4 is rounded for the text alone. The lit colour has a brightness of about 181, above 150,
  // hence the black ink.
  expect(faceWith({ 'fx.3/model': 'ST-DL', 'fx.3/param.time': 375.4 })).toEqual({
    top: 'FX 3',
    label: 'TAP',
    sub: '375 ms',
    background: '#ffb300',
    foreground: '#000000',
    active: true,
  })
  // The light gets the exact time: with the rounded 375 its flashes would slowly drift from the
  // delay.
  expect(tapLit).toHaveBeenCalledExactlyOnceWith(3, 375.4)
})

test('GO names the scene that it loads again, and the desk where there are two', () => {
  const go: StreamDeckKey = { action: { kind: 'scene', command: 'go' }, label: 'GO' }
  // The scene's index 3 differs from its position 0 in the list, so a lookup by position would
  // fail both checks below.
  const scenes = [{ index: 3, name: 'Chorus' }]
  const faceAt = (activeIndex: number) => keyFace(go, desk({}, { library: { scenes, activeIndex } }))
  expect(faceAt(3)).toMatchObject({ label: 'GO', sub: 'Chorus' })
  // No scene has index 0. The field must be absent, not just undefined, which keyFace ensures by
  // spreading `sub` in only when it has a value.
  expect(faceAt(0)).not.toHaveProperty('sub')
  expect(keyFace(go, desk({}, { desk: 'MONS' }))).toMatchObject({ top: 'MONS', label: 'GO' })
  expect(keyFace({ action: muteKick }, desk({}, { desk: 'MONS' }))).toMatchObject({ top: 'MONS CH 1' })
  const mayor = { action: muteKick, label: 'MAYOR' }
  // A label of the user's own removes "CH 1" from the top line but never the desk, as a mute at
  // the wrong desk would be heard.
  expect(keyFace(mayor, desk({}, { desk: 'MONS' }))).toMatchObject({ top: 'MONS', label: 'MAYOR' })
})

test('the parameters that change a face', () => {
  expect(keyDependencies({ kind: 'tap', slot: 3 })).toEqual(['fx.3/model', 'fx.3/param.time'])
  // Only the start is compared, as the tags of many more strips follow: any of them may decide
  // whether the group is "empty".
  expect(keyDependencies({ kind: 'muteGroup', group: 2 }).slice(0, 3)).toEqual([
    'mgrp.2/mute',
    'mgrp.2/name',
    'ch.1/tags',
  ])
  expect(keyDependencies(muteKick).slice(0, 8)).toEqual([
    'ch.1/mute',
    'ch.1/name',
    'ch.1/shown.name',
    'ch.1/link',
    'ch.1/input.source.group',
    'ch.1/color',
    'ch.1/shown.color',
    'ch.1/tags',
  ])
  // A strip's face also depends on groups, since they can silence it while its own mute is off.
  // The order doesn't matter here.
  expect(keyDependencies(muteKick)).toEqual(expect.arrayContaining(['mgrp.8/mute', 'dca.1/mute', 'dca.16/fader']))
  // A DCA's face is worked out from its members, which are found by the tags of other strips.
  expect(keyDependencies({ kind: 'mute', strip: 'dca.2' })).toContain('ch.5/tags')
  // A cough button shows the same silence texts as a MUTE key, so it has to follow the same
  // parameters.
  expect(keyDependencies({ kind: 'momentary', key: 'ch.1/mute' })).toEqual(keyDependencies(muteKick))
})
