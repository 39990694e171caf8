/*
 * Checks the mini meters by reading rows and columns of a small painted screen, with timers under
 * the test's control.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { StripId } from '../../../../shared/domain/entities'
import { NAMED_COLORS as colors, meterScreen } from '../../components/meters/testing/meterScreen'
import { miniMeterPaint } from './miniMeterPaint'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

const level = (strip: StripId, channel: 0 | 1 = 0) => ({ strip, signal: 'level', channel }) as const

test('mini meters show the louder side of each strip in the colour of its level', () => {
  const screen = meterScreen(miniMeterPaint(['ch.1', 'ch.2', 'ch.3'], colors), 18, 12, [
    level('ch.1', 0),
    level('ch.1', 1),
    level('ch.2'),
  ])
  screen.show([-40, -10, -1], 20)
  // 18 px for three strips make slots of 6 px, each a bar of 5 and a gap of 1. The third strip has
  // no level, so its slot stays empty.
  expect(screen.row(11)).toBe('mid 5, empty 1, high 5, empty 7')
  expect(screen.column(0)).toBe('empty 3, mid 9')
  // It clips, although its bar is no pixel higher.
  screen.show([-40, -10, 0], 20)
  expect(screen.column(6)).toBe('clip 12')
  screen.show([-89.9, -90, -90], 4000)
  expect(screen.row(11)).toBe('low 5, empty 13')
})
