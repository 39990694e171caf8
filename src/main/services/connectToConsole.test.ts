/*
 * Runs the service for the emulator target against stubs that share one mutable `state`, which
 * begins connected to FOH. Starting the emulator moves that state to `meanwhile`, so the target
 * left at the end shows whether the service still went on to connect.
 */
import { expect, test } from 'vitest'
import type { ConnectionState } from '../../shared/domain/connection'
import { type ConnectionTarget, EMULATOR_TARGET, type EmulatorState } from '../../shared/domain/console'
import { connectToConsole } from './connectToConsole'

const FOH = { host: '10.0.0.1', port: 2223 }
const MONS = { host: '10.0.0.2', port: 2223 }

test.each<[string, EmulatorState['status'], ConnectionTarget, ConnectionTarget]>([
  ['the emulator answers', 'running', FOH, EMULATOR_TARGET],
  ['it cannot start', 'failed', FOH, FOH],
  ['somebody has turned to another console meanwhile', 'running', MONS, MONS],
])('a console in use is left for the emulator only once that answers: %s', async (_, status, meanwhile, expected) => {
  let state: ConnectionState = { status: 'connected', target: FOH }
  const connection = {
    getState: () => state,
    // Ignores the second argument, the prepare callback, so `start` runs just once here, before
    // the switch.
    connect: async (target: ConnectionTarget) => {
      state = { status: 'connected', target }
      return state
    },
  }
  const emulator = {
    start: async () => {
      expect(state.target).toBe(FOH)
      await connection.connect(meanwhile)
      return { status }
    },
  }
  expect(await connectToConsole(EMULATOR_TARGET, { connection, emulator })).toMatchObject({ target: expected })
})
