/*
 * Checks when a console's address counts as reachable and what the engineer is told otherwise.
 * Both are asked of the same rows because they aren't opposites: without a usable network, neither
 * holds. The networks below are shared by the tests.
 */
import { expect, test } from 'vitest'
import { describeNetwork, networkHint, onLocalNetwork } from './network'

const home = { address: '192.168.0.105', netmask: '255.255.255.0' }
const stage = { address: '192.168.20.100', netmask: '255.255.255.0' }
const wide = { address: '10.0.1.2', netmask: '255.255.0.0' }
const highest = { address: '192.168.20.4', netmask: '0.0.0.0' }
const selfAssigned = { address: '169.254.3.4', netmask: '255.255.0.0' }

test('a console on another network is named with what to do about it', () => {
  expect(networkHint('192.168.20.4', [home])).toBe(
    '192.168.20.4 is on a different network from this computer (192.168.0.105, network 192.168.0.x), so it cannot ' +
      'answer. On the console, turn on DHCP or set its IP address to a free one on 192.168.0.x.',
  )
  expect(networkHint('10.1.7.9', [wide])).toContain('network 10.0.0.0/16)')
})

test.each([
  ['192.168.0.115', [home], true, false],
  ['192.168.20.4', [home], false, true],
  ['192.168.20.4', [home, stage], true, false],
  ['10.0.7.9', [wide], true, false],
  ['10.0.7.9', [highest], true, false],
  ['wing.local', [], true, false],
  ['127.0.0.1', [], true, false],
  // No network yet: nothing can be told about the console.
  ['192.168.20.4', [], false, false],
  ['192.168.20.4', [selfAssigned], false, false],
])('%s from %j: reachable %s, hint %s', (host, networks, reachable, hinted) => {
  expect(onLocalNetwork(host, networks)).toBe(reachable)
  expect(networkHint(host, networks) !== undefined).toBe(hinted)
})

// An unreadable mask counts as 0 bits, hence the /0.
test.each([
  ['192.168.1.20', '255.255.255.0', '192.168.1.x'],
  ['172.16.5.9', '255.240.0.0', '172.16.0.0/12'],
  ['192.168.1.20', 'nonsense', '0.0.0.0/0'],
])('%s with mask %s is %s', (address, netmask, description) => {
  expect(describeNetwork({ address, netmask })).toBe(description)
})
