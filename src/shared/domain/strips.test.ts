/*
 * Feeds plain objects of parameter values through the strip projections and compares the strip or
 * name that comes out. A case lists just the keys it needs, since an absent key reads as
 * undefined, the same as one that was not read yet. That is how the defaults and the order of the
 * name sources are reached.
 */
import { expect, test } from 'vitest'
import type { ParamValues } from './params'
import { projectMixStrip, shownStripName } from './strips'

const lookup = (values: ParamValues) => (key: keyof ParamValues) => values[key]

test('a strip as the console shows it', () => {
  const values = {
    'ch.1/name': 'Kick',
    'ch.1/color': 6,
    'ch.1/shown.color': 0,
    'ch.1/fader': -3,
    'ch.1/mute': 1,
    'ch.1/pan': -20,
    'ch.1/solo': true,
  }
  // The shown colour 0 is a value and not a gap: `??` keeps it, where `||` would fall through to
  // the own 6.
  const kick = { id: 'ch.1', kind: 'ch', name: 'Kick', color: 0, fader: -3, mute: true, pan: -20, solo: true }
  expect(projectMixStrip('ch.1', lookup(values))).toEqual(kick)
})

test('a strip that has not been read is silent', () => {
  const unread = { id: 'bus.9', kind: 'bus', name: '', color: 1, fader: -144, mute: false, pan: 0, solo: false }
  // The text "red" is no number and counts as unread, so the colour ends at the default 1.
  expect(projectMixStrip('bus.9', lookup({ 'bus.9/shown.color': 'red' }))).toEqual(unread)
})

test.each<[string, ParamValues, string]>([
  ['the source’s name wins', { 'ch.1/name': 'Own', 'ch.1/shown.name': 'Source' }, 'Source'],
  ['an old offline copy has no shown name', { 'ch.1/name': 'Own' }, 'Own'],
  [
    'a linked source without a name stays blank',
    { 'ch.1/name': 'Own', 'ch.1/shown.name': '', 'ch.1/link': 1, 'ch.1/input.source.group': 'A' },
    '',
  ],
  [
    'a linked strip without a source keeps its own',
    { 'ch.1/name': 'Own', 'ch.1/shown.name': '', 'ch.1/link': 1, 'ch.1/input.source.group': 'OFF' },
    'Own',
  ],
  ['so does an unlinked one', { 'ch.1/name': 'Own', 'ch.1/shown.name': '', 'ch.1/input.source.group': 'A' }, 'Own'],
])('%s', (_, values, name) => {
  expect(shownStripName('ch.1', lookup(values))).toBe(name)
})
