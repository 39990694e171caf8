/*
 * Checks the sentence that tells which sources some outputs lose when consecutive new ones are
 * patched to them. The desk is built from one list, whose order gives the output numbers.
 */
import { expect, test } from 'vitest'
import type { ParamValues } from '../../../../shared/domain/params'
import { channelTarget, outputTarget } from './patching'
import { takenOff } from './takenOff'

const PATCH = [
  ['MTX', 1],
  ['MAIN', 1],
  ['MAIN', 2],
  ['OFF', 1],
  ['BUS', 5],
  ['BUS', 7],
  ['A', 3],
] as const
const DESK: ParamValues = {
  'main.1/name': 'PA',
  'mtx.1/name': 'Delay',
  'in.A.3/name': 'Ines',
  'ch.1/input.source.group': 'LCL',
  ...Object.fromEntries(
    PATCH.flatMap(([group, index], at) => {
      const { groupKey, indexKey } = outputTarget('LCL', at + 1)
      return [
        [groupKey, group],
        [indexKey, index],
      ]
    }),
  ),
}
const OUTPUTS = PATCH.map((_, at) => outputTarget('LCL', at + 1))

// With BUS from 1, Local 5 would get BUS 5, which it has already, and Local 4 is off, so neither
// is named. Local 6 goes from BUS 7 to BUS 6, which is another bus. Mains come before matrices,
// whatever the output order.
test.each([
  {
    patched: 'a stage box’s mixes by mistake',
    points: OUTPUTS,
    source: ['BUS', 1],
    expected: 'Takes MAIN 1 · PA off Local 2, 3; MTX 1 · Delay off Local 1; BUS 4, AES50 A 3 · Ines off Local 6, 7.',
  },
  {
    patched: 'nothing',
    points: OUTPUTS.slice(1, 4),
    source: ['OFF', 1],
    expected: 'Takes MAIN 1 · PA off Local 2, 3.',
  },
  { patched: 'the other side of the same main', points: OUTPUTS.slice(1, 2), source: ['MAIN', 2], expected: '' },
  { patched: 'an input to a channel', points: [channelTarget('ch.1', 'CH 1')], source: ['A', 1], expected: '' },
] as const)('what gets $patched: "$expected"', ({ points, source: [group, start], expected }) => {
  expect(takenOff(DESK, points, group, start)).toBe(expected)
})
