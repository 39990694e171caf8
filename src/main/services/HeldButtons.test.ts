/*
 * Buttons are pressed and let go through the real parameter service and state cache, down to a
 * driver that only records what it is sent. `written` shows what reached the console and in which
 * order, and the cache shows what the application believes. Tests steer the surroundings through
 * `now` and the functions that `stage` returns: who calls, which console is connected, whether the
 * link stands. Two stages on one `Disk` are two runs of the application. A release is checked 300
 * ms after it was sent, so tests that need this check to be over sleep for 320 ms.
 */
import { setTimeout as sleep } from 'node:timers/promises'
import { expect, test, vi } from 'vitest'
import type { ParamChange, ParamKey, ParamValue } from '../../shared/domain/params'
import { ADMIN_POLICY, type PermissionPolicy } from '../../shared/permissions/permissions'
import { nullLogger } from '../logging/Logger'
import type { WriteMode } from '../protocol/consoleDriver'
import { ConsoleStateCache } from './ConsoleStateCache'
import { HeldButtons } from './HeldButtons'
import { HeldButtonsNote } from './HeldButtonsNote'
import { ParameterService } from './ParameterService'
import { must, refusal } from './testing/answers'

const TALK = 'sys/talk.A.on'

/** What lies on the disk while the application runs. */
class Disk {
  file: unknown
  readOptional = async () => this.file as undefined
  write = async (_: string, data: unknown) => {
    this.file = data
  }
  remove = async () => {
    this.file = undefined
  }
}

/** A console with a talkback, and a tablet that reaches it. */
function stage(disk = new Disk()) {
  const note = new HeldButtonsNote(disk, 'held-buttons.json')
  const written: unknown[] = []
  const handledAt = new Map<ParamKey, number>()
  const driver = {
    // Equal times count as handled, since a press and a write right after it may read the same
    // clock value.
    handledSince: (key: ParamKey, time: number) => (handledAt.get(key) ?? 0) >= time,
    hasParam: () => true,
    refresh: vi.fn(),
    tellNow: () => {},
    verifyWrites: vi.fn(async (_: readonly ParamChange[]) => []),
    write(changes: readonly ParamChange[], mode: WriteMode) {
      if (mode === 'immediate') for (const { key } of changes) handledAt.set(key, performance.now())
      // Only values are kept, without their keys, and a change that is sent in several copies
      // appears once for each copy.
      written.push(...changes.map(({ value }) => value))
      return { sent: changes.length, skipped: [] }
    },
  }
  let tellSession = (_: unknown) => {}
  let leave = () => {}
  // The driver is there from the start without a session being announced, so nothing owed or noted
  // is paid until a test calls `findConsole`.
  const connection = {
    driver: driver as typeof driver | undefined,
    onSession: (listener: typeof tellSession) => {
      tellSession = listener
    },
    onLeave: (listener: () => void) => {
      leave = listener
    },
  }
  const now = { policy: ADMIN_POLICY as PermissionPolicy, serial: 'FOH', scenesLoaded: 0, isAtLaptop: false }
  const cache = new ConsoleStateCache()
  const params = new ParameterService(connection, cache, () => now.policy, nullLogger)
  // Holds are kept by abort signal, so these two signals are two people. Aborting one runs its
  // listeners at once: the release is already written when `goAway` returns.
  const tablet = new AbortController()
  const laptop = new AbortController()
  const buttons = new HeldButtons({
    connection,
    cache,
    params,
    policy: () => now.policy,
    serial: () => now.serial,
    note,
    log: nullLogger,
    caller: () => (now.isAtLaptop ? laptop : tablet).signal,
    scenesLoaded: () => now.scenesLoaded,
  })
  return {
    buttons,
    cache,
    driver,
    now,
    written,
    setByHand: (key: ParamKey, value: ParamValue) => must(params.set([{ key, value }], false)),
    goAway: () => tablet.abort(),
    leaveConsole: () => leave(),
    loseConsole: () => {
      connection.driver = undefined
      tellSession(undefined)
    },
    findConsole: (serial: string) => {
      // Serial number and driver have to be in place before the session is told, because the
      // listener reads both at once to decide which releases belong to this console.
      now.serial = serial
      connection.driver = driver
      tellSession(driver)
    },
  }
}

type Stage = ReturnType<typeof stage>

