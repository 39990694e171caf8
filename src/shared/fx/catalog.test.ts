/*
 * Runs the catalogue over the real tables, so the codes, counts and ranges expected here change
 * with the data.
 */
import { expect, test } from 'vitest'
import { fxFamily, fxModel, fxModelName, fxParamSpec, modelsForSlot, WING_STANDARD_SLOT_MODELS } from './catalog'

test('a model is found in any case, a parameter only by its exact token', () => {
  expect(fxModel('hall')?.code).toBe('HALL')
  // "constructor" is harmless because the codes are keys of a Map; a plain object would answer
  // with its inherited member.
  for (const code of [undefined, '', 'WHAT', 'constructor']) expect(fxModel(code)).toBeUndefined()
  expect(fxParamSpec('hall', 'dcy')).toEqual({
    token: 'dcy',
    kind: 'log',
    label: 'decay',
    unit: 's',
    min: 0.2,
    max: 5,
    steps: 101,
  })
  expect(fxParamSpec('HALL', 'DCY')).toBeUndefined()
})

test('the latency of an external effect reaches as far as on a real console', () => {
  const latency = { token: 'lat', kind: 'int', label: 'latency', min: 0, max: 800 }
  // The 800 is laid over the table's own maximum; the other fields pass through.
  expect(fxParamSpec('EXT', 'lat')).toEqual(latency)
  expect(modelsForSlot(9)[1]?.params).toContainEqual(latency)
})

test('slots from the ninth on offer no premium effects', () => {
  // The limit is inclusive: slot 8 still gets the full list.
  expect(modelsForSlot(8)).toHaveLength(65)
  const standard = modelsForSlot(9).map((model) => model.code)
  expect(standard).toEqual(WING_STANDARD_SLOT_MODELS)
  expect(standard).toHaveLength(39)
  expect(standard.slice(0, 3)).toEqual(['NONE', 'EXT', 'GEQ'])
  expect(standard).not.toContain('HALL')
})

test('family and name of a code, known or not', () => {
  // The family needs the exact code, unlike `fxModel`: "hall" falls to Utility although HALL is a
  // Reverb.
  expect(['HALL', 'ST-DL', 'hall', 'WHAT'].map(fxFamily)).toEqual(['Reverb', 'Delay', 'Utility', 'Utility'])
  expect([undefined, '', 'NONE', 'FLANGER', 'WHAT'].map(fxModelName)).toEqual([
    'Empty',
    'Empty',
    'Empty',
    'Stereo Flanger',
    'WHAT',
  ])
})
