/*
 * Pins what recallEffects reports when a scene is recalled on a console whose values have moved
 * since. Each case sets held console values against the values a scene brings, turns the latter
 * into a list of changes and compares the named strips, buses and groups. Most cases go through
 * effectsOn, which lays the values under test over the PA baseline; cases that need the previous
 * scene's values, or no baseline, call recallEffects directly. Order is part of most expectations:
 * names come in the order of the changes or strips, unless a list is sorted by decibels or puts
 * strips moved by hand first.
 */
import { expect, test } from 'vitest'
import { stripIds } from '../../../shared/domain/entities'
import type { ParamChange, ParamKey, ParamValues } from '../../../shared/domain/params'
import { NO_EFFECTS } from '../../../shared/domain/testing/noEffects'
import { recallEffects } from './recallEffects'

/**
 * The default scene of effectsOn. Its key order matters: the result collects names in sets, which
 * keep insertion order, so lists such as patched follow the order of these lines. The inner
 * spreads merely group related keys and change nothing.
 */
const song: ParamValues = {
  'ch.13/input.source.index': 13,
  'ch.13/preamp.gain': 32.5,
  'ch.14/preamp.gain': 20,
  'ch.14/preamp.phantom': true,
  'ch.15/preamp.phantom': true,
  'ch.14/fader': -3,
  'out.A.1/source.index': 1,
  ...{ 'bus.1/fader': 0, 'bus.8/fader': -144, 'bus.9/mute': false },
  'bus.2/eq.on': true,
  'mtx.1/delay.time': 12,
  'bus.3/busMono': true,
  'bus.4/color': 4,
  ...{ 'bus.5/insert.pre.slot': 'NONE', 'bus.6/insert.post.on': false, 'bus.7/insert.pre.slot': 'NONE' },
  ...{ 'bus.8/insert.post.slot': 'NONE', 'bus.8/insert.post.on': false },
  'main.2/dyn.threshold': -10,
  ...{ 'fx.1/param.dcy': 2, 'fx.2/model': 'ST-DL', 'fx.3/model': 'GEQ' },
  'fx.9/param.2k5': 0,
  'fx.10/param.2k5': 0,
  ...{ 'ch.1/send.bus.1.on': true, 'ch.1/send.bus.2.on': true },
  'ch.1/send.bus.1.level': -6,
  'ch.1/send.bus.2.level': -6,
  'mgrp.1/mute': false,
  'mgrp.2/mute': true,
  'dca.3/mute': false,
  'dca.4/fader': 0,
  'dca.5/fader': 0,
  'dca.6/fader': 0,
  'ch.39/fader': -2,
  'ch.40/mute': true,
  'ch.40/name': 'Host',
  'ch.6/tags': 'lead',
  'ch.7/tags': '#M3',
  'ch.8/tags': '#M2',
}
/**
 * Object.entries keeps the scene's key order, which the expected lists rely on. The cast is needed
 * because entries loses the tie between a key and the type of its value.
 */
const changesOf = (scene: ParamValues) => Object.entries(scene).map(([key, value]) => ({ key, value }) as ParamChange)

/** As a console comes: every channel plays in the first main. And the groups have a member. */
const PA: ParamValues = {
  ...Object.fromEntries(
    stripIds('ch', 40).flatMap((strip) => [
      [`${strip}/send.main.1.on`, 1],
      [`${strip}/send.main.1.level`, 0],
    ]),
  ),
  'bus.16/tags': '#M1,#D3,#D4,#D5',
}
/**
 * Later spreads win, so a case can override a send or a tag of PA. A key in neither reads as
 * undefined, and apart from 48 V a change to such a key is skipped: to see an effect, a case has
 * to hold an old value. No previous scene is passed, so nothing counts as moved since the last
 * one.
 */
function effectsOn(now: ParamValues, scene = song) {
  const held = { ...PA, ...now }
  return recallEffects(changesOf(scene), (key: ParamKey) => held[key])
}

