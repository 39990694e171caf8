/*
 * Checks that the map's views by key, address and entity stay in step while preamp bindings are
 * added, removed and moved between inputs.
 */
import { expect, test } from 'vitest'
import { preampBindings } from './stripBindings'
import { WingAddressMap } from './WingAddressMap'

const preampOf = (strip: 'ch.1' | 'ch.2', input: number) => preampBindings(strip, 'LCL', input) ?? []

test('two channels on one input share its preamp until one is patched elsewhere', () => {
  const map = new WingAddressMap([...preampOf('ch.1', 1), ...preampOf('ch.2', 1)])
  const keysAt = (address: string) => map.getByAddress(address).map(({ key }) => key)
  expect(keysAt('/io/in/LCL/1/g')).toEqual(['ch.1/preamp.gain', 'ch.2/preamp.gain'])

  // Whoever walks the bindings of a message may change the map.
  for (const binding of map.getByAddress('/io/in/LCL/1/g')) map.remove(binding.key)
  expect(keysAt('/io/in/LCL/1/g')).toEqual([])

  // Adding ch.2 at input 7 first unbinds its keys from input 1, where ch.1 alone remains. The
  // moved keys also go to the end of the order, so the descriptors list ch.1 first although ch.2
  // was added before it.
  for (const binding of [...preampOf('ch.2', 1), ...preampOf('ch.1', 1), ...preampOf('ch.2', 7)]) map.add(binding)
  expect(keysAt('/io/in/LCL/1/g')).toEqual(['ch.1/preamp.gain'])
  expect(keysAt('/io/in/LCL/7/g')).toEqual(['ch.2/preamp.gain'])
  expect(map.descriptors().map(({ key }) => key)).toEqual([
    'ch.1/preamp.gain',
    'ch.1/preamp.phantom',
    'ch.2/preamp.gain',
    'ch.2/preamp.phantom',
  ])
  expect(map.ofEntity('ch.2').map(({ key }) => key)).toEqual(['ch.2/preamp.gain', 'ch.2/preamp.phantom'])
})
