/*
 * Checks how the console's letters become an order of blocks, and which tabs a strip gets from its
 * features and inserts.
 */
import { expect, test } from 'vitest'
import type { StripId } from '../../../../shared/domain/entities'
import type { StripFeatures } from '../../state/selectors'
import { availableSections, processingOrder, processingOrderLabel } from './sections'

// The default GEDI is appended and the first of each letter counts: "DE" becomes DEGEDI, which
// leaves D, E, G, I. The 5 stands for no block and drops out.
test.each([
  ['IEGD', 'insert1 eq gate dyn'],
  ['edgi', 'eq dyn gate insert1'],
  ['DE', 'dyn eq gate insert1'],
  ['5', 'gate eq dyn insert1'],
  [undefined, 'gate eq dyn insert1'],
])('the console runs "%s" as %s', (proc, order) => {
  expect(processingOrder(proc).join(' ')).toBe(order)
})

test('an order can be read', () => {
  expect(processingOrderLabel('GEDI')).toBe('Gate → EQ → Compressor → Insert 1')
})

/**
 * A strip without anything, so each case below states only what it has.
 */
const NOTHING: StripFeatures = {
  eqBands: [],
  hasGate: false,
  hasDyn: false,
  hasFilter: false,
  hasSource: false,
  hasPreamp: false,
  sendTargets: [],
}

test.each<[StripId, Partial<StripFeatures>, hasInserts: boolean, tabs: string]>([
  [
    'ch.1',
    { hasGate: true, hasDyn: true, hasSource: true, eqBands: ['1'], sendTargets: ['bus.1'] },
    true,
    'config preamp insert1 eq gate dyn insert2 sends routing',
  ],
  ['bus.1', { eqBands: ['1'], hasDyn: true, sendTargets: ['mtx.1'] }, false, 'config eq dyn sends'],
  ['bus.2', { sendTargets: ['main.1'] }, false, 'config sends routing'],
  ['dca.1', { hasSource: true }, true, 'config'],
])('%s shows the tabs of what it has, as the signal goes', (strip, features, hasInserts, tabs) => {
  const sections = availableSections(strip, {
    features: { ...NOTHING, ...features },
    hasEqOn: false,
    hasInsert1: hasInserts,
    hasInsert2: hasInserts,
    proc: 'IEGD',
  })
  expect(sections.join(' ')).toBe(tabs)
})