// The first check holds nearly the song itself. Numbers 1 and 0 have to count as equal to true and
// false, and ch.14's fader going from -10 to -3 is a rise of 7 dB, short of the 10 dB that make a
// strip clearly louder.
test('a recall names what has changed since, and nothing for a console that still holds the song', () => {
  // Switches come from the console as numbers.
  expect(effectsOn({ ...song, 'ch.14/preamp.phantom': 1, 'ch.14/fader': -10, 'mgrp.2/mute': 1 })).toEqual(NO_EFFECTS)
  // Each entry differs from the song, or is context that decides how a difference is read, such as
  // an effect's model and host. ch.13 goes to another input whose gain would rise from 25 to 32.5;
  // those 7.5 dB stay under 10, so it is listed as patched but not under gains.
  const now: ParamValues = {
    // The gain is the spare input's own.
    ...{ 'ch.13/input.source.index': 17, 'ch.13/preamp.gain': 25 },
    ...{
      'ch.14/preamp.gain': 30,
      'ch.14/preamp.phantom': 0,
      'ch.14/fader': -30,
      'out.A.1/source.index': 2,
      ...{ 'bus.1/fader': -26, 'bus.8/fader': -4, 'bus.9/mute': 1 },
      'bus.2/eq.on': 0,
      'mtx.1/delay.time': 40,
      'bus.3/busMono': 0,
      'bus.4/color': 5,
      'main.2/dyn.threshold': -20,
    },
    // The graphic EQs of two wedges, and a reverb.
    ...{ 'bus.5/insert.pre.slot': 'FX9', 'bus.6/insert.post.on': 1, 'bus.6/insert.post.slot': 'FX10' },
    'bus.7/insert.pre.slot': 'FX1',
    // This one's has been taken to a main at the desk.
    ...{ 'bus.8/insert.post.slot': 'FX11', 'bus.8/insert.post.on': 1, 'main.2/insert.pre.slot': 'FX11' },
    ...{ 'fx.11/model': 'GEQ', 'fx.11/host.strip': 66 },
    // A reverb's bus, the PA's graphic EQ, and a guitar's.
    ...{ 'fx.1/param.dcy': 3, 'fx.1/model': 'HALL', 'fx.1/host.strip': 54 },
    // An echo where there is nothing now, and a wedge's graphic EQ that has made room for one.
    ...{ 'fx.2/model': 'NONE', 'fx.2/host.strip': 58, 'fx.3/model': 'ST-DL', 'fx.3/host.strip': 59 },
    ...{ 'fx.9/param.2k5': -9, 'fx.9/model': 'GEQ', 'fx.9/host.strip': 65 },
    ...{ 'fx.10/param.2k5': -9, 'fx.10/model': 'GEQ', 'fx.10/host.strip': 5 },
    ...{
      ...{ 'ch.1/send.bus.1.on': 1, 'ch.1/send.bus.1.level': -4 },
      ...{ 'ch.1/send.bus.2.on': 1, 'ch.1/send.bus.2.level': -20 },
      'mgrp.1/mute': 1,
      'mgrp.2/mute': 0,
      'dca.3/mute': 1,
      'dca.4/fader': -5,
      'dca.5/fader': -144,
      // It has no members.
      'dca.6/fader': -144,
    },
    // The moderator speaks, and a spare microphone is down.
    ...{ 'ch.40/mute': 0, 'ch.40/name': 'Guest', 'ch.39/fader': -144 },
    // A preacher has joined a group that is muted, and a singer has left it.
    ...{ 'ch.6/tags': 'lead,#M3', 'ch.7/tags': '', 'ch.8/tags': '#D4', 'mgrp.3/mute': 1 },
  }
  // Compared in full, so an effect in an unexpected list fails too. raised is sorted by decibels:
  // bus.1 comes up 26 dB, while ch.14 gains 27 by its fader and loses 10 by its preamp, which
  // leaves 17. In mixes, bus.2 leads because its send rises 14 dB and that of bus.1 falls by 2. In
  // masters, dca.4 turns by 5 dB, and mtx.1 and bus.3 by none, so those two keep the order of the
  // song.
  expect(effectsOn(now)).toEqual({
    patched: ['ch.13', 'out.A.1'],
    powered: ['ch.14', 'ch.15'],
    unpowered: [],
    leftPowered: [],
    gains: ['ch.14'],
    masters: ['dca.4', 'mtx.1', 'bus.3'],
    mixes: ['bus.2', 'bus.1'],
    opened: ['bus.9', 'mgrp.1', 'dca.3', 'dca.5', 'ch.6', 'ch.39'],
    emptied: [],
    toMains: [],
    offMains: [],
    silenced: ['bus.8', 'mgrp.2', 'ch.7', 'ch.8', 'ch.40'],
    raisedUnheard: [],
    raised: ['bus.1', 'ch.14'],
    lowered: [],
    straight: [],
    panned: [],
    regrouped: ['mgrp.3', 'dca.4', 'mgrp.2'],
    equalized: ['bus.2', 'bus.5', 'bus.6', 'bus.11', 'main.1'],
    dynamics: ['main.2'],
    inserts: ['bus.7'],
    renamed: ['ch.40'],
    oscillators: [],
  })
})

