/*
 * Checks which hint a link gets by its opening words alone, so the advice after them may change.
 * Without expected words the slice keeps the whole hint, so any text fails.
 */
import { expect, test } from 'vitest'
import { linkHealthHint } from './linkHealthUi'

test.each([
  [{ linkHealth: 'good', latencyMs: 6 }, undefined],
  [{ linkHealth: 'slow', latencyMs: 45 }, 'Slow network'],
  [{ linkHealth: 'slow', latencyMs: 6 }, 'The console missed a heartbeat'],
  [{ linkHealth: 'poor', latencyMs: 180, missedHeartbeats: 0 }, 'Poor network'],
  [{ linkHealth: 'poor', latencyMs: 6, missedHeartbeats: 2 }, 'Console not answering (2 of 3'],
] as const)('%o: %s', (link, start) => {
  expect(linkHealthHint(link)?.slice(0, start?.length)).toBe(start)
})
