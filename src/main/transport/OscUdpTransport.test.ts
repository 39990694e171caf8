/*
 * Tests the UDP transport against a real socket on the loopback interface that plays the console.
 * Every test gets a fresh `desk` whose decoded messages collect in `received`, and transports
 * listed in `transports` are closed after it. Where time matters, only the timers or only the date
 * are faked, so that datagrams still travel for real.
 */
import { createSocket, type Socket } from 'node:dgram'
import { once } from 'node:events'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { LogData } from '../../shared/domain/logs'
import { nullLogger } from '../logging/Logger'
import {
  MAX_DATAGRAM,
  OscUdpTransport,
  type OscUdpTransportOptions,
  type ReceivedOscMessage,
  StandstillError,
} from './OscUdpTransport'
import { decodeOsc, encodeOsc, type OscMessage, oscf, osci, oscs } from './oscCodec'

let desk: Socket
const received: OscMessage[] = []
const transports: OscUdpTransport[] = []

beforeEach(async () => {
  // Emptied in place, since the array is shared by all tests.
  received.length = 0
  desk = createSocket('udp4')
  desk.on('message', (bytes) => received.push(...decodeOsc(bytes)))
  desk.bind(0, '127.0.0.1')
  // The port is chosen by the system and known only once the socket is bound.
  await once(desk, 'listening')
})

afterEach(async () => {
  vi.useRealTimers()
  // `splice(0)` empties the list while handing it over, so no transport is closed again after the
  // next test.
  await Promise.all(transports.splice(0).map((transport) => transport.close()))
  desk.close()
})

const deskTarget = (host = '127.0.0.1') => ({ host, port: desk.address().port })

async function openTransport(options?: OscUdpTransportOptions) {
  const transport = new OscUdpTransport(options)
  transports.push(transport)
  await transport.open(deskTarget())
  return transport
}

const fader = (channel: number, db: number): OscMessage => ({ address: `/ch/${channel}/fdr`, args: [oscf(db)] })

/** Sends to the transport what the desk would send, once the transport has told the desk its port. */
async function deskSends(transport: OscUdpTransport, ...datagrams: Buffer[]) {
  // The transport's port is a random one, and the desk learns it from the sender of this question.
  // Listening after sending misses nothing, because the datagram can only be delivered in a later
  // turn of the event loop.
  transport.send({ address: '/?', args: [] })
  const [, { port }] = (await once(desk, 'message')) as [Buffer, { port: number }]
  for (const datagram of datagrams) desk.send(datagram, port, '127.0.0.1')
}

test('during a drag only the newest value of each fader leaves, in the order in which they were touched', async () => {
  // The date stays real, so moving the timers on doesn't look like a standstill.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  const transport = await openTransport({ maxMessagesPerFlush: 2 })
  transport.sendCoalesced(fader(1, -10))
  transport.sendCoalesced(fader(2, -20))
  transport.sendCoalesced(fader(3, -30))
  transport.sendCoalesced(fader(4, -40))
  transport.sendCoalesced(fader(1, -11))
  transport.send(fader(3, -31)) // replaces the waiting one, or the older value would win
  const question = { address: '/ch/4/fdr', args: [] }
  transport.send(question) // replaces nothing
  vi.advanceTimersByTime(4)
  // Two went out at once through `send`, and the first flush added its limit of two: faders 1 and
  // 2. Fader 4 waits for the next flush.
  expect(transport.getStats().txMessages).toBe(4)
  vi.advanceTimersByTime(4)
  await vi.waitFor(() => expect(received).toHaveLength(5))
  // Fader 1 leaves with its newest value but in its first place, ahead of 2 and 4.
  expect(received).toEqual([fader(3, -31), question, fader(1, -11), fader(2, -20), fader(4, -40)])
})

test('nothing leaves after closing, and what is sent while closed counts as dropped', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  const transport = await openTransport()
  transport.sendCoalesced(fader(1, 0))
  await transport.close()
  expect(transport.isOpen).toBe(false)
  transport.send(fader(1, 0))
  vi.advanceTimersByTime(10)
  // The waiting message was discarded by `close` and counts nowhere; only the one sent afterwards
  // is dropped.
  expect(transport.getStats()).toMatchObject({ txMessages: 0, droppedMessages: 1 })
})

test('who hears that the computer slept can still hold back what waited to leave', async () => {
  vi.useFakeTimers({ toFake: ['Date'] })
  const transport = await openTransport()
  // `close` gives up the link before its first wait, so the message that revealed the standstill
  // already finds none.
  transport.onError((error) => error instanceof StandstillError && void transport.close())
  transport.send(fader(1, 0))
  vi.advanceTimersByTime(2000) // a busy moment
  transport.send(fader(2, 0))
  // Pauses are measured from the last write and don't add up: 2000 ms passes, while 3000 ms just
  // reaches the limit.
  vi.advanceTimersByTime(3000)
  transport.send(fader(3, 0))
  expect(transport.getStats()).toMatchObject({ txMessages: 2, droppedMessages: 1 })
})

