/*
 * Pins what a reset console is taken to hold, first address by address and then as one whole
 * state. The single addresses reach the tables, the patterns and the final fallback, with pairs
 * that differ only in the kind of strip or the number of the main. The whole state comes from the
 * default topology, with the preamp bindings of one channel handed in as the current ones.
 */
import { expect, test } from 'vitest'
import { wingResetState, wingResetValue } from './resetState'
import { preampBindings } from './stripBindings'
import { WING_DEFAULT_TOPOLOGY } from './topology'
import type { WingWireType } from './WingBinding'

test.each([
  ['/ch/1/fdr', 'float', -144],
  ['/main/1/fdr', 'float', 0],
  ['/ch/1/eq/2q', 'float', 1],
  ['/ch/1/eq/hf', 'float', 12000],
  ['/ch/1/dyn/rel', 'float', 153],
  ['/ch/1/gate/ratio', 'string', '1:3'],
  ['/ch/1/main/1/on', 'bool', 1],
  ['/ch/1/main/2/on', 'bool', 0],
  ['/ch/1/send/3/lvl', 'float', -144],
  ['/ch/1/main/2/lvl', 'float', 0],
  ['/main/1/send/MX1/lvl', 'float', -144],
  ['/ch/1/clink', 'bool', 1],
  ['/ch/1/in/set/dlymode', 'string', 'M'],
  ['/bus/1/dly/mode', 'string', 'M'],
  ['/bus/1/dly/dly', 'float', 0.1],
  ['/bus/1/dynsc/tap', 'string', 'BUS'],
  ['/ch/1/dynsc/tap', 'string', 'IN'],
  ['/cfg/mon/1/src', 'string', 'MAIN.1'],
  ['/cfg/talk/A/mode', 'string', 'PUSH'],
  ['/ch/1/send/3/mode', 'string', 'PRE'],
  ['/$stat/sc_stat', 'string', '-'],
  ['/fx/1/mdl', 'string', 'NONE'],
  ['/bus/1/eq/mdl', 'string', 'STD'],
  ['/ch/1/proc', 'string', 'GEDI'],
] as [string, WingWireType, number | string][])('a reset console holds at %s (%s): %s', (address, wire, value) => {
  expect(wingResetValue(address, wire)).toBe(value)
})

test('a blank console is the whole show, without the wiring of the stage', () => {
  const state = wingResetState(WING_DEFAULT_TOPOLOGY, preampBindings('ch.1', 'A', 5))
  expect(Object.fromEntries(state)).toMatchObject({
    'ch.40/fader': -144,
    'ch.1/gate.model': 'GATE',
    'ch.1/gate.threshold': -40,
    'ch.1/eq.on': false,
    'bus.16/eq.band.6.q': 1,
    'bus.1/eq.param.tilt': 0,
    'fx.1/model': 'NONE',
    'ch.1/link': true,
    'ch.3/input.source.group': 'LCL',
    'ch.3/input.source.index': 3,
    'ch.9/input.source.group': 'OFF',
    'aux.8/input.source.group': 'AUX',
    'ch.1/preamp.gain': 0,
    'ch.1/preamp.phantom': false,
  })
  // The two on top are the gain and phantom power of the preamp handed in; a show parameter gained
  // or lost elsewhere moves the other number.
  expect(state.size).toBe(15_040 + 2)
  // toMatchObject passes over extra keys, so what must be absent is checked apart.
  expect([...state.keys()].filter((key) => /^(out\.|sys\/|in\..*\/mode$)|shown|\/solo$/.test(key))).toEqual([])
  expect(state.has('ch.1/eq.param.tilt')).toBe(false)
})
