/*
 * Checks which names a computer gets, with the system's answers passed in so that it runs
 * anywhere.
 */
import { expect, test } from 'vitest'
import { readMacNames, type SystemName } from './macNames'

const names: Record<SystemName, string> = { ComputerName: 'Tom’s Mac (FOH)', LocalHostName: 'Toms-Mac' }

test.each([
  [
    'a Mac',
    async (name: SystemName) => names[name],
    'Tom’s Mac (FOH)',
    ['mac-7.lan', 'mac-7', 'mac-7.local', 'toms-mac', 'toms-mac.local'],
  ],
  ['a PC', async () => '', 'Mac-7', ['mac-7.lan', 'mac-7', 'mac-7.local']],
])('%s', async (_, readName, display, hosts) => {
  expect(await readMacNames('Mac-7.lan', readName)).toEqual({ display, hosts })
})

// Here the host name equals its short form plus ".local", so two of the three candidates are the
// same.
test('a host name that ends in ".local" is listed once', async () => {
  expect((await readMacNames('Mac-7.local', async () => '')).hosts).toEqual(['mac-7.local', 'mac-7'])
})