// What counts is the name that is shown before and after, not the key that changes. A linked strip
// shows its input's name, so renaming the input is reported for the strip and no longer for the
// input. Renaming the strip under its link leaves the shown name as it was, so the list is empty.
test.each<{ when: string; now: ParamValues; brings: ParamValues; renamed: string[] }>([
  { when: 'takes off its link', now: { 'ch.17/link': 1 }, brings: { 'ch.17/link': false }, renamed: ['ch.17'] },
  { when: 'links it', now: { 'ch.17/link': 0 }, brings: { 'ch.17/link': true }, renamed: ['ch.17'] },
  { when: 'renames its input', now: { 'ch.17/link': 1 }, brings: { 'in.A.1/name': 'Host' }, renamed: ['ch.17'] },
  {
    when: 'renames an input of which it shows nothing',
    now: {},
    brings: { 'in.A.1/name': 'Host' },
    renamed: ['in.A.1'],
  },
  { when: 'renames it under its link', now: { 'ch.17/link': 1 }, brings: { 'ch.17/name': 'Host' }, renamed: [] },
])('a strip shows another name after a scene that $when: $renamed', ({ now, brings, renamed }) => {
  const patch: ParamValues = { 'ch.17/input.source.group': 'A', 'ch.17/input.source.index': 1 }
  // Both names must be held: a strip whose present name is undefined is left out of the
  // comparison, and a new name for an input without a held one is skipped.
  const names: ParamValues = { 'ch.17/name': 'CH 17', 'in.A.1/name': 'Trumpet' }
  expect(effectsOn({ ...patch, ...names, ...now }, brings).renamed).toEqual(renamed)
})

// The scene switches the alt sources on without saying what they play, so their groups are taken
// from the console. OSC makes aux.1 an oscillator, while USB makes aux.2 an ordinary change of
// patch. An output needs no switch: the group OSC in the scene is enough.
test('a scene that was saved during a line check says where it brings the tone back', () => {
  const check = { 'aux.1/input.altSource.on': true, 'aux.2/input.altSource.on': true, 'out.A.2/source.group': 'OSC' }
  const now: ParamValues = {
    ...{ 'aux.1/input.altSource.on': 0, 'aux.1/input.altSource.group': 'OSC', 'out.A.2/source.group': 'MAIN' },
    ...{ 'aux.2/input.altSource.on': 0, 'aux.2/input.altSource.group': 'USB' },
  }
  const tone = Object.entries(check).map(([key, value]) => ({ key, value }) as ParamChange)
  expect(recallEffects(tone, (key) => now[key])).toMatchObject({
    oscillators: ['aux.1', 'out.A.2'],
    patched: ['aux.2'],
  })
})

// The tone already plays on aux.1, so the scene does not start it but changes where it goes. The
// moved fader names the strip itself, and a send that is switched on names its target.
test('a scene that sets the strip of a tone that was left on says where the tone will be heard', () => {
  // The send to mtx.2 is switched off, which lets no tone through, so mtx.2 must not appear among
  // the oscillators.
  const mix = { 'aux.1/fader': -3, 'aux.1/send.main.1.on': true, 'aux.1/send.mtx.2.on': false }
  const foyer: ParamValues = {
    ...{ 'aux.1/fader': 0, 'aux.1/send.main.1.on': 0, 'aux.1/send.mtx.2.on': 1 },
    ...{ 'aux.1/input.altSource.on': 1, 'aux.1/input.altSource.group': 'OSC' },
  }
  const brings = (scene: ParamValues) => {
    const opened = Object.entries(scene).map(([key, value]) => ({ key, value }) as ParamChange)
    return recallEffects(opened, (key) => foyer[key]).oscillators
  }
  expect(brings(mix)).toEqual(['aux.1', 'main.1'])
  // Here the same scene takes the alt source off as well. The state after the recall decides, so
  // neither the fader nor the send to main.1 is reported.
  expect(brings({ ...mix, 'aux.1/input.altSource.on': false })).toEqual([])
})

