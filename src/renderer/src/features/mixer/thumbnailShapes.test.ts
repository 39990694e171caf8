import { expect, test } from 'vitest'
import { P, type ParamPath, type ParamValue } from '../../../../shared/domain/params'
import { dynamicsLine } from './thumbnailShapes'

test('a gate opens at its threshold', () => {
  const gate: Partial<Record<ParamPath, ParamValue>> = { [P.gateThreshold]: -40, [P.gateRange]: 60 }
  // A pixel for each dB: the line leaves the floor at -40 dB.
  const line = dynamicsLine((path) => gate[path], 'gate', { width: 60, height: 62 })
  expect(line).toContain('L18.0 61.0L20.0 41.0L')
})
