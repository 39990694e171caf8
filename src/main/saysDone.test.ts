import { expect, test, vi } from 'vitest'
import type { WingEmulator } from '../../tools/wing-emulator/WingEmulator'
import { FULL_SCENE_SCOPE } from '../shared/domain/scenes'
import type { ConsoleServices } from './consoleServices'
import { must } from './services/testing/answers'
import { addressOf, desksAtWork } from './testing/desksAtWork'

// Whoever reads "done" in a show relies on it: every action that answers with success has a row here.

interface Action {
  /** A part of the first datagram that matters: it gets lost. */
  loses: string
  /** Whether it says that all has arrived. */
  act(services: ConsoleServices): Promise<boolean>
  /** What has to be there before the network fails. */
  prepare?(services: ConsoleServices): Promise<unknown>
  /** What the console holds soon afterwards. */
  arrived: Record<string, ReturnType<WingEmulator['getValue']>>
}

const ACTIONS: Record<string, Action> = {
  'values that others build on': {
    loses: 'ch.1.in.conn',
    act: async ({ setConfirmed }) => {
      const changes = [
        { key: 'ch.1/preamp.phantom', value: true },
        { key: 'ch.1/name', value: 'Kick' },
        { key: 'ch.1/input.source.index', value: 7 },
      ] as const
      const { missing } = must(await setConfirmed(changes))
      return missing.length === 0
    },
    arrived: { '/ch/1/name': 'Kick', '/ch/1/in/conn/in': 7, '/io/in/LCL/7/vph': 1 },
  },
  'a scene of this computer': {
    loses: 'ch.2.fdr',
    prepare: savedSong,
    act: async ({ scenes }) => {
      const [song] = must(await scenes.list())
      return (await scenes.recall({ id: `${song?.id}`, confirmed: true })).ok
    },
    arrived: { '/ch/2/fdr': 0 },
  },
  'blanking the console': {
    loses: 'LCL.8.vph',
    act: async ({ scenes }) => (await scenes.blank({ keepRouting: false, confirmed: true })).ok,
    arrived: { '/io/in/LCL/8/vph': 0 },
  },
}

const work = desksAtWork()

async function atDesk() {
  const console = await work.desk('FOH')
  console.silentSet('/ch/1/in/conn/in', 8)
  console.silentSet('/io/in/LCL/8/vph', 1)
  await work.services.connection.connect(addressOf(console))
  await work.readInFull()
  return console
}

test.each(Object.entries(ACTIONS))(
  '%s: done although a datagram was lost',
  async (_, { act, arrived, loses, prepare }) => {
    const console = await atDesk()
    await prepare?.(work.services)
    console.dropNextWrites(loses)
    expect(await act(work.services)).toBe(true)
    await vi.waitFor(() => {
      const held = Object.keys(arrived).map((address) => [address, console.getValue(address)])
      expect(Object.fromEntries(held)).toEqual(arrived)
    }, 5000)
  },
  20_000,
)

test.each(Object.entries(ACTIONS))(
  '%s: not done on a console that has fallen silent',
  async (_, { act, prepare }) => {
    const console = await atDesk()
    await prepare?.(work.services)
    console.setPaused(true)
    expect(await act(work.services)).toBe(false)
  },
  20_000,
)

test('a console that vanishes right after a scene says what is missing once it is back, and takes the rest', async () => {
  const console = await atDesk()
  const { connection, scenes } = work.services
  const id = await savedSong(work.services)
  console.surfaceSet('/ch/2/fdr', -20)
  console.dropNextWrites('ch.2.fdr')
  must(await scenes.recall({ id, confirmed: true }))
  console.setPaused(true)
  await vi.waitFor(() => expect(connection.driver).toBeUndefined(), 10_000)
  console.setPaused(false)
  await vi.waitFor(() => expect(must(scenes.getUnfinished())).toEqual({ name: 'Song', missing: 1 }), 10_000)
  expect(must(await scenes.finish())).toBe(1)
  expect(console.getValue('/ch/2/fdr')).toBe(0)
  await vi.waitFor(() => expect(must(scenes.getUnfinished())).toBeNull(), 5000)
}, 30_000)

async function savedSong({ params, scenes }: ConsoleServices): Promise<string> {
  must(params.set([{ key: 'ch.2/fader', value: 0 }], false))
  return must(await scenes.save({ name: 'Song', scope: FULL_SCENE_SCOPE })).id
}
