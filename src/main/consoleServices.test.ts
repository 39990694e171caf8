import { mkdtemp, readFile, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { SMALL_CONSOLE, startOnFreePorts } from '../../tools/wing-emulator/startOnFreePorts'
import type { WingEmulator } from '../../tools/wing-emulator/WingEmulator'
import { DEFAULT_PREFERENCES } from '../shared/defaults/preferences'
import { FULL_SCENE_SCOPE } from '../shared/domain/scenes'
import { ADMIN_POLICY } from '../shared/permissions/permissions'
import { type ConsoleServices, createConsoleServices } from './consoleServices'
import { Logger, nullLogger } from './logging/Logger'
import { createAppPaths } from './persistence/appPaths'
import { JsonFileStore } from './persistence/JsonFileStore'
import { must } from './services/testing/answers'

// Everything as the application joins it, with files of its own, against simulated consoles over the network.

let folder: string
let services: ConsoleServices
const consoles: WingEmulator[] = []

beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), 'corvane-desks-'))
  services = createConsoleServices({
    store: new JsonFileStore(nullLogger),
    paths: createAppPaths(folder, folder),
    logger: new Logger({ sinks: [] }),
    caller: () => new AbortController().signal,
    policy: () => ADMIN_POLICY,
    preferences: () => DEFAULT_PREFERENCES,
    forkEmulator: () => {
      throw new Error('No emulator is asked for')
    },
  })
})

afterEach(async () => {
  services.library.dispose()
  services.meters.dispose()
  await services.connection.disconnect()
  await services.linked.dispose()
  for (const console of consoles.splice(0)) await console.stop()
  await rm(folder, { recursive: true })
})

async function desk(serial: string, faderDb: number) {
  const console = await startOnFreePorts({ serial, topology: SMALL_CONSOLE })
  consoles.push(console)
  console.silentSet('/ch/1/fdr', faderDb)
  return console
}

const at = ({ port, nativePort }: WingEmulator) => ({ host: '127.0.0.1', port, nativePort })

const readInFull = () =>
  vi.waitFor(() => {
    const { status, sync } = services.connection.getState()
    expect({ status, sync }).toEqual({ status: 'connected', sync: undefined })
  }, 15_000)

test('scenes stay with their desk, whatever else goes on', async () => {
  const { cache, connection, params, scenes } = services
  const [foh, mons] = [await desk('FOH', -10), await desk('MONS', -20)]
  const faderOf = (console: WingEmulator) => console.getValue('/ch/1/fdr')
  void connection.connect(at(mons))
  await connection.connect(at(foh))
  await readInFull()
  const song = must(await scenes.save({ name: 'Song', scope: FULL_SCENE_SCOPE }))

  // Blanked during a recall: the backup holds what the recall has set.
  must(params.set([{ key: 'ch.1/fader', value: 3 }], false))
  const recalling = scenes.recall({ id: song.id, confirmed: true })
  const { backup } = must(await scenes.blank({ keepRouting: false, confirmed: true }))
  must(await recalling)
  expect(must(await scenes.recall({ id: backup.id, confirmed: true })).skipped).toBe(0)
  await vi.waitFor(() => expect([faderOf(foh), foh.getValue('/fx/1/mdl')]).toEqual([-10, 'HALL']), 15_000)

  // The engineer turns to the other desk during a recall, and somebody's finger is on a fader.
  params.beginTouch(['ch.1/fader'])
  const overtaken = scenes.recall({ id: song.id, confirmed: true })
  await connection.connect(at(mons))
  params.set([{ key: 'ch.1/fader', value: 3 }], true)
  await overtaken
  await readInFull()
  expect([faderOf(mons), cache.get('ch.1/fader')]).toEqual([-20, -20])

  connection.resync('as after a sleep')
  await connection.disconnect()
  const copy = JSON.parse(await readFile(join(folder, 'cache', 'MONS.json'), 'utf8'))
  expect(copy.values['ch.1/fader']).toBe(-20)
}, 60_000)

test('a scene of the console that is loaded right after a recall here stays as it is', async () => {
  const { cache, connection, library, scenes } = services
  const foh = await desk('FOH', -10)
  await connection.connect(at(foh))
  await readInFull()
  const song = must(await scenes.save({ name: 'Song', scope: FULL_SCENE_SCOPE }))
  foh.surfaceSet('/ch/1/fdr', 0)
  const recalling = scenes.recall({ id: song.id, confirmed: true })
  must(await library.step('next', true))
  must(await recalling)
  await vi.waitFor(() => expect(library.getState()).toMatchObject({ activeIndex: 1 }), 15_000)
  expect([foh.getValue('/ch/1/fdr'), foh.getValue('/ch/1/name')]).toEqual([-6, 'Soundcheck Kick'])
  expect([cache.get('ch.1/fader'), cache.get('ch.1/name')]).toEqual([-6, 'Soundcheck Kick'])
}, 60_000)
