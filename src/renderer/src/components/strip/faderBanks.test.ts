/*
 * Pins down how strips are cut into banks, how these are labelled and how a strip's bank is found.
 */
import { expect, test } from 'vitest'
import { type StripId, stripIds } from '../../../../shared/domain/entities'
import { type BankSize, bankOf, buildBanks } from './faderBanks'

const INPUTS = [...stripIds('ch', 40), ...stripIds('aux', 8)]

// A size of 0 puts all strips into one bank.
test.each<[readonly StripId[], BankSize, string[]]>([
  [INPUTS, 16, ['1–16', '17–32', '33–40 · A1–8']],
  [INPUTS, 0, ['1–40 · A1–8']],
  [stripIds('dca', 16), 12, ['D1–12', 'D13–16']],
  [[...stripIds('main', 4), ...stripIds('mtx', 1)], 8, ['M1–4 · MX1']],
  // The members of a DCA need not follow one another.
  [['ch.2', 'ch.5', 'ch.9', 'bus.1'], 8, ['2–9 · B1']],
  [[], 0, []],
])('the banks of %j by %i', (strips, size, labels) => {
  const banks = buildBanks(strips, size)
  expect(banks.map(({ label }) => label)).toEqual(labels)
  // Joined again, the banks give the same strips in the same order: none is lost or doubled.
  expect(banks.flatMap((bank) => bank.strips)).toEqual(strips)
})

test('a strip is found in its bank, and a missing one in the first', () => {
  const banks = buildBanks(INPUTS, 16)
  // AUX 2 is the 42nd input, so it falls into the third bank, index 2.
  expect([bankOf(banks, 'aux.2'), bankOf(banks, 'bus.1'), bankOf([], 'ch.1')]).toEqual([2, 0, 0])
})
