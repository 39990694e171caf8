/*
 * Times three jobs of a WingDriver over loopback UDP: a full sync, setting a whole scene, and
 * idling with meters running. The emulator and an echo program are child processes, so their
 * processor time stays out of this one's figures. After each sync the same number of datagrams
 * goes to the echo, and the median of those rounds sets the limits for the first two jobs. The
 * steps depend on their order, because the scene is built from the cache that the syncs fill.
 */
import { type ChildProcess, spawn } from 'node:child_process'
import { createSocket } from 'node:dgram'
import { once } from 'node:events'
import { setTimeout as sleep } from 'node:timers/promises'
import { nullLogger } from '../../src/main/logging/Logger'
import { WingDriver } from '../../src/main/protocol/wing/WingDriver'
import { ConsoleSetter } from '../../src/main/services/ConsoleSetter'
import { ConsoleStateCache } from '../../src/main/services/ConsoleStateCache'
import { OscUdpTransport } from '../../src/main/transport/OscUdpTransport'
import { atMost, type BenchRow, median } from './figures'

const IN_FLIGHT = 48
const RUNS = 5
const IDLE_SECONDS = 5

/** What reading a whole console and watching it costs, against the emulator in a process of its own. */
export async function bench(): Promise<BenchRow[]> {
  const emulator = spawn(process.execPath, ['out/main/emulatorCommandLine.cjs'], {
    env: { ...process.env, WING_EMULATOR_PORT: '0' },
    stdio: ['ignore', 'pipe', 'inherit'],
  })
  const echo = spawn(process.execPath, ['-e', ECHO], { stdio: ['ignore', 'pipe', 'inherit'] })
  try {
    // The order in which the emulator prints its ports matters: the first is taken for OSC, the
    // second for the native endpoint.
    const [port = 0, nativePort = 0] = await portsOf(emulator)
    const [echoPort = 0] = await portsOf(echo)
    const transport = new OscUdpTransport()
    await transport.open({ host: '127.0.0.1', port })
    const driver = new WingDriver(transport, nullLogger, { nativeEndpoint: { host: '127.0.0.1', port: nativePort } })
    await driver.loadTopology()
    driver.startSubscription()

    const cache = new ConsoleStateCache()
    // Has to listen before the first sync, or the cache stays without the values that recallMs
    // later sends back.
    driver.onChanges((changes) => cache.apply(changes, 'console'))

    const bare: number[] = []
    const full: number[] = []
    for (let run = 0; run < RUNS; run++) {
      // The counter runs on over all syncs, so only its growth during this one tells how many
      // messages the echo round has to match.
      const { txMessages } = transport.getStats()
      const startedAt = performance.now()
      await driver.sync()
      full.push(performance.now() - startedAt)
      bare.push(await roundTrips(echoPort, transport.getStats().txMessages - txMessages))
    }
    const recall = await recallMs(driver, cache)
    const idle = await idleCpu(driver)
    driver.dispose()
    await transport.close()

    return [
      atMost('read the whole console', median(full), 'ms', 4 * median(bare)),
      atMost('set the whole console to a scene', recall, 'ms', 2 * median(bare)),
      atMost('watch it with 30 meter frames a second', idle, '% of a core', 3),
    ]
  } finally {
    emulator.kill()
    echo.kill()
  }
}

/** Sends back whatever it gets, and says where. */
const ECHO = `
const socket = require('node:dgram').createSocket({ type: 'udp4', lookup: (host, options, found) => found(null, host, 4) })
socket.on('message', (bytes, from) => socket.send(bytes, from.port, from.address))
socket.bind(0, '127.0.0.1', () => console.log('127.0.0.1:' + socket.address().port))
`

async function portsOf(program: ChildProcess): Promise<number[]> {
  const [line] = await once(program.stdout ?? program, 'data')
  return Array.from(String(line).matchAll(/:(\d+)/g), ([, port]) => Number(port))
}

/** How long the network alone takes for as many questions, with as many of them under way. */
async function roundTrips(port: number, count: number): Promise<number> {
  const socket = createSocket({ type: 'udp4', lookup: (host, _options, found) => found(null, host, 4) })
  // An OSC message without arguments. Strings are padded with zeros to a multiple of four bytes: 9
  // + 3 for the address and 1 + 3 for the type tag, 16 in all.
  const question = Buffer.from('/ch/1/fdr\0\0\0,\0\0\0')
  let sent = 0
  let received = 0
  const ask = () => {
    sent++
    socket.send(question, port, '127.0.0.1')
  }
  const startedAt = performance.now()
  // Keeps a steady window. With a count of 100, 48 go out at once, answers 1 to 52 each send one
  // more, and the 100th answer ends the wait.
  await new Promise<void>((resolve) => {
    socket.on('message', () => {
      if (++received === count) resolve()
      else if (sent < count) ask()
    })
    for (let i = 0; i < IN_FLIGHT; i++) ask()
  })
  const took = performance.now() - startedAt
  socket.close()
  return took
}

/** Until the last value has left: for so long a console holds half of each song. */
async function recallMs(driver: WingDriver, cache: ConsoleStateCache): Promise<number> {
  const setter = new ConsoleSetter({ driver, getState: () => ({ status: 'connected' }) }, cache, nullLogger)
  const scene = driver.getDescriptors().flatMap(({ key, readOnly, snapshot }) => {
    const value = cache.get(key)
    return snapshot && !readOnly && value !== undefined ? [{ key, value }] : []
  })
  const took: number[] = []
  for (let run = 0; run < RUNS; run++) {
    const startedAt = performance.now()
    const report = await setter.set(driver, scene)
    // The clock stops once everything is sent. The check of the result is awaited after that, so
    // it neither counts nor runs into the next round.
    await driver.allSent()
    took.push(performance.now() - startedAt)
    await report?.verified
  }
  return median(took)
}

async function idleCpu(driver: WingDriver): Promise<number> {
  const meters = driver.createMeterSource()
  let frames = 0
  meters.start(30, () => frames++)
  const heartbeat = setInterval(() => void driver.ping(), 1000)
  await sleep(1000)
  // The first second is a warm-up, and its frames must not help to pass the check below.
  frames = 0
  const seconds: number[] = []
  for (let second = 0; second < IDLE_SECONDS; second++) {
    const before = process.cpuUsage()
    await sleep(1000)
    const { user, system } = process.cpuUsage(before)
    // The usage is in microseconds, so 30,000 of them in one second make 3 %.
    seconds.push((user + system) / 10_000)
  }
  clearInterval(heartbeat)
  meters.stop()
  // Without meters arriving, the idle figure would look good for nothing. Of the 150 frames due in
  // 5 s, at least 125 have to come.
  if (frames < 25 * IDLE_SECONDS) throw new Error(`Only ${frames} meter frames arrived in ${IDLE_SECONDS} s`)
  return median(seconds)
}