test('a scene names whom it brings back into the hall, or takes out of it', () => {
  // One scene carries many independent cases, each on strips of its own, so a new case needs
  // unused numbers; a shared bus or group would mix their results. Keys that a case doesn't name
  // come from PA, where each channel is on in main.1 at 0 dB.
  const scene: ParamValues = {
    // Their faders are down, and the stream takes one before that.
    ...{ 'ch.8/mute': false, 'ch.9/mute': false },
    ...{ 'ch.1/send.main.1.on': true, 'ch.2/send.main.1.on': true, 'ch.2/mute': true, 'ch.3/send.main.1.on': false },
    // Already heard by another main; and one that leaves a DCA that is down.
    ...{ 'ch.4/send.main.2.on': true, 'ch.5/tags': '', 'ch.6/send.main.1.level': 0 },
    // All channels play their alt sources.
    'ch.7/input.altSource.group': 'OFF',
    // The interpreter's fader is down, but the fills take her before that.
    'ch.10/send.bus.9.on': true,
    // The mains have a wedge's mix, too: who is down is left in it.
    'ch.11/fader': -144,
    // Two more wedges, of which one is down.
    ...{ 'bus.2/send.main.1.on': true, 'bus.3/send.main.1.on': true },
    // The hall has one by another channel that plays it, and one's send was as good as off.
    ...{ 'ch.12/mute': false, 'ch.14/send.main.1.level': 0 },
    // It stays down, but the wedges take its members before that.
    'dca.3/mute': false,
    // Nobody takes a matrix before its fader.
    ...{ 'mtx.4/mute': false, 'mtx.4/fader': -144 },
    // The fills fall silent with another delay, and one is much louder by its send.
    ...{ 'main.3/mute': true, 'main.3/delay.time': 12, 'ch.15/send.main.1.level': 0 },
    // The stream keeps one, another leaves a DCA that goes down, and a compressor makes a third much louder.
    ...{ 'ch.16/fader': -144, 'ch.17/tags': '', 'dca.4/fader': -144, 'ch.18/dyn.makeup': 12 },
    // So do a preamp, a DCA that another leaves, and a group's send.
    ...{ 'ch.19/preamp.gain': 40, 'ch.20/tags': '', 'bus.5/send.main.1.level': 0 },
    // Only the hall's fader makes up for one's gain, and for another's his wedge, too.
    ...{ 'ch.21/preamp.gain': 40, 'ch.21/fader': -15, 'ch.22/preamp.gain': 40, 'ch.22/fader': -15 },
    'ch.22/send.bus.1.level': -15,
    // The stream has a main of its own: it has two commentators and a mix, and keeps a host.
    ...{ 'ch.23/send.main.1.on': true, 'bus.10/send.main.1.on': true, 'ch.24/send.main.1.on': false },
    'ch.25/send.main.1.level': 0,
    // Nothing is left in the bass player's ears, nor in the foyer; a reverb's singer falls silent himself.
    ...{ 'ch.26/send.bus.11.on': false, 'main.1/send.mtx.1.on': false },
    ...{ 'ch.27/send.bus.12.on': false, 'ch.27/mute': true },
    // Of two backing singers one is muted by herself, too.
    ...{ 'mgrp.4/mute': true, 'ch.28/mute': true },
  }
  // The modes set to PRE matter: such a send goes on sounding with the fader down, which is why
  // ch.9 is opened and ch.8 is not. ch.12 has no send to the main of its own, but ch.13 plays
  // in.USR.3, which stands for channel 12, so unmuting ch.12 is heard in the hall through ch.13.
  const now: ParamValues = {
    ...{ 'ch.8/mute': 1, 'ch.8/fader': -144, 'ch.9/mute': 1, 'ch.9/fader': -144 },
    ...{ 'ch.9/send.bus.1.on': 1, 'ch.9/send.bus.1.level': 0, 'ch.9/send.bus.1.mode': 'PRE' },
    ...{ 'ch.1/send.main.1.on': 0, 'ch.2/send.main.1.on': 0, 'ch.2/mute': 1, 'ch.3/send.main.1.on': 1 },
    ...{ 'ch.4/send.main.1.on': 1, 'ch.4/send.main.2.on': 0, 'ch.5/tags': '#D2', 'dca.2/fader': -144 },
    ...{ 'ch.6/send.main.1.on': 1, 'ch.6/send.main.1.level': -144 },
    ...{ 'sys/io.altSwitch': 1, 'ch.7/input.altSource.group': 'B', 'ch.7/input.altSource.on': 0 },
    ...{ 'ch.10/fader': -144, 'ch.10/send.bus.9.level': 0, 'ch.10/send.bus.9.mode': 'PRE' },
    ...{ 'bus.9/send.main.1.on': 1, 'bus.9/send.main.1.level': 0 },
    ...{ 'ch.11/send.bus.9.on': 1, 'ch.11/send.bus.9.level': -10, 'ch.11/send.bus.9.mode': 'PRE' },
    ...{ 'bus.2/send.main.1.on': 0, 'bus.2/send.main.1.level': 0 },
    ...{ 'bus.3/send.main.1.on': 0, 'bus.3/send.main.1.level': 0, 'bus.3/fader': -144 },
    ...{ 'ch.12/mute': 1, 'ch.12/send.main.1.on': 0, 'in.USR.3/user.group': 'CH', 'in.USR.3/user.index': 12 },
    ...{ 'ch.13/input.source.group': 'USR', 'ch.13/input.source.index': 3, 'ch.14/send.main.1.level': -50 },
    ...{ 'dca.3/mute': 1, 'dca.3/fader': -144, 'main.3/mute': 0 },
    ...{ 'mtx.4/mute': 1, 'mtx.4/fader': 0 },
    ...{ 'main.3/delay.time': 40, 'ch.15/send.main.1.level': -25 },
    ...{ 'ch.16/send.bus.8.on': 1, 'ch.16/send.bus.8.level': 0, 'ch.16/send.bus.8.mode': 'PRE' },
    ...{ 'ch.17/tags': '#D4', 'dca.4/fader': 0, 'ch.18/dyn.on': 1, 'ch.18/dyn.makeup': 0 },
    ...{ 'ch.19/preamp.gain': 25, 'ch.20/tags': '#D5', 'dca.5/fader': -15 },
    ...{ 'bus.5/send.main.1.on': 1, 'bus.5/send.main.1.level': -20 },
    ...{ 'ch.21/preamp.gain': 25, 'ch.21/fader': 0, 'ch.22/preamp.gain': 25, 'ch.22/fader': 0 },
    ...{ 'ch.21/send.bus.1.on': 1, 'ch.21/send.bus.1.level': 0, 'ch.21/send.bus.1.mode': 'PRE' },
    ...{ 'ch.22/send.bus.1.on': 1, 'ch.22/send.bus.1.level': 0, 'ch.22/send.bus.1.mode': 'PRE' },
    ...{ 'ch.23/send.main.1.on': 0, 'ch.23/send.main.4.on': 1, 'ch.23/send.main.4.level': 0 },
    ...{ 'bus.10/send.main.1.on': 0, 'bus.10/send.main.1.level': 0 },
    ...{ 'bus.10/send.main.4.on': 1, 'bus.10/send.main.4.level': 0 },
    ...{ 'ch.24/send.main.4.on': 1, 'ch.24/send.main.4.level': 0 },
    ...{ 'ch.25/send.main.1.level': -30, 'ch.25/send.main.4.on': 1, 'ch.25/send.main.4.level': 0 },
    ...{ 'ch.26/send.bus.11.on': 1, 'ch.26/send.bus.11.level': 0 },
    ...{ 'main.1/send.mtx.1.on': 1, 'main.1/send.mtx.1.level': 0 },
    ...{ 'ch.27/send.bus.12.on': 1, 'ch.27/send.bus.12.level': 0, 'ch.27/mute': 0 },
    ...{ 'mgrp.4/mute': 0, 'ch.28/mute': 0, 'ch.28/tags': '#M4', 'ch.29/tags': '#M4' },
  }
  // raised runs from 30 dB down to 12: ch.25 by 30, ch.15 by 25, bus.5 by 20, then ch.19, ch.20
  // and ch.21 by 15 each in strip order, and ch.18 by 12. ch.22 has the same 15 dB of gain as
  // ch.21, but its fader and its wedge's send both drop by 15, so nothing is left. ch.29 is
  // missing from silenced because the name of mgrp.4 covers it, while ch.28 is also muted by
  // itself. main.3 leads mtx.4 in masters because it loses its whole level and mtx.4 was silent
  // already.
  expect(effectsOn(now, scene)).toMatchObject({
    toMains: ['bus.2', 'bus.10'],
    opened: ['dca.3', 'ch.1', 'ch.5', 'ch.6', 'ch.9', 'ch.10', 'ch.12', 'ch.14', 'ch.23'],
    silenced: ['main.3', 'dca.4', 'mgrp.4', 'ch.3', 'ch.7', 'ch.27', 'ch.28'],
    emptied: ['mtx.1', 'bus.11'],
    offMains: ['ch.16', 'ch.24'],
    raised: ['ch.25', 'ch.15', 'bus.5', 'ch.19', 'ch.20', 'ch.21', 'ch.18'],
    lowered: ['ch.11'],
    masters: ['main.3', 'mtx.4'],
  })
})

