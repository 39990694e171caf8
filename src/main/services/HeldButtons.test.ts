import { expect, test, vi } from 'vitest'
import type { ParamChange } from '../../shared/domain/params'
import { ADMIN_POLICY, type PermissionPolicy } from '../../shared/permissions/permissions'
import { nullLogger } from '../logging/Logger'
import { ConsoleStateCache } from './ConsoleStateCache'
import { HeldButtons } from './HeldButtons'
import { ParameterService } from './ParameterService'
import { must, refusal } from './testing/answers'

const TALK = 'sys/talk.A.on'

/** A console with a talkback, and a tablet that reaches it. */
function stage() {
  const written: unknown[] = []
  const driver = {
    hasParam: () => true,
    refresh: vi.fn(),
    verifyWrites: vi.fn(async () => []),
    write(changes: readonly ParamChange[]) {
      written.push(...changes.map(({ value }) => value))
      return { sent: changes.length, skipped: [] }
    },
  }
  let tellSession = (_: unknown) => {}
  const connection = {
    driver: driver as typeof driver | undefined,
    onSession: (listener: typeof tellSession) => {
      tellSession = listener
    },
  }
  const now = { policy: ADMIN_POLICY as PermissionPolicy, serial: 'FOH' }
  const cache = new ConsoleStateCache()
  const params = new ParameterService(connection, cache, () => now.policy, nullLogger)
  const tablet = new AbortController()
  const buttons = new HeldButtons({
    connection,
    cache,
    params,
    policy: () => now.policy,
    serial: () => now.serial,
    caller: () => tablet.signal,
  })
  return {
    buttons,
    driver,
    now,
    written,
    goAway: () => tablet.abort(),
    loseConsole: () => {
      connection.driver = undefined
    },
    findConsole: (serial: string) => {
      now.serial = serial
      connection.driver = driver
      tellSession(driver)
    },
  }
}

test('who goes away lets go of what he still holds, and of nothing else', () => {
  const { buttons, driver, goAway, written } = stage()
  must(buttons.press('sys/talk.B.on', 1, 0))
  buttons.release('sys/talk.B.on')
  must(buttons.press(TALK, true, false))
  expect(written).toEqual([1, 0, true])
  goAway()
  expect(written).toEqual([1, 0, true, false])
  expect(driver.verifyWrites).toHaveBeenLastCalledWith([{ key: TALK, value: false }])
})

test('who has lost his rights can let go, but not press again', () => {
  const { buttons, now, written } = stage()
  must(buttons.press(TALK, true, false))
  now.policy = { ...ADMIN_POLICY, deny: ['mix.solo'] }
  buttons.release(TALK)
  expect(refusal(buttons.press(TALK, true, false))).toMatch('PERMISSION_DENIED')
  buttons.release(TALK)
  expect(written).toEqual([true, false])
})

test.each([
  ['is let go there once it is back', 'FOH', [true, false]],
  ['is none of another console’s', 'MONS', [true]],
])('a button that is let go while the console is away %s', (_, serial, expected) => {
  const { buttons, findConsole, goAway, loseConsole, written } = stage()
  must(buttons.press(TALK, true, false))
  loseConsole()
  goAway()
  findConsole(serial)
  findConsole(serial)
  expect(written).toEqual(expected)
})
