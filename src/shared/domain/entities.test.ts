/*
 * Checks that an id is accepted in one exact spelling, and that anything else gives undefined or
 * false instead of an exception.
 */
import { expect, test } from 'vitest'
import { isFxId, isMgrpId, parseFxIndex, parseIoId, parseStripId, stripIndexOf, stripKindOf } from './entities'

// The row with a line break guards the end of the pattern: in JavaScript, `$` without the m flag
// matches at the very end only.
test.each([
  ['ch.1', { kind: 'ch', index: 1 }],
  ['mtx.8', { kind: 'mtx', index: 8 }],
  ['ch.0', undefined],
  ['ch.01', undefined],
  ['foo.1', undefined],
  ['ch.1x', undefined],
  ['ch.1\n', undefined],
  ['CH.1', undefined],
])('strip %j', (text, parsed) => {
  expect(parseStripId(text)).toEqual(parsed)
})

test.each([
  ['in.A.12', { direction: 'in', group: 'A', index: 12 }],
  ['out.$REC.3', { direction: 'out', group: '$REC', index: 3 }],
  ['in.a.12', undefined],
  ['in.A.0', undefined],
])('point %j', (text, parsed) => {
  expect(parseIoId(text)).toEqual(parsed)
})

test('effect slots and mute groups take no leading zero and nothing behind the number', () => {
  // map also hands over position and array; the parser takes one parameter, so they do no harm.
  expect(['fx.12', 'fx.016', 'ch.1'].map(parseFxIndex)).toEqual([12, undefined, undefined])
  expect(['fx.16', 'fx.1.2'].map(isFxId)).toEqual([true, false])
  expect(['mgrp.3', 'mgrp.0'].map(isMgrpId)).toEqual([true, false])
  expect([stripKindOf('main.2'), stripIndexOf('main.2')]).toEqual(['main', 2])
})