// The state of 48 V and gain is compared at the input that the scene patches, not at the strip's
// present one. It is read from whichever strip plays that input now, or from the input itself if
// none does.
test('a scene that patches another input says whether 48 V goes on there, and who plays one that it joins', () => {
  const patched = (index: number, phantom: boolean): ParamValues => ({
    'ch.1/input.source.group': 'A',
    'ch.1/input.source.index': index,
    'ch.1/preamp.phantom': phantom,
  })
  // Holds input A.7 on a second strip with 48 V on, so that a scene which brings ch.1 there joins
  // an input in use.
  const other = { 'ch.2/input.source.group': 'A', 'ch.2/input.source.index': 7, 'ch.2/preamp.phantom': 1 }
  // Nobody plays A.7 and nothing is held for it, which counts as 48 V off, so it goes on there.
  // A.40 loses its one player with 48 V still on and is reported under the input's name, as no
  // strip plays it any more.
  expect(effectsOn(patched(40, true), patched(7, true))).toMatchObject({
    powered: ['ch.1'],
    unpowered: [],
    leftPowered: ['in.A.40'],
  })
  // ch.2 already powers A.7, so the scene switches nothing on, although ch.1 itself goes from off
  // to on.
  expect(effectsOn({ ...patched(40, false), ...other }, patched(7, true)).powered).toEqual([])
  // The reverse: ch.1 has 48 V off before and after, yet joining A.7 with it off takes the power
  // from the microphone that ch.2 plays.
  expect(effectsOn({ ...patched(40, false), ...other }, patched(7, false)).unpowered).toEqual(['ch.1'])
  const track = { ...patched(1, true), 'ch.1/input.source.group': 'USB' } // 48 V of the microphone before it
  // A USB source has no preamp, so the switch still held on that strip powers nothing that could
  // be left behind.
  expect(effectsOn(track, patched(7, true)).leftPowered).toEqual([])
  // Nobody plays it now.
  const idle = { ...patched(40, false), 'in.A.7/preamp.phantom': 1 }
  expect(effectsOn(idle, patched(7, true)).powered).toEqual([])
  expect(effectsOn(idle, patched(7, false)).unpowered).toEqual(['ch.1'])
  // An input without a player is skipped for other preamp changes, but 48 V is still reported,
  // under the input's own name.
  expect(effectsOn({ 'in.A.9/preamp.phantom': 0 }, { 'in.A.9/preamp.phantom': 1 }).powered).toEqual(['in.A.9'])
  const gained = (db: number) => ({ ...patched(7, false), 'ch.1/preamp.gain': db })
  // No strip plays A.7 yet, so a gain that merely differs says nothing. From 20 to 25 is dropped
  // from gains; from 20 to 40 is at least the 10 dB that keep ch.1 in the list.
  const gains = [25, 40].map((db) => effectsOn({ ...idle, 'ch.1/preamp.gain': 20 }, gained(db)).gains)
  expect(gains).toEqual([[], ['ch.1']])
  // Two channels have swapped their inputs, and somebody has turned the gain of the microphone that goes back to the second.
  const both = { ...patched(7, false), ...other, 'ch.1/preamp.gain': 20, 'ch.2/preamp.gain': 20 }
  const swapped = { ...both, 'ch.1/input.source.index': 8 }
  const back = { ...both, 'ch.2/input.source.index': 8 }
  // Varies the gain at input A.8, which ch.1 plays now and the scene gives back to ch.2 with a
  // gain of 20.
  const turned = (db: number) => effectsOn({ ...swapped, 'ch.1/preamp.gain': db }, back)
  expect(turned(38)).toMatchObject({ gains: ['ch.2'], raised: [] })
  // The gain follows the microphone across strips: ch.2 brings 20 where ch.1 holds 5, which is 15
  // dB louder. With 38 above it becomes 18 dB quieter, so it changes without being raised, and
  // with 20 below it doesn't change at all.
  expect(turned(5)).toMatchObject({ gains: ['ch.2'], raised: ['ch.2'] })
  expect(turned(20).gains).toEqual([])
  // The mode belongs to the input, but the strip that plays it is named.
  expect(effectsOn({ ...other, 'in.A.7/mode': 'M' }, { 'in.A.7/mode': 'ST' }).patched).toEqual(['ch.2'])
  // The understudy's, whom the channel plays as its alt source.
  const alt = { 'ch.3/input.altSource.group': 'A', 'ch.3/input.altSource.index': 9, 'ch.3/input.altSource.on': 1 }
  const understudy = { gains: ['in.A.9'], raised: ['ch.3'], patched: [] }
  // No strip has A.9 as its main input, so the gain is listed under the input. The 25 dB are still
  // credited to ch.3, which plays it as its alt source.
  expect(effectsOn({ ...alt, 'in.A.9/preamp.gain': 5 }, { 'in.A.9/preamp.gain': 30 })).toMatchObject(understudy)
})

