/*
 * Tests the parsing of identity replies as plain text, and discovery against a UDP socket on the
 * loopback address that plays the consoles.
 */
import { createSocket } from 'node:dgram'
import { once } from 'node:events'
import { expect, test } from 'vitest'
import { nullLogger } from '../../logging/Logger'
import { broadcastAddresses, discoverWingConsoles } from './discovery'
import { parseWingIdentity } from './identity'

// Commas are allowed in the name and in the firmware, so splitting at each comma isn't enough.
// Trailing NUL characters are dropped, and an empty address field falls back to the sender.
test.each([
  [
    'WING,192.168.1.71,PGM,ngc-full,NO_SERIAL,1.07.2-40-g1b1b292b:develop\0\0',
    '192.168.1.71|PGM|ngc-full|NO_SERIAL|1.07.2-40-g1b1b292b:develop',
  ],
  ['WING,192.168.0.7,FOH, Main,ngc-rack,S123,3.1.1,beta', '192.168.0.7|FOH, Main|ngc-rack|S123|3.1.1,beta'],
  ['WING,,Mons,wing-rack,S9,3.1', '10.0.0.9|Mons|wing-rack|S9|3.1'],
  ['WING,192.168.1.71,PGM,ngc-full,NO_SERIAL', undefined],
  ['X32,1.2.3.4,a,b,c,d', undefined],
  ['WING?', undefined],
])('%j says who the console is', (text, expected) => {
  const identity = parseWingIdentity(text, '10.0.0.9')
  // The && lets undefined through, so rejected texts compare against undefined instead of failing
  // on a missing field.
  expect(identity && [identity.ip, identity.name, identity.model, identity.serial, identity.firmware].join('|')).toBe(
    expected,
  )
})

/** What is found where somebody answers each probe like this. */
async function foundAmong(replies: readonly string[]) {
  const network = createSocket('udp4')
  network.on('message', (probe, { port }) => {
    expect(probe.toString()).toBe('WING?')
    for (const reply of replies) network.send(reply, port, '127.0.0.1')
  })
  network.bind(0, '127.0.0.1')
  // The system picks the port, which can be read only once the socket is listening.
  await once(network, 'listening')
  // The address is listed twice, yet discovery sends a single probe to each distinct one.
  const scope = { port: network.address().port, addresses: ['127.0.0.1', '127.0.0.1'] }
  const found = await discoverWingConsoles(nullLogger, 50, scope)
  network.close()
  return found
}

test('finds each console once, and says when it can’t be reached', async () => {
  const found = await foundAmong([
    'WING?',
    'WING,127.0.0.1,FOH,ngc-full,S1,3.1',
    'WING,203.0.113.4,Mons,ngc-rack,S2,3.1',
    'WING,127.0.0.1,FOH,ngc-full,S1,3.1',
  ])
  // The echoed probe is no identity, and the repeated FOH reply has an address already found, so
  // two of four replies remain.
  expect(found.map(({ identity }) => identity.name)).toEqual(['FOH', 'Mons'])
  expect(found[0]).not.toHaveProperty('networkHint')
  // A computer without any network can't tell.
  if (broadcastAddresses().length > 0) expect(found[1]?.networkHint).toContain('203.0.113.4 is on a different network')
})

test('who answers for hundreds of consoles fills neither the list nor the log', async () => {
  const made = Array.from({ length: 200 }, (_, at) => `WING,10.0.0.${at},Fake,ngc-full,S${at},3.1`)
  // All 200 replies come from one sender, so the limit per sender applies. UDP may lose some,
  // hence at most 20 rather than exactly 20.
  expect((await foundAmong(made)).length).toBeLessThanOrEqual(20)
})
