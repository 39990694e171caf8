/*
 * Runs against an emulated console on local ports and checks that the cache catches up with
 * changes the console didn't report or the network lost. Each test connects a ConnectionService
 * over real UDP, waits until its `sync` state is gone, changes values at the emulator and then
 * looks them up in the ConsoleStateCache that was handed to the connection. The first test also
 * puts a ConsoleLibraryService on the connection, whose follow-ups to a scene load ask for the
 * further reads.
 */
import { setTimeout as sleep } from 'node:timers/promises'
import { expect, onTestFinished, test, vi } from 'vitest'
import { SMALL_CONSOLE, startOnFreePorts } from '../../../tools/wing-emulator/startOnFreePorts'
import type { ParamKey, ParamValue } from '../../shared/domain/params'
import { ADMIN_POLICY } from '../../shared/permissions/permissions'
import { nullLogger } from '../logging/Logger'
import { WingDriver } from '../protocol/wing/WingDriver'
import { type OscTransport, OscUdpTransport } from '../transport/OscUdpTransport'
import { ConnectionService } from './ConnectionService'
import { ConsoleLibraryService } from './ConsoleLibraryService'
import { ConsoleStateCache } from './ConsoleStateCache'
import { must } from './testing/answers'

/**
 * The offline cache yields nothing, so a test can't pass on values kept from an earlier run.
 */
function connectionOver(cache: ConsoleStateCache, createDriver: (transport: OscTransport) => WingDriver) {
  const connection = new ConnectionService({
    createTransport: () => new OscUdpTransport(),
    createDriver,
    cache,
    offlineCache: { load: async () => undefined, save: async () => {} },
    log: nullLogger,
  })
  onTestFinished(() => connection.disconnect())
  return connection
}

test('what a scene changes at a slow console is known before a scene may be saved here, and no two reads overlap', async () => {
  const desk = await startOnFreePorts({ topology: SMALL_CONSOLE, latencyMs: 10 })
  onTestFinished(() => desk.stop())
  const reads = { running: 0, most: 0, begun: 0 }
  const cache = new ConsoleStateCache()
  const connection = connectionOver(cache, (transport) => {
    const driver = new WingDriver(transport, nullLogger)
    const sync = driver.sync.bind(driver)
    driver.sync = (options) => {
      reads.begun++
      // Counted up before the comparison, so a read that starts while another runs makes `most` 2.
      // The `finally` below counts down after a failed read too.
      reads.most = Math.max(reads.most, ++reads.running)
      return sync(options).finally(() => reads.running--)
    }
    return driver
  })
  // The two follow-ups come 20 and 60 ms after a load instead of 800 and 4000; a further load
  // cancels both and starts them anew.
  const quick = { settleMs: 20, resettleMs: 60 }
  const library = new ConsoleLibraryService(connection, () => ADMIN_POLICY, nullLogger, quick)
  onTestFinished(() => library.dispose())
  await connection.connect({ host: '127.0.0.1', port: desk.port })
  await vi.waitFor(() => expect(connection.getState().sync).toBeUndefined(), 10_000)
  // Until a reading says that a show is open, `step` is refused with a CONFLICT.
  await library.refresh()

  must(await library.step('next', true))
  expect(connection.getState().outdated).toBe(true)
  await vi.waitFor(() => expect(reads.begun).toBe(3), 5000)
  await sleep(100)
  desk.silentSet('/ch/1/pan', 33) // the console is still loading, and the read may have passed it
  await vi.waitFor(() => expect(connection.getState().outdated).toBeUndefined(), 10_000)
  expect(cache.get('ch.1/pan')).toBe(33)
  // With `most` at 1, the fourth read began only after the third had ended.
  expect(reads).toEqual({ running: 0, most: 1, begun: 4 })

  // Loaded once more at the desk, the same scene changes as much.
  desk.silentSet('/ch/1/pan', 66)
  // The active path stays the same here, so the service's comparison of paths finds no new load:
  // the follow-up has to come from `onLoaded`.
  desk.surfaceSet('/$ctl/lib/$action', 'GO')
  // Without seeing it go up first, the next wait could end at once on the state from before this
  // load.
  await vi.waitFor(() => expect(connection.getState().outdated).toBe(true))
  await vi.waitFor(() => expect(connection.getState().outdated).toBeUndefined(), 10_000)
  expect(cache.get('ch.1/pan')).toBe(66)
}, 30_000)

test('whoever saves a scene right after a short gap of the network gets what a hand has muted in it', async () => {
  const desk = await startOnFreePorts({ topology: SMALL_CONSOLE })
  onTestFinished(() => desk.stop())
  const cache = new ConsoleStateCache()
  const connection = connectionOver(cache, (transport) => new WingDriver(transport, nullLogger))
  await connection.connect({ host: '127.0.0.1', port: desk.port })
  await vi.waitFor(() => expect(connection.getState().sync).toBeUndefined(), 10_000)
  desk.setPaused(true)
  desk.surfaceSet('/ch/1/mute', 1)
  await sleep(1200)
  desk.setPaused(false)
  expect(await connection.isStillThere()).toBe(true)
  await connection.caughtUp()
  // Looked up once, without `waitFor`: the value has to be there as soon as `caughtUp` resolves.
  expect(cache.get('ch.1/mute')).toBe(true)
}, 20_000)

test('what the network has lost of the console’s changes in a blink is right again within seconds', async () => {
  const desk = await startOnFreePorts()
  onTestFinished(() => desk.stop())
  const cache = new ConsoleStateCache()
  const nativeEndpoint = { host: '127.0.0.1', port: desk.nativePort }
  const connection = connectionOver(cache, (transport) => new WingDriver(transport, nullLogger, { nativeEndpoint }))
  const contended = vi.fn()
  connection.onState(({ subscriptionContended }) => subscriptionContended && contended())
  await connection.connect({ host: '127.0.0.1', port: desk.port })
  await vi.waitFor(() => expect(connection.getState().sync).toBeUndefined(), 20_000)
  const meters = connection.driver?.createMeterSource()
  onTestFinished(() => meters?.stop())
  // Goes on at the first call of the callback. Without a meter source it would stay pending until
  // the test's time limit.
  await new Promise((arrived) => meters?.start(30, arrived))
  const shown = (key: ParamKey, value: ParamValue) => vi.waitFor(() => expect(cache.get(key)).toBe(value), 5000)

  // Between two heartbeats.
  const heartbeats = () => desk.received.filter((address) => address === '/?').length
  const before = heartbeats()
  // Waiting for the count to rise puts the start of the pause shortly after a heartbeat, not at a
  // random point between two.
  await vi.waitFor(() => expect(heartbeats()).toBeGreaterThan(before), 2000)
  await sleep(200)
  desk.setPaused(true)
  for (const ch of [5, 6, 7]) desk.surfaceSet(`/ch/${ch}/mute`, 1)
  desk.surfaceSet('/ch/40/send/16/on', 0)
  await sleep(200)
  desk.setPaused(false)
  await Promise.all([shown('ch.5/mute', true), shown('ch.40/send.bus.16.on', false)])
  expect(contended).not.toHaveBeenCalled()

  // One word alone: a press, and where a pull has ended.
  desk.silentSet('/ch/5/mute', 0)
  // The cache must end at -30, so taking over the -20 set at the surface isn't enough.
  desk.surfaceSet('/ch/40/send/16/lvl', -20)
  desk.silentSet('/ch/40/send/16/lvl', -30)
  await Promise.all([shown('ch.5/mute', false), shown('ch.40/send.bus.16.level', -30)])
}, 40_000)