test('who goes away lets go of what he still holds, and of nothing else', async () => {
  const { buttons, driver, goAway, written } = stage()
  must(await buttons.press('sys/talk.B.on', 1, 0))
  buttons.release('sys/talk.B.on')
  must(await buttons.press(TALK, true, false))
  expect(written).toEqual([1, 0, true])
  goAway()
  expect(written).toEqual([1, 0, true, false])
  // The check starts only after the echo time, hence the wait.
  await vi.waitFor(() => expect(driver.verifyWrites.mock.lastCall?.[0]).toEqual([{ key: TALK, value: false }]))
})

test('a cough button mutes while it is held, and leaves a microphone muted that was muted before', async () => {
  const { buttons, cache, setByHand, written } = stage()
  for (let times = 0; times < 2; times++) {
    must(await buttons.press('ch.1/mute', true, false))
    buttons.release('ch.1/mute')
  }
  expect(written).toEqual([true, false, true, false])
  // Right after a cough, too.
  setByHand('ch.1/mute', true)
  // The release of the last cough is still waiting for its check, but the mute set by hand
  // overrules it. So the channel counts as muted before, and this press comes back to `true`.
  must(await buttons.press('ch.1/mute', true, false))
  buttons.release('ch.1/mute')
  expect(cache.get('ch.1/mute')).toBe(true)
})

test('what a scene or a hand sets while a button is down stays so when it is let go, and a scene saved before holds it', async () => {
  const byHand = () => {}
  // A scene of this computer goes through `withoutHeld` first. A change for a held channel is not
  // applied then, but becomes, or is dropped in favour of, what the release writes.
  const here =
    (key: ParamKey, value: ParamValue) =>
    ({ buttons, cache }: Stage) => {
      cache.apply(buttons.withoutHeld([{ key, value }]), 'scene')
    }
  // A scene of the console itself is seen only by its count and by the values it reports, which go
  // into the cache without passing `withoutHeld`.
  const atConsole =
    (...reported: ParamChange[]) =>
    ({ cache, now }: Stage) => {
      cache.apply(reported, 'console')
      now.scenesLoaded++
    }
  // In each row, `down` is pressed, `load` happens while it is held, and `after` is the expected
  // result. With the fader at 0, a report of -5 differs from what the button has set, so the
  // release is dropped and -5 stays; without a report the cache still holds 0 and the release
  // writes -144. A talkback is never overruled and closes in both of its rows.
  for (const [key, down, up, load, after] of [
    ['ch.1/mute', true, false, byHand, false],
    ['ch.1/mute', true, false, here('ch.1/mute', true), true],
    ['ch.1/mute', true, false, here('ch.2/mute', true), false],
    ['ch.1/mute', false, true, here('ch.1/mute', false), true],
    ['ch.1/mute', true, false, ({ setByHand }: Stage) => setByHand('ch.1/mute', true), true],
    ['ch.1/mute', false, true, ({ setByHand }: Stage) => setByHand('ch.1/mute', false), true],
    // The console tells only of what it changes: whether the scene wants it muted can't be known.
    ['ch.1/mute', true, false, atConsole(), true],
    ['ch.1/mute', false, true, atConsole(), true],
    ['ch.1/fader', 0, -144, atConsole({ key: 'ch.1/fader', value: -5 }), -5],
    ['ch.1/fader', 0, -144, atConsole(), -144],
    [TALK, true, false, here(TALK, true), false],
    [TALK, true, false, atConsole(), false],
  ] as const) {
    const desk = stage()
    must(await desk.buttons.press(key, down, up))
    load(desk)
    // A scene saved at this moment takes the value the button comes back to, and the cached one
    // where the release is overruled.
    const saved = desk.buttons.comingBack().get(key) ?? desk.cache.get(key)
    desk.buttons.release(key)
    expect([saved, desk.cache.get(key)]).toEqual([after, after])
  }
})

test('whoever has coughed through a cue of the console is told that he is still muted, at his next cough too', async () => {
  const { buttons, now } = stage()
  must(await buttons.press('ch.1/mute', true, false))
  now.scenesLoaded++
  expect(refusal(buttons.release('ch.1/mute'))).toMatch(/^CONFLICT .* has muted it/)
  // The first release was dropped, so the channel is still muted. This press finds it so, comes
  // back to `true`, and its release has to give the same warning.
  must(await buttons.press('ch.1/mute', true, false))
  expect(refusal(buttons.release('ch.1/mute'))).toMatch(/^CONFLICT .* has muted it/)
  must(await buttons.press('ch.2/mute', true, false))
  must(buttons.release('ch.2/mute'))
})

