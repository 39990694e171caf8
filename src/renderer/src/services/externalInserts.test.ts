/*
 * Checks which inserts count as external, and that bypass and restore report honestly what was
 * switched, missed and noted. Each test starts from the same desk in fresh stores, with a fake
 * computer behind the page API whose single answers can be replaced and whose calls can be
 * counted.
 */
import { beforeEach, expect, test } from 'vitest'
import type { ParamKey } from '../../../shared/domain/params'
import { fail, ok } from '../../../shared/ipc/results'
import { useConsoleStore } from '../state/consoleStore'
import { bypassExternalInserts, externalInserts, restorableInserts, restoreExternalInserts } from './externalInserts'
import { type FakeApi, installFakeApi } from './testing/fakeApi'
import { freshStores } from './testing/freshStores'

/**
 * Only fx.3 holds the External model. FX3 and FX03 both name it, and 1 counts as on just like
 * true.
 */
const DESK = {
  'fx.3/model': 'EXT',
  'fx.4/model': 'HALL',
  'bus.12/insert.post.slot': 'FX3',
  'bus.12/insert.post.on': 1,
  'ch.2/insert.pre.slot': 'FX03',
  'ch.2/insert.pre.on': true,
  'ch.5/insert.pre.slot': 'FX3',
  'ch.5/insert.pre.on': false,
  'ch.6/insert.pre.slot': 'FX4',
  'ch.6/insert.pre.on': true,
  'ch.7/insert.pre.slot': 'NONE',
  'ch.41/insert.pre.slot': 'FX3',
} as const

let computer: FakeApi

beforeEach(() => {
  freshStores()
  computer = installFakeApi()
  useConsoleStore.getState().hydrate(DESK, undefined, false)
})

test('only inserts that leave the console count, strip by strip', () => {
  // Channels come before the bus although DESK lists bus.12 first: the order is that of INSERTS.
  expect(externalInserts(DESK)).toEqual([
    { strip: 'ch.2', onKey: 'ch.2/insert.pre.on', on: true },
    { strip: 'ch.5', onKey: 'ch.5/insert.pre.on', on: false },
    { strip: 'bus.12', onKey: 'bus.12/insert.post.on', on: true },
  ])
})

test('a restore brings back what the bypass switched off, and leaves off what was off before', async () => {
  const off: ParamKey[] = ['ch.2/insert.pre.on', 'bus.12/insert.post.on']
  expect(await bypassExternalInserts()).toEqual({ switched: 2, missing: 0, noted: true })
  expect(computer.calls('params.addBypassedInserts')).toEqual([[off]])
  // Nothing is on any more, so this returns early, and there is nothing left to note.
  expect(await bypassExternalInserts()).toEqual({ switched: 0, missing: 0, noted: true })

  computer.answer({ params: { getBypassedInserts: async () => ok(off) } })
  expect(await restoreExternalInserts()).toBe(0)
  // ch.5 stays off because it was off before the bypass and so is not in the noted list.
  expect(externalInserts(useConsoleStore.getState().values).map(({ on }) => on)).toEqual([true, false, true])
  expect(computer.calls('params.clearBypassedInserts')).toHaveLength(1)
})

test('when nobody knows which inserts the bypass switched off, a restore offers all', () => {
  const values = { ...DESK, 'ch.2/insert.pre.on': false }
  const all = ['ch.2/insert.pre.on', 'ch.5/insert.pre.on']
  expect(restorableInserts(values, [])).toEqual(all)
  // bus.12 is still on, so the note matches no insert that is off, and the fallback offers all.
  expect(restorableInserts(values, ['bus.12/insert.post.on'])).toEqual(all)
  expect(restorableInserts(values, ['ch.2/insert.pre.on'])).toEqual(['ch.2/insert.pre.on'])
})

test('a failed write or note is not taken for a success', async () => {
  const lost: ParamKey = 'ch.2/insert.pre.on'
  computer.answer({ params: { setConfirmed: async () => ok({ missing: [lost] }) } })
  expect(await bypassExternalInserts()).toEqual({ switched: 1, missing: 1, noted: true })
  // ch.2 shows on again: its refused write was taken back to the value held before.
  expect(externalInserts(useConsoleStore.getState().values).map(({ on }) => on)).toEqual([true, false, false])
  expect(await restoreExternalInserts()).toBe(1)
  // The note goes only when a restore misses nothing, so here it stays for another try.
  expect(computer.calls('params.clearBypassedInserts')).toHaveLength(0)

  const failure = async () => fail('IO', 'Disk full')
  computer.answer({ params: { setConfirmed: async () => ok({ missing: [] }), addBypassedInserts: failure } })
  expect(await bypassExternalInserts()).toMatchObject({ noted: false })
})
