/*
 * Checks the table that ties parameter keys to console addresses, with one set of bindings and one
 * address map built from the default topology at load. The tests only read these two, so their
 * order doesn't matter. The first tests look at the table as a whole, at single addresses and at
 * descriptors. The later ones call the functions that make a binding on demand, from the input
 * that feeds a strip or from the model loaded in a processor or effect.
 */
import { expect, test } from 'vitest'
import type { ParamKey } from '../../../shared/domain/params'
import { buildWingBindings } from './bindings'
import { fxParamBinding, processorBinding, processorPathPrefixes } from './modelBindings'
import { preampBindings } from './stripBindings'
import { WING_DEFAULT_TOPOLOGY } from './topology'
import { WingAddressMap } from './WingAddressMap'

const bindings = buildWingBindings(WING_DEFAULT_TOPOLOGY)
const map = new WingAddressMap(bindings)
/**
 * The cast lets a test ask for a key that must not exist. Such a key comes back as undefined
 * instead of throwing, and the checks for missing parameters rely on that.
 */
const descriptor = (key: string) => map.getByKey(key as ParamKey)?.descriptor

test('every parameter of the default console has an address of its own', () => {
  // The exact count changes with any row added or removed, multiplied by the entities that carry
  // it: one more output row adds a binding for each output of each group. Update the number along
  // with the rows.
  expect(bindings).toHaveLength(14_327)
  // A set drops repeats, so equal sizes prove that no two bindings share an address.
  expect(new Set(bindings.map(({ address }) => address)).size).toBe(bindings.length)
  expect(map.size).toBe(bindings.length)
})

// The pairs pin the places where address and key part ways: a matrix is MX2 among the sends of a
// channel, a delay time sits under in/set on an aux but under dly on a matrix, and the AES50 port
// turns into a lower-case suffix.
test.each([
  ['ch.1/fader', '/ch/1/fdr'],
  ['ch.1/input.trim', '/ch/1/in/set/trim'],
  ['ch.1/dyn.makeup', '/ch/1/dyn/gain'],
  ['ch.1/filter.lowCut.slope', '/ch/1/flt/lcs'],
  ['ch.1/proc.order', '/ch/1/proc'],
  ['aux.2/delay.time', '/aux/2/in/set/dly'],
  ['mtx.2/delay.time', '/mtx/2/dly/dly'],
  ['ch.3/send.bus.16.level', '/ch/3/send/16/lvl'],
  ['ch.3/send.mtx.2.level', '/ch/3/send/MX2/lvl'],
  ['ch.3/send.main.2.on', '/ch/3/main/2/on'],
  ['bus.1/send.bus.3.pre', '/bus/1/send/3/pre'],
  ['bus.2/send.mtx.8.level', '/bus/2/send/MX8/lvl'],
  ['main.1/send.mtx.1.on', '/main/1/send/MX1/on'],
  ['in.A.12/name', '/io/in/A/12/name'],
  ['out.LCL.3/source.group', '/io/out/LCL/3/grp'],
  ['sys/talk.A.mtx.8', '/cfg/talk/A/MX8'],
  ['sys/talk.B.main.4', '/cfg/talk/B/M4'],
  ['sys/mon.2.delay', '/cfg/mon/2/dly/m'],
  ['sys/aes50.C.remote', '/$stat/rmt_c'],
  ['mgrp.3/mute', '/mgrp/3/mute'],
  ['fx.16/mix', '/fx/16/fxmix'],
] as [ParamKey, string][])('%s lives at %s', (key, address) => {
  expect(map.getByKey(key)?.address).toBe(address)
})

