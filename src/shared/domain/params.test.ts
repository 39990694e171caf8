/*
 * Joins an entity and a path to a key and splits it again, with paths from the builders, so both
 * directions must agree; the table of fixed paths and the reading of switches are checked on their
 * own.
 */
import { expect, test } from 'vitest'
import type { EntityId } from './entities'
import {
  eqBandPath,
  fxParamPath,
  isOn,
  P,
  type ParamKey,
  paramKey,
  processorParamPath,
  sendPath,
  splitParamKey,
  talkPath,
} from './params'

test.each<[ParamKey, EntityId, string]>([
  ['ch.1/eq.band.2.gain', 'ch.1', eqBandPath('2', 'gain')],
  ['sys/talk.A.bus.3', 'sys', talkPath('A', 'bus.3')],
  ['bus.3/send.main.2.pre', 'bus.3', sendPath('main.2', 'pre')],
  ['ch.7/gate.param.f', 'ch.7', processorParamPath('gate', 'f')],
  ['fx.2/param.a/b', 'fx.2', fxParamPath('a/b')],
  ['in.A.12/name', 'in.A.12', P.name],
])('%s is a place in an entity', (key, entity, path) => {
  expect(paramKey(entity, path)).toBe(key)
  // The cut is at the first slash: "fx.2/param.a/b" gives "fx.2" and "param.a/b".
  expect(splitParamKey(key)).toEqual({ entity, path })
})

test('no path stands in the table twice', () => {
  const paths = Object.values(P)
  expect(paths.filter((path, at) => paths.indexOf(path) !== at)).toEqual([])
})

test('only true and 1 are on', () => {
  expect([true, 1].map(isOn)).toEqual([true, true])
  // The comparison is strict, so the text '1' is off.
  expect([false, 0, 2, '1', undefined].map(isOn)).toEqual([false, false, false, false, false])
})
