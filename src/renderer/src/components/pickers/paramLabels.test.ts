/*
 * Checks the wording without a target name: a send falls back on its bus's short label, and "pre"
 * is no field that is shortened.
 */
import { expect, test } from 'vitest'
import { describeParamPath } from './paramLabels'

test.each([
  ['fader', ''],
  ['send.bus.2.level', '→ BUS 2'],
  ['send.main.1.pan', '→ MAIN 1 pan'],
  ['send.bus.2.pre', 'send.bus.2.pre'],
  ['eq.band.low.gain', 'eq.band.low.gain'],
])('%s is called "%s" beside its strip', (path, label) => {
  expect(describeParamPath(path)).toBe(label)
})
