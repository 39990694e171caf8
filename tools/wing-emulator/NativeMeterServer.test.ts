/*
 * Drives the emulator's meters as a remote does, over a real TCP connection for the requests and a
 * real UDP socket for the frames. Each test sends its requests with `ask`, then takes a fresh
 * frame with `nextFrame`, which reads it with the parser in `src/main`. Emulator, sockets and
 * collected frames are shared variables that are set up anew before each test.
 */
import { createSocket, type Socket as UdpSocket } from 'node:dgram'
import { connect, type Socket } from 'node:net'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { parseMeterPacket } from '../../src/main/protocol/wing/native/meterPlan'
import { NRP_CHANNEL, NrpEncoder } from '../../src/main/protocol/wing/native/nrpFraming'
import { startOnFreePorts } from './startOnFreePorts'
import type { WingEmulator } from './WingEmulator'

const CHANNELS_1_AND_2_WITH_ANALYSER = [0xdc, 0xa0, 0, 1, 0xaa, 0xde]
const REPORT_7 = [0xd4, 0, 0, 0, 7]

let emulator: WingEmulator
let udp: UdpSocket
let tcp: Socket
let frames: Buffer[]

beforeEach(async () => {
  emulator = await startOnFreePorts()
  frames = []
  udp = createSocket('udp4').on('message', (frame) => frames.push(frame))
  await new Promise<void>((bound) => udp.bind(0, '127.0.0.1', bound))
  tcp = connect(emulator.nativePort, '127.0.0.1').setNoDelay()
  await new Promise((connected) => tcp.once('connect', connected))
})

afterEach(async () => {
  vi.useRealTimers()
  tcp.destroy()
  udp.close()
  await emulator.stop()
})

/**
 * A function, since the port is new in each test. It goes out high byte first: 50000 becomes 195,
 * 80.
 */
const clientPort = () => [0xd3, udp.address().port >> 8, udp.address().port & 0xff]

/** Byte by byte: the stream can be cut anywhere. */
async function ask(...bytes: number[]) {
  for (const byte of new NrpEncoder().encode(NRP_CHANNEL.meters, bytes)) {
    tcp.write(Buffer.of(byte))
    await new Promise(setImmediate)
  }
}

async function nextFrame(timeout = 1000) {
  await new Promise(setImmediate) // lets a frame in that was built before the test's latest change
  frames = []
  // Throws until a frame is there, so `waitFor` tries again and, at the timeout, rejects with 'No
  // frame'.
  const read = () => {
    const packet = parseMeterPacket(frames[0] ?? Buffer.of())
    if (!packet) throw new Error('No frame')
    return packet
  }
  return vi.waitFor(read, { timeout })
}

test('a client gets the strips and the analyser that it asked for', async () => {
  await ask(...clientPort(), ...REPORT_7, ...CHANNELS_1_AND_2_WITH_ANALYSER)
  const { reportId, words } = await nextFrame()
  expect(reportId).toBe(7)
  // Two strips of 8 words each, then 120 analyser bands.
  expect(words).toHaveLength(2 * 8 + 120)
  expect(emulator.meterRequests).toEqual([`port=${udp.address().port}`, 'collection id=7 strips=2 rta'])
})

test('outputs follow the fader and the mute groups', async () => {
  await ask(...clientPort(), ...REPORT_7, 0xdc, 0xa0, 0, 0xde)
  // Words count in 1/256 dB, so silence at -120 dB arrives as -30720.
  const outputDb = async () => ((await nextFrame()).words[2] ?? 0) / 256
  expect(await outputDb()).toBe(-120)
  emulator.surfaceSet('/ch/1/fdr', 0)
  expect(await outputDb()).toBeGreaterThan(-60)
  emulator.surfaceSet('/ch/1/tags', 'vocals,#m2')
  emulator.surfaceSet('/mgrp/2/mute', 1)
  expect(await outputDb()).toBe(-120)
})

test('a report ends 5 s after its last renewal, and comes back when it is renewed', async () => {
  // Only the clock that reports expire by is faked; the frame interval and the sockets run in real
  // time.
  vi.useFakeTimers({ toFake: ['performance'] })
  await ask(...clientPort(), ...REPORT_7, ...CHANNELS_1_AND_2_WITH_ANALYSER)
  await nextFrame()
  vi.advanceTimersByTime(5001)
  await expect(nextFrame(150)).rejects.toThrow('No frame')
  // The renewal alone is enough: the server still has the port and the collection.
  await ask(...REPORT_7)
  await nextFrame()
})

test('a dropped client has to ask again', async () => {
  await ask(...clientPort(), ...REPORT_7, ...CHANNELS_1_AND_2_WITH_ANALYSER)
  await nextFrame()
  const closed = new Promise((closed) => tcp.once('close', closed))
  emulator.dropNativeConnections()
  await closed
  await expect(nextFrame(150)).rejects.toThrow('No frame')
})