// A voice's own rise has to be at least 3 dB before the PA's rise is added to it. ch.1 comes up 9
// and the PA another 9, which passes 10 together. ch.2 comes up by 1 and stays out, or each voice
// would be named whenever the PA rises a little. With the PA unchanged, 9 dB alone are not enough.
test('a voice and the PA that both come up a bit make the voice much louder together', () => {
  const scene = { 'ch.1/fader': -6, 'ch.2/fader': -6, 'main.1/fader': 0 }
  const now = { 'ch.1/fader': -15, 'ch.2/fader': -7 }
  expect(effectsOn({ ...now, 'main.1/fader': -9 }, scene).raised).toEqual(['ch.1'])
  expect(effectsOn({ ...now, 'main.1/fader': 0 }, scene).raised).toEqual([])
})

// Each row closes the PA or a group in another way, and the empty one is the control with nothing
// closed. Opening it again is a rise of 10 dB or more, which is not added to the members' own, so
// the answer has to be the same in each row.
test.each<ParamValues>([
  {},
  { 'main.1/mute': true },
  { 'main.1/fader': -144 },
  { 'mgrp.1/mute': true },
  { 'dca.1/mute': true },
  { 'dca.1/fader': -144 },
])('after a break, the microphone that whistled is named, not those that are a bit louder: %o', (closed) => {
  const song = { ...{ 'ch.1/fader': -2, 'ch.2/fader': -2, 'ch.3/fader': -2 }, 'main.1/fader': 0, 'main.1/mute': false }
  const groups = { 'mgrp.1/mute': false, 'dca.1/fader': 0, 'dca.1/mute': false }
  // Both voices are members of mgrp.1 and dca.1, so the group rows reach them. ch.3 is kept out of
  // the main and heard in bus.1 alone, where a rise of the PA must not count for it.
  const members = { 'ch.1/tags': '#M1,#D1', 'ch.2/tags': '#M1,#D1', 'ch.3/send.main.1.on': false }
  const click = { 'ch.3/send.bus.1.on': true, 'ch.3/send.bus.1.level': 0 }
  const now = { ...song, ...groups, ...members, ...click, 'ch.1/fader': -6, 'ch.2/fader': -14, 'ch.3/fader': -6 }
  const { raised } = effectsOn({ ...now, ...closed }, { ...song, ...groups })
  // ch.2 rises from -14 to -2, which is 12 dB on its own. ch.1 and ch.3 rise by 4 and would need
  // help from the PA or a group. Names of mains and groups are filtered out, as this case is about
  // channels.
  expect(raised.filter((strip) => strip.startsWith('ch.'))).toEqual(['ch.2'])
})

