/*
 * Has a fake setter report one of two written keys as missing, then checks how the log splits
 * them.
 */
import { expect, test, vi } from 'vitest'
import { ADMIN_POLICY } from '../../shared/permissions/permissions'
import { nullLogger } from '../logging/Logger'
import { confirmedWrites } from './confirmedWrites'

test('the log has what never arrived among its warnings, and not as changed', async () => {
  const log = { ...nullLogger, info: vi.fn(), warn: vi.fn() }
  const setter = { setConfirmed: async () => ['ch.2/name' as const] }
  // An empty object is enough as driver: only a falsy one ends the write with NOT_CONNECTED before
  // the setter is asked.
  const write = confirmedWrites({ connection: { driver: {} }, setter, policy: () => ADMIN_POLICY, log })
  await write([
    { key: 'ch.1/name', value: 'Kick' },
    { key: 'ch.2/name', value: 'Snare' },
  ])
  // Compares the whole call list, so a second info line would fail too.
  expect(log.info.mock.calls).toEqual([['User change', { changes: ['ch.1/name=Kick'], total: 1 }]])
  const lost = { changes: ['ch.2/name=Snare'], total: 1 }
  expect(log.warn.mock.calls).toEqual([['User change not taken by the console', lost]])
})