test('each kind of strip has what the console gives it, and no more', () => {
  // The slash in the prefix keeps ch.1 from matching ch.10 as well. For ch.1, whose length is 4,
  // the slice starts at 5 and turns ch.1/fader into fader.
  const pathsOf = (entity: string) =>
    bindings.filter(({ key }) => key.startsWith(`${entity}/`)).map(({ key }) => key.slice(entity.length + 1))
  // Comparing arrays also pins the order in which the rows are listed, not just which ones exist.
  expect(pathsOf('dca.1')).toEqual(['name', 'color', 'icon', 'fader', 'mute', 'solo'])
  expect(pathsOf('ch.1').filter((path) => path.startsWith('send.bus.1.'))).toEqual(
    ['level', 'on', 'mode', 'pan', 'plink'].map((field) => `send.bus.1.${field}`),
  )
  expect(pathsOf('ch.1').filter((path) => path.startsWith('send.main.1.'))).toEqual([
    'send.main.1.level',
    'send.main.1.on',
  ])
  expect(pathsOf('bus.1').filter((path) => path.startsWith('send.mtx.1.'))).toEqual(
    ['level', 'on', 'pre'].map((field) => `send.mtx.1.${field}`),
  )
  // The filter keeps the keys that do have a descriptor, so a failure names the parameters that
  // shouldn't be there.
  expect(
    ['bus.1/send.bus.1.level', 'mtx.1/tags', 'aux.1/gate.on', 'aux.1/proc.order'].filter((key) => descriptor(key)),
  ).toEqual([])
})

test('a descriptor says how to offer, read and store the parameter', () => {
  // The whole object is compared, so a stray readOnly on the fader would fail here too.
  expect(descriptor('ch.1/fader')).toEqual({
    key: 'ch.1/fader',
    type: 'float',
    unit: 'dB',
    range: { min: -144, max: 10, step: 0.1, scale: 'fader' },
    syncPriority: 0,
    snapshot: true,
  })
  expect(descriptor('fx.1/host.strip')).toEqual({
    key: 'fx.1/host.strip',
    type: 'int',
    readOnly: true,
    syncPriority: 1,
    snapshot: false,
  })
  // The position in the list counts: a channel offers itself and then the channels, while a bus
  // offers buses, mains, matrices and finally auxes, which puts AUX.8 last.
  expect(descriptor('ch.1/gate.sc.source')?.enumValues?.slice(0, 3)).toEqual(['SELF', 'CH.1', 'CH.2'])
  expect(descriptor('bus.1/dyn.sc.source')?.enumValues?.at(-1)).toBe('AUX.8')
  expect(descriptor('sys/mon.1.source')?.enumValues?.slice(0, 2)).toEqual(['OFF', 'MAIN.1'])
  expect(descriptor('ch.1/input.source.group')?.enumValues).not.toContain('SEND')
  expect(descriptor('out.A.1/source.group')?.enumValues).toContain('SEND')
  expect(descriptor('fx.1/model')?.enumValues).toContain('HALL')
  // Slots 1 and 9 fall on different sides of the premium limit, so their model lists differ.
  expect(descriptor('fx.9/model')?.enumValues).not.toContain('HALL')

  const inScenes = bindings.filter((binding) => binding.descriptor.snapshot).map(({ key }) => key)
  // The filter collects what must stay out of scenes, and the empty list shows that nothing of the
  // kind slipped in.
  expect(inScenes.filter((key) => key.startsWith('sys/') || key.endsWith('/solo') || key.endsWith('.listen'))).toEqual(
    [],
  )
  expect(inScenes).toContain('out.A.1/source.group')
})

test('strips share their choice lists: thousands of descriptors offer them', () => {
  // A set compares arrays by identity, not by content. Building an equal list anew for each strip
  // would therefore raise this count, while sharing one array keeps it low.
  expect(new Set(bindings.map((binding) => binding.descriptor.enumValues)).size).toBeLessThan(100)
})

test('the console names internal sources itself', () => {
  // The default topology is spread first, so the two group tables given here replace its own. The
  // single source group starts with a dollar sign, which is what makes its name read-only.
  const internal = new WingAddressMap(
    buildWingBindings({ ...WING_DEFAULT_TOPOLOGY, sourceGroups: { $BUS: 2 }, outputGroups: {} }),
  )
  expect(internal.getByKey('in.$BUS.1/name')?.descriptor).toMatchObject({ readOnly: true, snapshot: false })
})