// These rises can't be heard at once, because the strip is silent after the recall, but they would
// come out with the next unmute. From -26 to -2 is 24 dB, well over the 10 needed.
test('a scene names the microphone that it silences, and that would be as loud as before somebody pulled it down', () => {
  const video = {
    'ch.1/fader': -2,
    'ch.1/tags': '#M2',
    'ch.2/fader': -2,
    'ch.2/mute': 1,
    'ch.3/fader': -5,
    'mgrp.2/mute': 1,
  }
  const held = { ...PA, ...video, 'mgrp.2/mute': 0, 'ch.1/fader': -26, 'ch.2/fader': -26 }
  // Passes the third argument, the values of the previous scene, which effectsOn has no place for.
  // PA is merged into the held values by hand because a channel without a send to a main would not
  // be heard.
  const unheard = (last: ParamValues) =>
    recallEffects(
      changesOf(video),
      (key) => (held as ParamValues)[key],
      (key) => last[key],
    ).raisedUnheard
  // Without a previous scene, a strip must be heard now for its low fader to count as a hand's:
  // ch.1 is, and ch.2 is muted. If the last scene set -2 as well, both have been moved since. If
  // it set -26 itself, the songs simply differ and nobody is named.
  expect([unheard({}), unheard(video), unheard({ 'ch.1/fader': -26, 'ch.2/fader': -26 })]).toEqual([
    ['ch.1'],
    ['ch.1', 'ch.2'],
    [],
  ])
})

test('a scene names the microphone whose EQ or gate was set since the last one, and none that each song has its own way', () => {
  // For a channel's EQ or gate, a change is reported when both scenes agree and the console
  // doesn't. ch.1 and ch.3 have equal values in both. ch.2 and ch.4 differ between the songs, so
  // their changes are real but stay unreported.
  const [song, next] = [
    { 'ch.1/eq.band.2.gain': 0, 'ch.2/eq.band.2.gain': 0, 'ch.3/gate.on': 0, 'ch.4/gate.on': 0 },
    { 'ch.1/eq.band.2.gain': 0, 'ch.2/eq.band.2.gain': 3, 'ch.3/gate.on': 0, 'ch.4/gate.on': 1 },
  ]
  const now: ParamValues = {
    ...{ 'ch.1/eq.band.2.gain': -9, 'ch.2/eq.band.2.gain': 0 },
    ...{ 'ch.3/gate.on': 1, 'ch.4/gate.on': 0 },
  }
  const changes = Object.entries(next).map(([key, value]) => ({ key, value }) as ParamChange)
  const last = (key: ParamKey) => (song as ParamValues)[key]
  expect(recallEffects(changes, (key) => now[key], last)).toMatchObject({ equalized: ['ch.1'], dynamics: ['ch.3'] })
})

