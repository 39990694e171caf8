/*
 * Checks which lost MUTE changes count as mended by finishing a scene, by the strip and the state
 * it was left in.
 */
import { expect, test } from 'vitest'
import { finishedBy } from './shownLost'
import type { LostChange } from './uiStore'

test('a MUTE that got lost is told, unless finishing the scene mutes that microphone as well', () => {
  const isFinished = finishedBy({ silenced: ['ch.1'], raised: ['ch.5'], opened: ['ch.6'] })
  const lost = (key: 'ch.1/mute' | 'ch.5/mute' | 'ch.6/mute', leftAs: LostChange['leftAs']) => ({
    lost: { leftAs, held: [{ key, value: leftAs === 'muted' }] },
  })
  expect(isFinished(lost('ch.1/mute', 'open'))).toBe(true)
  // Finishing raises ch.5, which mends no open microphone: only `silenced` strips do.
  expect(isFinished(lost('ch.5/mute', 'open'))).toBe(false)
  expect(isFinished(lost('ch.6/mute', 'muted'))).toBe(true)
})