test('a cue opens no microphone while somebody coughs, and none that it mutes once both cough buttons are let go', async () => {
  const { buttons, cache, goAway, now } = stage()
  const cue = (value: boolean) => cache.apply(buttons.withoutHeld([{ key: 'ch.1/mute', value }]), 'scene')
  cue(true)
  must(await buttons.press('ch.1/mute', true, false))
  // The cue is withheld and only changes what the release will write, from `true` to `false`; the
  // next cue turns it back to `true`.
  cue(false)
  expect(cache.get('ch.1/mute')).toBe(true)
  cue(true)
  now.isAtLaptop = true
  // The second holder takes over the value that the first one's button comes back to.
  must(await buttons.press('ch.1/mute', true, false))
  goAway()
  buttons.release('ch.1/mute')
  expect(cache.get('ch.1/mute')).toBe(true)
})

test('a scene that comes right after a cough is not undone by the check of the release', async () => {
  const { buttons, driver, now } = stage()
  must(await buttons.press('ch.1/mute', true, false))
  buttons.release('ch.1/mute')
  // The release is already sent but not yet checked. The higher count overrules it, so the check,
  // which could write the old value again, is skipped.
  now.scenesLoaded++
  await sleep(320)
  expect(driver.verifyWrites).not.toHaveBeenCalled()
})

test('a scene that comes right after somebody has spoken does not open his microphone again', async () => {
  const { buttons } = stage()
  must(await buttons.press('ch.1/mute', false, true))
  buttons.release('ch.1/mute')
  const others = [{ key: 'ch.2/mute', value: false }] as const
  // The release closes the channel and is still owed, so the scene's `false` for it is filtered
  // out, while the other channel passes.
  expect(buttons.withoutHeld([{ key: 'ch.1/mute', value: false }, ...others])).toEqual(others)
})

test('what two people hold stays down until both have let go', async () => {
  for (const key of [TALK, 'ch.1/mute'] as const) {
    const { buttons, cache, goAway, now } = stage()
    must(await buttons.press(key, true, false))
    now.isAtLaptop = true
    // Without taking over `false` from the first hold, this press would find the channel muted and
    // come back to `true`.
    must(await buttons.press(key, true, false))
    buttons.release(key)
    expect(cache.get(key)).toBe(true)
    goAway()
    expect(cache.get(key)).toBe(false)
  }
})

test('who has lost his rights can let go, but not press again', async () => {
  const { buttons, now, written } = stage()
  must(await buttons.press(TALK, true, false))
  // A release goes out under the policy that was stored at the press, so losing the right does not
  // keep the talkback open.
  now.policy = { ...ADMIN_POLICY, deny: ['mix.solo'] }
  buttons.release(TALK)
  expect(refusal(await buttons.press(TALK, true, false))).toMatch('PERMISSION_DENIED')
  // The refused press left no hold behind, so this writes nothing.
  buttons.release(TALK)
  expect(written).toEqual([true, false])
})

test('a button that is let go while the console is away is let go there once it is back, and on no other', async () => {
  const { buttons, findConsole, loseConsole, written } = stage()
  must(await buttons.press(TALK, true, false))
  loseConsole()
  buttons.release(TALK)
  // The release belongs to FOH and stays owed while another serial number is connected.
  findConsole('MONS')
  await sleep(320)
  expect(written).toEqual([true])
  // Its own talkback is another.
  must(await buttons.press(TALK, true, false))
  buttons.release(TALK)
  await sleep(320)
  expect(written.splice(0)).toEqual([true, true, false])
  findConsole('FOH')
  await sleep(320)
  // The release was paid and checked after the first return, so this one has nothing left to send.
  findConsole('FOH')
  expect(written).toEqual([false])
})