test('a preamp lives at the input that feeds the strip', () => {
  // The key follows the strip and the address follows the input, so patching the strip to another
  // input changes only the address.
  expect(preampBindings('ch.5', 'A', 12)?.map(({ key, address }) => [key, address])).toEqual([
    ['ch.5/preamp.gain', '/io/in/A/12/g'],
    ['ch.5/preamp.phantom', '/io/in/A/12/vph'],
  ])
  // These groups have no head amp to control, and the answer is undefined rather than an empty
  // list.
  for (const group of ['OFF', 'BUS', '$BUS', 'USR', 'USB']) expect(preampBindings('ch.5', group, 1)).toBeUndefined()
})

test('standard models drive the dedicated controls, others get parameters of their own', () => {
  const of = (...args: Parameters<typeof processorBinding>) => processorBinding(...args)
  expect(of('ch.1', 'gate', 'thr', 'gate')).toMatchObject({ key: 'ch.1/gate.threshold', address: '/ch/1/gate/thr' })
  expect(of('bus.1', 'eq', 'lq', 'STD')).toMatchObject({ key: 'bus.1/eq.band.low.q', address: '/bus/1/eq/lq' })
  expect(of('ch.1', 'dyn', 'thr', 'B160')?.key).toBe('ch.1/dyn.param.thr')
  expect(of('ch.1', 'dyn', 'det', 'COMP')?.key).toBe('ch.1/dyn.param.det')
  // As long as the model is unknown, even a standard name like thr stays a parameter of its own
  // instead of reaching the threshold control.
  expect(of('ch.1', 'gate', 'thr', undefined)?.key).toBe('ch.1/gate.param.thr')
  expect(of('ch.1', 'gate', 'f', 'DS902')?.descriptor).toMatchObject({
    key: 'ch.1/gate.param.f',
    unit: 'Hz',
    range: { min: 800, max: 8000, scale: 'log' },
    syncPriority: 2,
  })
  // One EQ parameter has different choices on each kind of strip: two on a channel, a third one on
  // an aux, and the crossover shapes on a main.
  expect(of('ch.1', 'eq', 'heq', 'STD')?.descriptor.enumValues).toEqual(['PEQ', 'SHV'])
  expect(of('aux.1', 'eq', 'heq', 'STD')?.descriptor.enumValues).toEqual(['PEQ', 'SHV', 'CUT'])
  expect(of('main.1', 'eq', 'heq', 'STD')?.descriptor.enumValues).toContain('LR48')
  // Bound with the strip, or no parameter at all.
  expect([
    of('ch.1', 'dyn', 'mix', 'COMP'),
    of('ch.1', 'eq', '$solo', 'STD'),
    of('ch.1', 'gate', 'on', 'GATE'),
  ]).toEqual([undefined, undefined, undefined])
  expect(processorPathPrefixes('eq').dedicated.has('eq.band.6.q')).toBe(true)
})

// The last case uses a name that every plain JavaScript object inherits. A bare property lookup in
// the catalogue would find that inherited function, whereas the binding has to fall back to a
// plain float.
test('the parameters of an effect take unit, range and choices from the catalogue', () => {
  expect(fxParamBinding(1, 'dcy', 'HALL').descriptor).toEqual({
    key: 'fx.1/param.dcy',
    type: 'float',
    range: { min: 0.2, max: 5, step: expect.any(Number), scale: 'log' },
    syncPriority: 2,
    snapshot: true,
  })
  expect(fxParamBinding(1, 'type', 'GEQ').descriptor).toMatchObject({ type: 'enum', enumValues: ['STD', 'TRU'] })
  // Newer firmware lists parameters that the catalogue does not know.
  expect(fxParamBinding(1, 'constructor', 'HALL')).toMatchObject({ address: '/fx/1/constructor', wire: 'float' })
})
