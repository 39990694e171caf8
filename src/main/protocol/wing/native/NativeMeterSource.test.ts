/*
 * Runs the meter source against a small console on the loopback address. The console takes framed
 * requests over TCP and answers over UDP to the port that the request names. Its sockets and
 * counters live in one shared object that is renewed before each test, and the sources are
 * collected so that they can be stopped afterwards.
 */
import { createSocket } from 'node:dgram'
import { once } from 'node:events'
import { type AddressInfo, createServer, type Socket } from 'node:net'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { MeterLayout } from '../../../../shared/domain/meters'
import { nullLogger } from '../../../logging/Logger'
import { type NativeMeterOptions, WingNativeMeterSource } from './NativeMeterSource'
import { NRP_CHANNEL, NrpDecoder } from './nrpFraming'

const LAYOUT: MeterLayout = { version: 1, slots: [{ strip: 'ch.1', signal: 'level', channel: 0 }] }

/** A console that answers every meter request with one frame. */
const desk = { server: createServer(), udp: createSocket('udp4'), links: new Set<Socket>(), requests: 0, renewals: 0 }
const sources: WingNativeMeterSource[] = []

beforeEach(async () => {
  // A closed datagram socket cannot be used again, so each test gets new ones.
  Object.assign(desk, { server: createServer(), udp: createSocket('udp4'), requests: 0, renewals: 0 })
  desk.links.clear()
  desk.server.on('connection', (link) => {
    desk.links.add(link)
    link.on('close', () => desk.links.delete(link))
    // Without a listener, a connection reset would be thrown as an uncaught error.
    link.on('error', () => {})
    // One decoder for each link, as the current channel belongs to its stream.
    const decoder = new NrpDecoder((channel, payload) => channel === NRP_CHANNEL.meters && answer(Buffer.from(payload)))
    link.on('data', (chunk) => decoder.push(chunk))
  })
  desk.server.listen(0, '127.0.0.1')
  await once(desk.server, 'listening')
})

afterEach(() => {
  // Sources stop first; otherwise they would take the destroyed links for a failure and schedule a
  // new connection.
  for (const source of sources.splice(0)) source.stop()
  for (const link of desk.links) link.destroy()
  desk.server.close()
  desk.udp.close()
})

function answer(payload: Buffer) {
  // A whole request begins with the port token; a renewal holds only the report id.
  if (payload[0] !== 0xd3) {
    desk.renewals++
    return
  }
  desk.requests++
  const port = payload.readUInt16BE(1)
  // A report id of four bytes, taken from offset 4 of the request, and then the eight words of the
  // only strip. Word 2 is its left output: -2560 / 256 gives -10 dB.
  const frame = Buffer.alloc(4 + 2 * 8)
  payload.copy(frame, 0, 4, 8)
  frame.writeInt16BE(-10 * 256, 4 + 2 * 2)
  const foreign = Buffer.from(frame)
  // The source draws its ids from 1 upwards, so 0 is never its own.
  foreign.writeUInt32BE(0) // somebody else's report
  desk.udp.send(foreign, port, '127.0.0.1')
  desk.udp.send(frame, port, '127.0.0.1')
}

function meters(options: NativeMeterOptions) {
  const endpoint = { host: '127.0.0.1', port: (desk.server.address() as AddressInfo).port }
  const source = new WingNativeMeterSource(LAYOUT, endpoint, nullLogger, options)
  sources.push(source)
  return source
}

test('delivers its own frames, and asks again after a lost connection', async () => {
  const frames: number[][] = []
  meters({ reconnectMs: 10, renewMs: 10 }).start(30, (values) => frames.push([...values]))
  // One request brings one frame of its own, so a foreign frame let through would show up here as
  // a second entry.
  await vi.waitFor(() => expect(frames).toEqual([[-10]]))
  await vi.waitFor(() => expect(desk.renewals).toBeGreaterThan(1))
  for (const link of desk.links) link.destroy()
  await vi.waitFor(() => expect(frames).toEqual([[-10], [-10]]))
})

test('repeats its request when frames stop', async () => {
  // After 20 ms without a frame, the next renewal tick sends the whole request again, over the
  // same link.
  meters({ renewMs: 10, staleMs: 20 }).start(30, () => {})
  await vi.waitFor(() => expect(desk.requests).toBeGreaterThan(2))
  expect(desk.links.size).toBe(1)
})

test('however quickly it is started and stopped, no connection stays open and no frame comes late', async () => {
  const source = meters({ reconnectMs: 5 })
  const replaced = vi.fn()
  const current = vi.fn()
  source.start(30, replaced)
  // Replaces the first run before its socket is bound, so that run never connects.
  source.start(30, current)
  await vi.waitFor(() => expect(current).toHaveBeenCalled())
  expect(desk.links.size).toBe(1)

  source.start(30, replaced)
  source.stop()
  await vi.waitFor(() => expect(desk.links.size).toBe(0))
  // Several times the reconnect delay, so that a leftover timer would have opened a link by now.
  await new Promise((resolve) => setTimeout(resolve, 30))
  expect(desk.links.size).toBe(0)
  expect(replaced).not.toHaveBeenCalled()
})