test('a cough that ends while the console is away opens the channel only where its mute is still its own', async () => {
  // The channel opens again after a short outage in which no other mute was switched. A mute
  // switched meanwhile, or a visit to another console, makes it uncertain whose mute it is, and it
  // stays closed.
  for (const [whileAway, isOpen] of [
    [() => {}, true],
    [({ cache }: Stage) => cache.apply([{ key: 'ch.2/mute', value: true }], 'console'), false],
    [({ findConsole }: Stage) => findConsole('MONS'), false],
  ] as const) {
    for (const isHeldLonger of [false, true]) {
      const desk = stage()
      const { buttons, cache, findConsole, loseConsole } = desk
      cache.apply([{ key: 'ch.2/mute', value: false }], 'console')
      must(await buttons.press('ch.1/mute', true, false))
      loseConsole()
      if (!isHeldLonger)
        expect(refusal(buttons.release('ch.1/mute'))).toMatch('NOT_CONNECTED The console isn’t answering')
      // A switch counts only if it is later than the loss of the link, so the clock has to move
      // on.
      await sleep(1)
      whileAway(desk)
      findConsole('FOH')
      if (isHeldLonger) buttons.release('ch.1/mute')
      expect(cache.get('ch.1/mute')).toBe(!isOpen)
    }
  }
})

test('a button that is let go just as the link breaks is let go once more when the console is back', async () => {
  const { buttons, findConsole, loseConsole, written } = stage()
  must(await buttons.press(TALK, true, false))
  buttons.release(TALK)
  loseConsole()
  // The check must find the driver gone before the console is back. `findConsole` restores the
  // same driver object, and the check could then not tell that the link had been lost.
  await sleep(320)
  findConsole('FOH')
  expect(written).toEqual([true, false, false])
})

test('a button that is let go because the application quits is let go more than once, since nobody can check it', async () => {
  const { buttons, goAway, leaveConsole, written } = stage()
  must(await buttons.press(TALK, true, false))
  goAway()
  leaveConsole()
  // One `false` comes from the tablet going, and three copies from leaving, because that release
  // had not been checked yet.
  expect(written).toEqual([true, false, false, false, false])
})

test('a press that is heard only after its tablet has gone opens nothing', async () => {
  const { buttons, goAway, written } = stage()
  goAway()
  expect(refusal(await buttons.press(TALK, true, false))).toMatch('CONFLICT')
  expect(written).toEqual([])
})

test('a tablet that goes while its press is still being noted leaves no microphone open', async () => {
  const { buttons, goAway, written } = stage()
  // Not awaited: the press is still writing its note when the tablet goes. Once it continues, its
  // hold has been cleared, so `true` is never sent after the release.
  const pressed = buttons.press(TALK, true, false)
  goAway()
  await pressed
  expect(written).toEqual([false])
})

test('a microphone that a crash has left open is closed at the next connection to that console, and none is opened', async () => {
  const disk = new Disk()
  const { buttons } = stage(disk)
  must(await buttons.press('ch.1/mute', true, false))
  must(await buttons.press(TALK, true, false))
  const next = stage(disk)
  next.findConsole('MONS')
  // The note is read asynchronously, so a wrong release would show up only after this pause.
  await sleep(0)
  expect(next.written).toEqual([])
  next.findConsole('FOH')
  // One value only: the talkback was noted on the disk, the cough was not, so its channel stays
  // muted.
  await vi.waitFor(() => expect(next.written).toEqual([false]))
})

test('a console that was left while it was silent has its talkback closed when it is back, and no channel changed', async () => {
  for (const [key, up, atReturn] of [
    [TALK, false, [false]],
    ['ch.1/mute', false, []],
    ['ch.1/mute', true, []],
  ] as const) {
    const disk = new Disk()
    const { buttons, findConsole, leaveConsole, written } = stage(disk)
    must(await buttons.press(key, !up, up))
    leaveConsole()
    findConsole('MONS')
    // Drops the press and the copies sent on leaving; only what the return brings counts.
    written.length = 0
    findConsole('FOH')
    await sleep(0)
    expect(written).toEqual(atReturn)
    // The same after a restart.
    const next = stage(disk)
    // The release sent above has not been checked yet, so the talkback's note is still on the
    // disk. This run has no other source for it.
    next.findConsole('FOH')
    await sleep(0)
    expect(next.written).toEqual(atReturn)
  }
})

test('a microphone is closed before the computer sleeps', async () => {
  const { buttons, written } = stage()
  must(await buttons.press(TALK, true, false))
  buttons.letGoOfAll()
  expect(written).toEqual([true, false, false, false])
})
