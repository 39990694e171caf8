/*
 * Runs patterns against a small list of keys and compares the keys found and their order, then
 * tries two patterns made mostly of stars.
 */
import { expect, test } from 'vitest'
import type { ParamKey } from '../../shared/domain/params'
import { matchKeys } from './matchKeys'

/**
 * Out of natural order, ch.10 ahead of ch.1, so the expected lists also check the sort.
 */
const KEYS: ParamKey[] = [
  'ch.10/fader',
  'ch.1/fader',
  'ch.2/fader',
  'ch.2/eq.band.1.gain',
  'aux.1/fader',
  'in.USR.3/user.tap',
]

test.each<[pattern: string, found: ParamKey[]]>([
  ['ch.*/fader', ['ch.1/fader', 'ch.2/fader', 'ch.10/fader']],
  ['ch.2-10/fader', ['ch.2/fader', 'ch.10/fader']],
  ['ch.10-2/fader', []],
  ['/fader', ['aux.1/fader', 'ch.1/fader', 'ch.2/fader', 'ch.10/fader']],
  ['ch.2/', ['ch.2/eq.band.1.gain', 'ch.2/fader']],
  ['ch.2/eq.*.gain', ['ch.2/eq.band.1.gain']],
  ['ch.2/eq.band.1.gain*gain', []],
  ['in.USR.1-8 / user.*', ['in.USR.3/user.tap']],
  ['CH.1/fader', []],
  ['fader', []],
])('%s', (pattern, found) => expect(matchKeys(pattern, KEYS)).toEqual(found))

// A backtracking match would try countless ways to split the sixty letters before it found that
// the b is missing.
test('a pattern full of stars holds up nothing', () => {
  const key: ParamKey = `ch.1/${'a'.repeat(60)}`
  expect(matchKeys(`ch.1/${'*a'.repeat(30)}*b`, [key])).toEqual([])
  expect(matchKeys(`ch.1/${'*'.repeat(100_000)}`, [key])).toEqual([key])
})