test('of many microphones that a song opens, the one that somebody has muted since the last scene comes first', () => {
  const mutes = (strips: number, mute: boolean) =>
    Object.fromEntries(stripIds('ch', strips).map((strip) => [`${strip}/mute`, mute]))
  const sermon: ParamValues = { ...mutes(16, true), 'ch.17/mute': false }
  // Only ch.17 is held otherwise than the sermon left it, and that difference marks it as moved by
  // hand. The other sixteen are muted in both.
  const held: ParamValues = { ...PA, ...sermon, 'ch.17/mute': true }
  const { opened } = recallEffects(
    changesOf(mutes(17, false)),
    (key) => held[key],
    (key) => sermon[key],
  )
  // Strip order alone would put ch.17 last. Those moved by hand go first, and the rest keep their
  // order without repeating it.
  expect(opened).toEqual(['ch.17', ...stripIds('ch', 16)])
})

test('a scene names the speaker that it moves to one side, not one that moves a bit or is silent', () => {
  const now = { 'ch.1/pan': 0, 'ch.2/pan': 0, 'ch.3/pan': 0, 'ch.3/mute': true }
  expect(effectsOn(now, { 'ch.1/pan': -100, 'ch.2/pan': 20, 'ch.3/pan': 100 }).panned).toEqual(['ch.1'])
})

// An output counts when it goes from a mix to an input. out.LCL.2 played an input before, so it is
// no new case, and out.USB.1 is not among the output groups that are checked for this.
test('a scene names the loudspeaker that plays a microphone past its mute, not a recorder’s track', () => {
  const now = { 'out.LCL.1/source.group': 'MAIN', 'out.LCL.2/source.group': 'A', 'out.USB.1/source.group': 'MAIN' }
  const scene = { 'out.LCL.1/source.group': 'LCL', 'out.LCL.2/source.group': 'LCL', 'out.USB.1/source.group': 'LCL' }
  expect(effectsOn(now, scene).straight).toEqual(['out.LCL.1'])
})

test('a scene names the PA that it takes out of a group which was made for the break', () => {
  // Numbers 2 are used because no strip is left in these groups after the scene. A group without
  // members is skipped, so neither mgrp.2 nor dca.2 can appear beside main.1 in the lists.
  const open: ParamValues = { 'main.1/tags': '', 'mgrp.2/mute': false, 'dca.2/fader': 0 }
  // Both sides start from the same open state, so each case states just what was changed for the
  // break or what its scene does differently.
  const effects = (now: ParamValues, scene: ParamValues = {}) => effectsOn({ ...open, ...now }, { ...open, ...scene })
  expect(effects({ 'main.1/tags': '#M2', 'mgrp.2/mute': true })).toMatchObject({ opened: ['main.1'] })
  // The DCA held the PA at -15, so leaving it brings 15 dB. The PA was audible before, which makes
  // it raised and not opened.
  expect(effects({ 'main.1/tags': '#D2', 'dca.2/fader': -15 })).toMatchObject({ raised: ['main.1'] })
  // There the scene leaves the DCA down, without the PA.
  expect(effects({ 'main.1/tags': '#D2' }, { 'dca.2/fader': -144 })).toMatchObject({ opened: [], silenced: [] })
})

test('a scene names who falls silent on the stream, who comes back beside his reverb, and who was muted on another strip', () => {
  const stream = { 'ch.1/send.main.1.on': 0, 'ch.1/send.mtx.1.on': 1, 'ch.1/send.mtx.1.level': 0 }
  const inEar = { 'ch.1/send.bus.1.on': 1, 'ch.1/send.bus.1.level': 0, 'ch.1/send.bus.1.mode': 'PRE' }
  // The wedge takes him before the fader, so he is still heard somewhere. He counts as silenced
  // all the same, because he was not in the mains before and has now lost the stream.
  expect(effectsOn({ ...stream, ...inEar }, { 'ch.1/fader': -144 })).toMatchObject({ silenced: ['ch.1'] })
  const reverb = { 'ch.2/send.bus.9.on': 1, 'ch.2/send.bus.9.level': 0 }
  const back = { 'bus.9/send.main.1.on': 1, 'bus.9/send.main.1.level': -20 }
  const dry = { 'ch.2/send.main.1.on': 1 }
  // The reverb already carries the voice into the hall at -20, so the direct send doesn't open it
  // but makes it much louder.
  expect(effectsOn({ ...reverb, ...back, 'ch.2/send.main.1.on': 0 }, dry)).toMatchObject({ raised: ['ch.2'] })
  const inputs = (first: number, second: number) => ({
    ...{ 'ch.3/input.source.group': 'A', 'ch.3/input.source.index': first },
    ...{ 'ch.4/input.source.group': 'A', 'ch.4/input.source.index': second },
  })
  // The microphone on A.3 is muted on ch.3 and moves to ch.4, which is open before and after. No
  // mute changes, so the case depends on looking up which strip played that input before.
  expect(effectsOn({ ...inputs(3, 4), 'ch.3/mute': 1 }, inputs(4, 3))).toMatchObject({ opened: ['ch.4'] })
})