test('closing while it is still opening leaves no socket behind', async () => {
  const transport = new OscUdpTransport()
  const opening = transport.open(deskTarget('localhost'))
  await transport.close()
  // The opening notices after its address lookup that its link was replaced, and stops before it
  // creates a socket.
  await expect(opening).rejects.toThrow('closed')
  expect(transport.isOpen).toBe(false)
})

// The desk listens on IPv4 only, so a name, an IPv6 address and stray spaces must all lead to the
// same IPv4 address.
test.each(['localhost', '::1', ' 127.0.0.1 '])('this computer is reached as %j', async (host) => {
  const transport = new OscUdpTransport()
  transports.push(transport)
  await transport.open(deskTarget(host))
  transport.send(fader(1, 0))
  await vi.waitFor(() => expect(received).toHaveLength(1))
})

test('the newest of two openings wins', async () => {
  const transport = new OscUdpTransport()
  transports.push(transport)
  // The second call takes the link away from the first, which then rejects; `allSettled` keeps
  // that from failing the test.
  const [first, second] = await Promise.allSettled([
    transport.open({ host: '127.0.0.1', port: 9 }),
    transport.open(deskTarget()),
  ])
  expect([first.status, second.status]).toEqual(['rejected', 'fulfilled'])
  transport.send(fader(1, 0))
  await vi.waitFor(() => expect(received).toHaveLength(1))
})

test('a taken port fails the opening and is reported', async () => {
  const transport = new OscUdpTransport({ localPort: (await takenPort()).port })
  transports.push(transport)
  const errors: Error[] = []
  transport.onError((error) => errors.push(error))
  await expect(transport.open(deskTarget())).rejects.toThrow('EADDRINUSE')
  // The failure takes two ways, as the rejected opening and to the error listeners, and must reach
  // the latter only once.
  expect(errors).toHaveLength(1)
  expect(transport.isOpen).toBe(false)
})

async function takenPort() {
  const other = createSocket('udp4')
  other.bind(0)
  await once(other, 'listening')
  // Tied to the desk, which `afterEach` closes, so the port is freed even when the test fails.
  desk.once('close', () => other.close())
  return other.address()
}

test('a message larger than the console reads is dropped', async () => {
  const transport = await openTransport()
  // Address and type tag take 4 bytes each, and the text ends with a zero byte: 9 bytes besides
  // the text. For 32768 bytes the text has 32759 characters.
  const textOf = (datagramSize: number) => ({ address: '/a', args: [oscs('x'.repeat(datagramSize - 9))] })
  transport.send(textOf(MAX_DATAGRAM))
  // OSC pads to multiples of four, so this is the next possible size.
  transport.send(textOf(MAX_DATAGRAM + 4))
  // Read at once, before the socket can report on the large datagram, so only the transport's own
  // limit counts here.
  expect(transport.getStats()).toMatchObject({ txMessages: 1, txBytes: MAX_DATAGRAM, droppedMessages: 1 })
})

test('bad datagrams and failing listeners don’t keep later messages from arriving', async () => {
  const logged: string[] = []
  const note = (message: string) => logged.push(message)
  const transport = await openTransport({ logger: { ...nullLogger, warn: note, error: note } })
  const heard: ReceivedOscMessage[] = []
  // Registered first, so that its error would keep the message from the second listener if it
  // weren't caught.
  transport.onMessage(() => {
    throw new Error('boom')
  })
  transport.onMessage((message) => heard.push(message))

  const junk = Buffer.from('junk')
  await deskSends(transport, junk, junk, encodeOsc({ address: '/ch/1/mute', args: [osci(1)] }))
  await vi.waitFor(() => expect(heard).toHaveLength(1))
  expect(heard[0]).toMatchObject({ address: '/ch/1/mute', from: { address: '127.0.0.1', port: desk.address().port } })
  // Two bad datagrams give one warning, because the second follows within the quiet period. Both
  // still count as dropped.
  expect(logged).toEqual(['Discarded malformed OSC datagram', 'OSC listener threw'])
  // The bytes include the bad datagrams: 4 + 4 + 20, where the message has 12 for its padded
  // address, 4 for the type tag and 4 for the number.
  expect(transport.getStats()).toMatchObject({ rxMessages: 1, rxBytes: 28, droppedMessages: 2 })
})

test('only the console is listened to', async () => {
  let local = 0
  // The log entry of the opening is where the local port can be read. Entries without one give
  // NaN, which `||=` passes over.
  const logger = { ...nullLogger, debug: (_: string, data?: LogData) => (local ||= Number(data?.local)) }
  const transport = new OscUdpTransport({ logger })
  transports.push(transport)
  // Opening only binds the local socket, so it completes although nobody answers there.
  await transport.open({ host: '192.0.2.77', port: 2223 }) // a console elsewhere
  const heard = vi.fn()
  transport.onMessage(heard)
  desk.send(encodeOsc(fader(1, 10)), local, '127.0.0.1')
  // That nothing arrives can't be waited for, so the datagram gets 30 ms, ample on the loopback
  // interface.
  await new Promise((resolve) => setTimeout(resolve, 30))
  expect(heard).not.toHaveBeenCalled()
  // Not even the bytes are counted: the sender's address is compared before the datagram is
  // handled.
  expect(transport.getStats().rxBytes).toBe(0)
})
