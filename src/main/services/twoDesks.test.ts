import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { SMALL_CONSOLE, startOnFreePorts } from '../../../tools/wing-emulator/startOnFreePorts'
import type { WingEmulator } from '../../../tools/wing-emulator/WingEmulator'
import { liveSerial } from '../../shared/domain/connection'
import { ADMIN_POLICY } from '../../shared/permissions/permissions'
import { nullLogger } from '../logging/Logger'
import { WingDriver } from '../protocol/wing/WingDriver'
import { OscUdpTransport } from '../transport/OscUdpTransport'
import { ConnectionService } from './ConnectionService'
import { ConsoleStateCache } from './ConsoleStateCache'
import { HeldButtons } from './HeldButtons'
import { LinkedDeskService } from './LinkedDeskService'
import { ParameterService } from './ParameterService'
import { must } from './testing/answers'

// The whole road, from the services to two simulated consoles over the network.

const { SETTLE_MS } = LinkedDeskService
const stops: (() => Promise<unknown>)[] = []

beforeEach(() => {
  LinkedDeskService.SETTLE_MS = 20
})

afterEach(async () => {
  LinkedDeskService.SETTLE_MS = SETTLE_MS
  for (const stop of stops.splice(0).reverse()) await stop()
})

async function desk(serial: string) {
  const console = await startOnFreePorts({ serial, topology: SMALL_CONSOLE })
  stops.push(() => console.stop())
  return console
}

const at = ({ port, nativePort }: WingEmulator) => ({ host: '127.0.0.1', port, nativePort })

function connection(cache: ConsoleStateCache) {
  const service = new ConnectionService(
    {
      createTransport: () => new OscUdpTransport(),
      createDriver: (transport) => new WingDriver(transport, nullLogger),
      cache,
      offlineCache: { load: async () => undefined, save: async () => {} },
      log: nullLogger,
    },
    { heartbeatIntervalMs: 100, reconnectIntervalMs: 100, identifyTimeoutMs: 200 },
  )
  stops.push(() => service.disconnect())
  return service
}

test('two desks are mixed, lost, won back and swapped', async () => {
  const [foh, mons] = [await desk('S1'), await desk('S2')]
  const cache = new ConsoleStateCache()
  const primary = connection(cache)
  const linked = new LinkedDeskService({
    createConnection: connection,
    store: { readOptional: async () => undefined, write: async () => {} },
    file: '',
    log: nullLogger,
    policy: () => ADMIN_POLICY,
    primaryState: () => primary.getState(),
    connectPrimary: (target) => primary.connect(target),
  })
  primary.onState((state) => linked.primaryChanged(state))
  const settled = () =>
    vi.waitFor(() => {
      for (const { status, sync } of [primary.getState(), linked.getState().connection]) {
        expect({ status, sync }).toEqual({ status: 'connected', sync: undefined })
      }
    }, 15_000)

  await primary.connect(at(foh))
  await linked.link(at(mons))
  await settled()
  mons.dropNextWrites('/ch/1/name')
  expect(await linked.set([{ key: 'ch.1/name', value: 'Wedge' }])).toMatchObject({ value: { applied: 1 } })
  expect(mons.getValue('/ch/1/name')).toBe('Wedge')
  expect(foh.getValue('/ch/1/name')).not.toBe('Wedge')

  foh.setPaused(true)
  await vi.waitFor(() => expect(primary.getState().status).toBe('reconnecting'), 5000)
  foh.silentSet('/ch/2/fdr', -12)
  foh.setPaused(false)
  await settled()
  expect(cache.get('ch.2/fader')).toBe(-12)

  const talking = new AbortController()
  const policy = () => ADMIN_POLICY
  const buttons = new HeldButtons({
    connection: primary,
    cache,
    params: new ParameterService(primary, cache, policy, nullLogger),
    policy,
    log: nullLogger,
    note: { add: async () => {}, of: async () => [], remove: () => {} },
    serial: () => liveSerial(primary.getState()),
    caller: () => talking.signal,
    scenesLoaded: () => 0,
  })
  must(await buttons.press('sys/talk.A.on', true, false))
  await vi.waitFor(() => expect(foh.getValue('/cfg/talk/A/$on')).toBe(1))

  expect((await linked.swap()).ok).toBe(true)
  // Nobody who lets go from now on reaches that desk.
  expect(foh.getValue('/cfg/talk/A/$on')).toBe(0)
  await settled()
  expect(primary.getState().identity?.serial).toBe('S2')
  expect(cache.get('ch.1/name')).toBe('Wedge')
  expect(linked.getState().connection.identity?.serial).toBe('S1')
  expect([foh.hasSubscriber(), mons.hasSubscriber()]).toEqual([true, true])
}, 60_000)
