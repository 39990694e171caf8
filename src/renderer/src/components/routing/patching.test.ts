/*
 * Checks how sources are sized, named and patched to targets, and which strips and outputs a given
 * input reaches. The feeding tests build a small desk of parameter values, then change one value
 * at a time and compare who plays the input. Expected lists are in strip or output order, since
 * the functions filter those lists.
 */
import { expect, test } from 'vitest'
import type { ConsoleTopology } from '../../../../shared/domain/console'
import type { StripId } from '../../../../shared/domain/entities'
import type { ParamValues } from '../../../../shared/domain/params'
import { sourceGroupSize } from '../../../../shared/domain/sourceGroups'
import {
  channelTarget,
  fedBy,
  inputSourceEntity,
  outputsFedBy,
  outputTarget,
  outputTargets,
  planBlockPatch,
  sourceIndexLabel,
  stereoPartner,
} from './patching'

const topology = { sourceGroups: { LCL: 8, A: 48, MON: 0 } } as unknown as ConsoleTopology

// BUS isn't in the topology above, yet has a size. "constructor" guards against finding a property
// that every object inherits.
test.each([
  ['A', 48],
  ['BUS', 32],
  ['MON', 0], // what the console tells counts, also when it is nothing
  ['OFF', 0],
  ['constructor', 0],
])('group %s offers %i sources', (group, size) => expect(sourceGroupSize(group, topology)).toBe(size))

// Mixes count two sources each, left before right: BUS 5 is ceil(5 / 2) = 3, and odd, so "Bus 3
// L". A group without a label of its own keeps its code.
test.each([
  ['A', 12, 'AES50 A 12', 'in.A.12'],
  ['BUS', 5, 'Bus 3 L', undefined],
  ['MAIN', 2, 'Main 1 R', undefined],
  ['OFF', 1, 'Off', undefined],
  ['$PLAY', 2, '$PLAY 2', 'in.$PLAY.2'],
])('source %s %i is called "%s"', (group, index, label, entity) => {
  expect(sourceIndexLabel(group, index)).toBe(label)
  expect(inputSourceEntity(group, index)).toBe(entity)
})

test('a block patch goes target by target and stops where the sources end', () => {
  const targets = (['ch.1', 'ch.2', 'ch.3'] as const).map((strip) => channelTarget(strip, strip))
  // Three targets from 47 would need 47, 48 and 49; 49 is past the size of 48, so CH 3 is skipped
  // and gets no change at all.
  const plan = planBlockPatch(targets, 'A', 47, 48)
  expect(plan.changes).toEqual([
    { key: 'ch.1/input.source.group', value: 'A' },
    { key: 'ch.1/input.source.index', value: 47 },
    { key: 'ch.2/input.source.group', value: 'A' },
    { key: 'ch.2/input.source.index', value: 48 },
  ])
  expect(plan.assigned.map(({ source }) => source)).toEqual(['AES50 A 47', 'AES50 A 48'])
  expect(plan.skipped).toBe(1)
})

test('unpatching leaves the source numbers alone', () => {
  // A group size of 0 skips nothing here, because OFF is exempt from that check. Only group keys
  // are written, so each point keeps its old number.
  expect(planBlockPatch([outputTarget('USB', 1), channelTarget('ch.1', 'CH 1', true)], 'OFF', 1, 0)).toMatchObject({
    changes: [
      { key: 'out.USB.1/source.group', value: 'OFF' },
      { key: 'ch.1/input.altSource.group', value: 'OFF' },
    ],
    assigned: [{ target: { label: 'USB 1' }, source: 'Off' }, { source: 'Off' }],
    skipped: 0,
  })
})

test('an input feeds whoever plays it, also as half of a pair or as an alt source that is on', () => {
  const plays = (strip: StripId, index: number, alt: Partial<{ index: number; on: boolean }> = {}): ParamValues => ({
    [`${strip}/input.source.group`]: 'LCL',
    [`${strip}/input.source.index`]: index,
    [`${strip}/input.altSource.group`]: 'LCL',
    [`${strip}/input.altSource.index`]: alt.index ?? 1,
    [`${strip}/input.altSource.on`]: alt.on ?? false,
  })
  // CH 9 and CH 10 both have input 7 as their alt source, but only CH 9 has it switched on.
  const desk: ParamValues = {
    ...plays('ch.7', 7),
    ...plays('ch.8', 8),
    ...plays('ch.9', 9, { index: 7, on: true }),
    ...plays('ch.10', 10, { index: 7 }),
  }
  const fed = (more: ParamValues) => fedBy({ ...desk, ...more }, 'LCL', [7])
  expect(fed({ 'in.LCL.7/mode': 'M' })).toEqual(['ch.7', 'ch.9'])
  // In stereo, 7 brings its partner 8 along, and with it CH 8.
  expect(fed({ 'in.LCL.7/mode': 'ST' })).toEqual(['ch.7', 'ch.8', 'ch.9'])
  // The switch brings in CH 10 by its alt source. CH 7 stays, since a strip's main source counts
  // even while it is on alt.
  expect(fed({ 'sys/io.altSwitch': 1 })).toEqual(['ch.7', 'ch.9', 'ch.10'])
  // CH 10 now plays user signal 1, which counts if the strip it is taken from plays input 7:
  // `ch.7` does, `bus.7` has no source here.
  const byUser = { 'ch.10/input.source.group': 'USR', 'ch.10/input.source.index': 1, 'in.USR.1/user.index': 7 }
  expect(fed({ ...byUser, 'in.USR.1/user.group': 'CH' })).toEqual(['ch.7', 'ch.9', 'ch.10'])
  expect(fed({ ...byUser, 'in.USR.1/user.group': 'BUS' })).toEqual(['ch.7', 'ch.9'])
})

test('an input feeds the outputs that play it past the mixes, also as half of a pair', () => {
  const plays = (output: string, index: number): ParamValues => ({
    [`out.${output}/source.group`]: 'LCL',
    [`out.${output}/source.index`]: index,
  })
  const desk: ParamValues = { ...plays('LCL.8', 2), ...plays('USB.1', 1), ...plays('USB.3', 3) }
  const fed = (mode: string) =>
    outputsFedBy({ ...desk, 'in.LCL.2/mode': mode }, outputTargets({ LCL: 8, USB: 4 }), 'LCL', [2])
  expect(fed('M').map(({ label }) => label)).toEqual(['Local 8'])
  // 2 pairs with 1, not with 3, so USB 3 stays out.
  expect(fed('ST').map(({ label }) => label)).toEqual(['Local 8', 'USB 1'])
})

test('inputs pair up odd with even, and the last of an odd number stays alone', () => {
  // 7 would go with 8, but a group of seven has no 8.
  expect([13, 14, 1, 7].map((index) => stereoPartner(index, index === 7 ? 7 : 48))).toEqual([14, 13, 2, undefined])
})
