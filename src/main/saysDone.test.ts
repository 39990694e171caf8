import { expect, test } from 'vitest'
import type { WingEmulator } from '../../tools/wing-emulator/WingEmulator'
import type { ConsoleServices } from './consoleServices'
import { must } from './services/testing/answers'
import { addressOf, desksAtWork } from './testing/desksAtWork'

// Whoever reads "done" in a show relies on it: every action that answers with success has a row here.

interface Action {
  /** A part of the first datagram that matters: it gets lost. */
  loses: string
  /** Whether it says that all has arrived. */
  act(services: ConsoleServices): Promise<boolean>
  /** What the console holds once it has. */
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
    arrived: { '/ch/1/name': 'Kick', '/ch/1/in/conn/in': 7, '/io/in/LCL/7/vph': 1, '/io/in/LCL/1/vph': 0 },
  },
}

const work = desksAtWork()

async function atDesk() {
  const console = await work.desk('FOH')
  await work.services.connection.connect(addressOf(console))
  await work.readInFull()
  return console
}

test.each(Object.entries(ACTIONS))('%s: done although a datagram was lost', async (_, { act, arrived, loses }) => {
  const console = await atDesk()
  console.dropNextWrites(loses)
  expect(await act(work.services)).toBe(true)
  expect(Object.fromEntries(Object.keys(arrived).map((address) => [address, console.getValue(address)]))).toEqual(
    arrived,
  )
})

test.each(Object.entries(ACTIONS))('%s: not done on a console that has fallen silent', async (_, { act }) => {
  const console = await atDesk()
  const shown = work.services.cache.snapshot()
  console.setPaused(true)
  expect(await act(work.services)).toBe(false)
  expect(work.services.cache.snapshot()).toEqual(shown)
})
