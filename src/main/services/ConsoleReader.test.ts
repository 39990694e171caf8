import { setTimeout as sleep } from 'node:timers/promises'
import { expect, onTestFinished, test, vi } from 'vitest'
import { SMALL_CONSOLE, startOnFreePorts } from '../../../tools/wing-emulator/startOnFreePorts'
import { ADMIN_POLICY } from '../../shared/permissions/permissions'
import { nullLogger } from '../logging/Logger'
import { WingDriver } from '../protocol/wing/WingDriver'
import { OscUdpTransport } from '../transport/OscUdpTransport'
import { ConnectionService } from './ConnectionService'
import { ConsoleLibraryService } from './ConsoleLibraryService'
import { ConsoleStateCache } from './ConsoleStateCache'
import { must } from './testing/answers'

test('what a scene changes at a slow console is known before a scene may be saved here, and no two reads overlap', async () => {
  const desk = await startOnFreePorts({ topology: SMALL_CONSOLE, latencyMs: 10 })
  onTestFinished(() => desk.stop())
  const reads = { running: 0, most: 0, begun: 0 }
  const cache = new ConsoleStateCache()
  const connection = new ConnectionService({
    createTransport: () => new OscUdpTransport(),
    createDriver: (transport) => {
      const driver = new WingDriver(transport, nullLogger)
      const sync = driver.sync.bind(driver)
      driver.sync = (options) => {
        reads.begun++
        reads.most = Math.max(reads.most, ++reads.running)
        return sync(options).finally(() => reads.running--)
      }
      return driver
    },
    cache,
    offlineCache: { load: async () => undefined, save: async () => {} },
    log: nullLogger,
  })
  onTestFinished(() => connection.disconnect())
  const quick = { settleMs: 20, resettleMs: 60 }
  const library = new ConsoleLibraryService(connection, () => ADMIN_POLICY, nullLogger, quick)
  onTestFinished(() => library.dispose())
  await connection.connect({ host: '127.0.0.1', port: desk.port })
  await vi.waitFor(() => expect(connection.getState().sync).toBeUndefined(), 10_000)
  await library.refresh()

  must(await library.step('next', true))
  expect(connection.getState().outdated).toBe(true)
  await vi.waitFor(() => expect(reads.begun).toBe(3), 5000)
  await sleep(100)
  desk.silentSet('/ch/1/pan', 33) // the console is still loading, and the read may have passed it
  await vi.waitFor(() => expect(connection.getState().outdated).toBeUndefined(), 10_000)
  expect(cache.get('ch.1/pan')).toBe(33)
  expect(reads).toEqual({ running: 0, most: 1, begun: 4 })

  // Loaded once more at the desk, the same scene changes as much.
  desk.silentSet('/ch/1/pan', 66)
  desk.surfaceSet('/$ctl/lib/$action', 'GO')
  await vi.waitFor(() => expect(connection.getState().outdated).toBe(true))
  await vi.waitFor(() => expect(connection.getState().outdated).toBeUndefined(), 10_000)
  expect(cache.get('ch.1/pan')).toBe(66)
}, 30_000)
