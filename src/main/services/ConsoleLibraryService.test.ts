/*
 * Drives ConsoleLibraryService with a fake desk and faked timers. `consoleWith` makes a desk whose
 * driver answers from the mutable `desk.reading` and records each order and re-read in
 * `desk.sent`; `setUp` builds the service around a fake connection, and `attach` hands it a
 * driver, or undefined for a lost link. A test then changes what the desk would answer, moves the
 * clock by hand, and compares the service's state or the recorded orders. Since time stands still
 * otherwise, an action that waits for the console has to be started first and awaited after the
 * clock has moved.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { EMPTY_CONSOLE_LIBRARY } from '../../shared/domain/consoleLibrary'
import { ADMIN_POLICY, type PermissionPolicy } from '../../shared/permissions/permissions'
import { Emitter } from '../../shared/utils/Emitter'
import { nullLogger } from '../logging/Logger'
import type { ConsoleDriver, ConsoleLibraryReading } from '../protocol/consoleDriver'
import { ConsoleLibraryService, type ConsoleLibraryServiceOptions } from './ConsoleLibraryService'
import { refusal } from './testing/answers'

beforeEach(() => {
  vi.useFakeTimers()
})
afterEach(() => {
  vi.useRealTimers()
})

/**
 * Scene indexes start at 1, so `show('Intro', 'Song')` has scenes 1 and 2, and an `activeIndex` of
 * 0 matches neither: no scene is on until a test sets another value.
 */
const show = (...names: string[]): ConsoleLibraryReading => ({
  showOpen: true,
  show: 'Tour',
  scenes: names.map((name, position) => ({ index: position + 1, name })),
  activeIndex: 0,
})

function consoleWith(reading: ConsoleLibraryReading) {
  const sent: string[] = []
  const loads = new Emitter<void>()
  // `read` looks up `desk.reading` at the moment of the call, so a test that assigns a new reading
  // changes what the next read answers.
  const desk = { reading, sent, loads, hears: true, read: () => Promise.resolve(desk.reading) }
  const act = async (action: string) => {
    sent.push(action)
    // With `hears` off the order is still recorded and acknowledged with true, but no load is
    // reported. That is the case of a console that takes an order and stays silent about the
    // outcome.
    if (desk.hears) loads.emit()
    return true
  }
  const library = {
    // Goes through `desk.read` instead of binding it, so a test can replace `read` with a slow or
    // hanging one even after the driver was handed over.
    read: () => desk.read(),
    recall: (index: number) => act(`recall ${index}`),
    step: (direction: string) => act(direction),
    onLoaded: (listener: () => void) => loads.on(listener),
    onOpened: () => () => {},
  }
  // Re-reads land in the same list as the orders, which lets a test check the order of both in one
  // comparison.
  const sync = async () => sent.push('sync')
  // `Object.assign` returns `desk` itself, not a copy. The closures above look at that very
  // object, so assignments to `reading`, `read` or `hears` in a test would have no effect on a
  // copy.
  return Object.assign(desk, { driver: { library, sync } as unknown as ConsoleDriver })
}

/**
 * `user`, `link` and `connection` are objects that a test may change after the service was built:
 * policy and serial are fetched through callbacks on each call. `options` is spread last, so it
 * can replace `onRecall` and `serial`. The final argument is a fixed clock, hence the `updatedAt:
 * 7` expected further down.
 */
function setUp(options: ConsoleLibraryServiceOptions = {}) {
  const sessions = new Emitter<ConsoleDriver | undefined>()
  const user = { policy: ADMIN_POLICY }
  const recalls = vi.fn(async () => true)
  const link = { serial: 'FOH' }
  let connected: ConsoleDriver | undefined
  sessions.on((driver) => {
    connected = driver
  })
  const connection = {
    onSession: (listener: (driver: ConsoleDriver | undefined) => void) => sessions.on(listener),
    resync: () => void connected?.sync(),
    setSceneLoading: () => {},
    isStillThere: async () => true,
  }
  const library = new ConsoleLibraryService(
    connection,
    () => user.policy,
    nullLogger,
    { onRecall: recalls, serial: () => link.serial, ...options },
    () => 7,
  )
  const attach = async (driver: ConsoleDriver | undefined) => {
    sessions.emit(driver)
    // Moving the clock by 0 lets pending promises settle and timers that are due run, so the first
    // reading has arrived when `attach` is done, unless the desk's `read` takes time.
    await vi.advanceTimersByTimeAsync(0)
  }
  return { library, attach, user, recalls, connection, link }
}

test('a console that falls silent closes no show', async () => {
  const { library, attach, connection } = setUp()
  const desk = consoleWith(show('Intro'))
  await attach(desk.driver)
  desk.reading = { showOpen: false, scenes: [], activeIndex: 0 }
  // An empty reading from a console that no longer answers proves nothing, so the show stays open.
  // The same reading closes it once `isStillThere` says yes.
  connection.isStillThere = async () => false
  await vi.advanceTimersByTimeAsync(3000)
  expect(library.getState().showOpen).toBe(true)
  connection.isStillThere = async () => true
  await vi.advanceTimersByTimeAsync(3000)
  expect(library.getState().showOpen).toBe(false)
})

test('a scene of this computer is the one that counts until that console loads one of its own', async () => {
  const { library, attach, link } = setUp()
  const desk = consoleWith({ ...show('Intro', 'Verse'), activeIndex: 1, activePath: 'intro.snap' })
  const named = () => library.getState().localScene?.name
  await attach(desk.driver)
  library.setLocalScene({ id: 'b', name: 'Ballad' })
  await attach(undefined)
  expect(named()).toBe('Ballad')
  link.serial = 'MONITORS'
  await attach(consoleWith({ ...show('Wedges'), activeIndex: 1, activePath: 'wedges.snap' }).driver)
  expect(named()).toBeUndefined()
  library.setLocalScene({ id: 'w', name: 'Wedges' })
  link.serial = 'FOH'
  // Coming back to a console brings its local scene back and must not count as a load there, so
  // the count is compared before and after.
  const loadsBefore = library.loadsOn('FOH')
  await attach(desk.driver)
  expect(named()).toBe('Ballad')
  expect(library.loadsOn('FOH')).toBe(loadsBefore)

  desk.loads.emit() // the same one again, at the desk
  await vi.advanceTimersByTimeAsync(0)
  expect(named()).toBeUndefined()
  // Once the desk has loaded a scene of its own, saving one on this computer doesn't make that the
  // current scene. Further down, with a local scene in force, saving does replace it.
  library.setSavedScene({ id: 'c', name: 'Backup' })
  expect(named()).toBeUndefined()

  library.setLocalScene({ id: 'b', name: 'Ballad' })
  library.setSavedScene({ id: 'd', name: 'Ballad, slower' })
  expect(named()).toBe('Ballad, slower')
  // Scene 1 is active already, so neither a load report nor a changed index can tell of this
  // recall. It has to succeed and end the local scene all the same.
  desk.hears = false // somebody else is told of loads
  const loadedAgain = library.recall(1, true)
  await vi.advanceTimersByTimeAsync(300)
  expect((await loadedAgain).ok).toBe(true)
  expect(named()).toBeUndefined()
})

test('the next scene follows the last one only at the console that has loaded that', async () => {
  const { library, attach, link } = setUp()
  const desks = {
    FOH: consoleWith({ ...show('Preset', 'Storm'), activeIndex: 1, activePath: 'preset.snap' }),
    MONS: consoleWith({ ...show('Preset', 'Wedges'), activeIndex: 1, activePath: 'preset.snap' }),
  }
  const turnTo = async (serial: keyof typeof desks) => {
    await attach(undefined)
    link.serial = serial
    await attach(desks[serial].driver)
    return library.getState().placeLost
  }
  const load = async () => {
    // A step that follows a load too closely is refused as a conflict, so a second goes by first.
    await vi.advanceTimersByTimeAsync(1000)
    expect((await library.step('next', true)).ok).toBe(true)
    return library.getState().placeLost
  }
  // The array's awaits run from left to right, so each list is a sequence of moves and the
  // expected list gives the answer to each. A step at one desk makes the place lost at the other.
  expect([await turnTo('MONS'), await turnTo('FOH'), await load()]).toEqual([undefined, undefined, undefined])
  expect([await turnTo('MONS'), await turnTo('FOH')]).toEqual(['desk', undefined])
  expect([await turnTo('MONS'), await load(), await turnTo('FOH')]).toEqual(['desk', undefined, 'desk'])
  // A load by hand gives this desk a place again and takes none away from MONS, where the last
  // step was made.
  desks.FOH.loads.emit() // by hand
  await vi.advanceTimersByTimeAsync(0)
  expect([library.getState().placeLost, await turnTo('MONS')]).toEqual([undefined, undefined])
})

// `now` is the scene that is on after the restart, and `loadedAgain` says whether the desk loaded
// its scene once more before it. Either a different scene or a fresh load ends the local one.
test.each([
  { now: 'Intro', loadedAgain: false, expected: 'Ballad' },
  { now: 'Verse', loadedAgain: false, expected: undefined },
  { now: 'Intro', loadedAgain: true, expected: undefined },
])('after a restart with $now on, a scene of this computer still counts: $expected', async (each) => {
  let saved: Parameters<NonNullable<ConsoleLibraryServiceOptions['saveHeld']>>[0]
  const kept: ConsoleLibraryServiceOptions = {
    loadHeld: async () => saved,
    saveHeld: async (held) => {
      saved = held
    },
  }
  // Just the path differs between the two names; the index stays 1 and the scene list is the same.
  // With 'Verse' the service therefore has to notice `verse.snap` in place of `intro.snap`.
  const on = (name: string) => consoleWith({ ...show('Intro', 'Verse'), activeIndex: 1, activePath: `${name}.snap` })
  const before = setUp(kept)
  const desk = on('Intro')
  await before.attach(desk.driver)
  before.library.setLocalScene({ id: 'b', name: 'Balad' })
  // The rename has to reach what is saved as well: the second service knows the name from `saved`
  // alone, and 'Balad' would come back otherwise.
  before.library.renameLocalScene({ id: 'b', name: 'Ballad' })
  if (each.loadedAgain) desk.loads.emit()
  await vi.advanceTimersByTimeAsync(0)

  // A second service with the same `kept` callbacks stands for the restarted app; `saved` is all
  // that the two share.
  const after = setUp(kept)
  await after.attach(on(each.now).driver)
  expect(after.library.getState().localScene?.name).toBe(each.expected)
})

test('the open show is followed while a console is connected', async () => {
  const { library, attach } = setUp()
  const heard: string[] = []
  library.onState(({ scenes }) => heard.push(scenes.map(({ name }) => name).join()))
  const desk = consoleWith(show('Intro', 'Song'))
  await attach(desk.driver)
  await vi.advanceTimersByTimeAsync(3000)
  desk.reading = show('Intro', 'Encore')
  await vi.advanceTimersByTimeAsync(3000)
  await attach(undefined)
  // Several readings fall into these six seconds, yet listeners hear of changes alone: one entry
  // for each list, and an empty one when the console is gone. No timer may outlive the session.
  expect(heard).toEqual(['Intro,Song', 'Intro,Encore', ''])
  expect(library.getState()).toEqual({ ...EMPTY_CONSOLE_LIBRARY, updatedAt: 7 })
  expect(vi.getTimerCount()).toBe(0)
})

test('a scene loaded at the desk is read as well, once it has settled', async () => {
  const { attach } = setUp()
  const desk = consoleWith({ ...show('Intro', 'Song'), activeIndex: 1, activePath: 'I:Tour/Intro.snap' })
  await attach(desk.driver)
  await vi.advanceTimersByTimeAsync(6000)
  expect(desk.sent).toEqual([])
  // No load is reported here, so the change can be found by reading the library alone. One change
  // leads to two re-reads.
  desk.reading = { ...desk.reading, activeIndex: 2, activePath: 'I:Tour/Song.snap' }
  await vi.advanceTimersByTimeAsync(12_000)
  expect(desk.sent).toEqual(['sync', 'sync'])
})

test('a new console is read at once, and the old one’s late answer is dropped', async () => {
  const { library, attach } = setUp()
  const slow = consoleWith(show('Old'))
  // `setTimeout` passes on the reading as it was when asked. The old answer is due at 500 ms,
  // after the new console was attached, and the 600 ms below let it arrive.
  slow.read = () => new Promise((resolve) => setTimeout(resolve, 500, slow.reading))
  await attach(slow.driver)
  await attach(consoleWith(show('New')).driver)
  expect(library.getState().scenes).toEqual([{ index: 1, name: 'New' }])
  await vi.advanceTimersByTimeAsync(600)
  expect(library.getState().scenes).toEqual([{ index: 1, name: 'New' }])
})

test('a scene is shown as soon as the console names it, though a reading was under way', async () => {
  const { library, attach } = setUp()
  const desk = consoleWith({ ...show('Intro', 'Song'), activeIndex: 1 })
  await attach(desk.driver)
  // A read answers after 50 ms with what was true when it began, so one begun before the load
  // would still say scene 1. The 100 ms leave room for a second read after the first.
  desk.read = () => new Promise((resolve) => setTimeout(resolve, 50, desk.reading))
  void library.refresh()
  desk.reading = { ...desk.reading, activeIndex: 2 }
  desk.loads.emit()
  await vi.advanceTimersByTimeAsync(100)
  expect(library.getState().activeIndex).toBe(2)
})

test.each([
  ['is gone', false, {}, 'NOT_CONNECTED The console isn’t answering'],
  ['has lost the order', true, {}, 'TIMEOUT The console hasn’t said that it loaded the scene'],
  ['tells somebody else', true, { activeIndex: 2 }, undefined],
  ['asks for a yes itself', true, {}, undefined],
])('a scene counts as loaded once the console has it: one that %s', async (which, isThere, reading, expected) => {
  const { library, attach, connection } = setUp()
  // The row's title doubles as the switch for this flag.
  const consoleConfirmsLoad = which === 'asks for a yes itself'
  const desk = consoleWith({ ...show('Intro', 'Song'), activeIndex: 1, consoleConfirmsLoad })
  await attach(desk.driver)
  desk.hears = false
  connection.isStillThere = async () => isThere
  const recalling = library.recall(2, true, 'Song')
  desk.reading = { ...desk.reading, ...reading }
  await vi.advanceTimersByTimeAsync(2000)
  // An expected text is compared as a beginning, cut to its own length. With undefined expected
  // nothing is cut, so any refusal would fail the test.
  expect(refusal(await recalling)?.slice(0, expected?.length)).toBe(expected)
})

test('after each action the console is read again twice, counted from the last one', async () => {
  const { library, attach, recalls } = setUp()
  const desk = consoleWith(show('Intro', 'Song'))
  await attach(desk.driver)
  await library.recall(2, true, 'Song')
  await vi.advanceTimersByTimeAsync(700)
  await library.step('next', true)
  // That is 1499 ms after the recall but 799 after the step: a re-read counted from the recall
  // alone would show up too early. By 4000 ms after the step both have come.
  await vi.advanceTimersByTimeAsync(799)
  expect(desk.sent).toEqual(['recall 2', 'next'])
  await vi.advanceTimersByTimeAsync(3201)
  expect(desk.sent).toEqual(['recall 2', 'next', 'sync', 'sync'])
  expect(recalls).toHaveBeenCalledTimes(2)
  await library.step('prev', true)
  await attach(undefined)
  await vi.advanceTimersByTimeAsync(5000)
  expect(desk.sent.at(-1)).toBe('prev')
})

const musician: PermissionPolicy = { ...ADMIN_POLICY, role: 'musician' }
/**
 * Keeps the admin role and narrows the strips, so a refusal can't be put down to the role.
 */
const volunteer: PermissionPolicy = { ...ADMIN_POLICY, scope: { ...ADMIN_POLICY.scope, strips: ['ch.1', 'ch.2'] } }

test('two who press for one cue skip none, and after the last there is no next', async () => {
  const { library, attach } = setUp()
  const desk = consoleWith({ ...show('Intro', 'Song', 'End'), activeIndex: 1 })
  await attach(desk.driver)
  const press = async () => refusal(await library.step('next', true))
  expect(await Promise.all([press(), press()])).toEqual([undefined, expect.stringMatching(/^CONFLICT/)])
  await vi.advanceTimersByTimeAsync(1000)
  // A load reported by the desk holds back the next press too, although a second has passed since
  // the first one.
  desk.loads.emit()
  expect(await press()).toMatch(/^CONFLICT/)
  desk.reading = { ...desk.reading, activeIndex: 3 }
  await vi.advanceTimersByTimeAsync(3000)
  expect(await press()).toBe('NOT_FOUND This is the last scene of the show')
  expect(desk.sent.filter((each) => each === 'next')).toHaveLength(1)
})

test('when two press for a cue that never loads, both hear so', async () => {
  const { library, attach } = setUp()
  const desk = consoleWith({ ...show('Intro', 'Song'), activeIndex: 1 })
  desk.hears = false
  await attach(desk.driver)
  // Both calls start before either has an answer. The second must not be told that the cue was
  // just loaded, since it never was.
  const pressed = Promise.all([library.step('next', true), library.step('next', true)])
  await vi.advanceTimersByTimeAsync(2000)
  expect((await pressed).map(refusal)).toEqual([expect.stringMatching(/^TIMEOUT/), expect.stringMatching(/^TIMEOUT/)])
})

test('a cue that was pressed as the link failed isn’t told as loaded', async () => {
  const { library, attach } = setUp()
  const desk = consoleWith({ ...show('Intro', 'Song'), activeIndex: 1 })
  desk.hears = false
  await attach(desk.driver)
  const pressed = library.step('next', true)
  await attach(undefined)
  await vi.advanceTimersByTimeAsync(2000)
  expect(refusal(await pressed)).not.toMatch(/has just been loaded/)
})

test('a cue that came too early is taken back at once, but not twice by two who press', async () => {
  const { library, attach } = setUp()
  const desk = consoleWith({ ...show('Intro', 'Song', 'End'), activeIndex: 2 })
  await attach(desk.driver)
  const press = async (direction: 'next' | 'prev', leadsTo: number) => {
    const pressing = library.step(direction, true)
    desk.reading = { ...desk.reading, activeIndex: leadsTo }
    await vi.advanceTimersByTimeAsync(100)
    return (await pressing).ok
  }
  // From scene 2 the first press leads to 3 and the second straight back to 2. The third, another
  // 'prev' right after, would go on to 1 and is refused.
  expect([await press('next', 3), await press('prev', 2), await press('prev', 2)]).toEqual([true, true, false])
})

test('who steps and looks hears where it led, unless the console keeps silent', async () => {
  const { library, attach } = setUp()
  const desk = consoleWith({ ...show('Intro', 'Song', 'End'), activeIndex: 1 })
  await attach(desk.driver)
  const look = async (waitMs: number) => {
    const looking = library.stepAndRead('next', true)
    desk.reading = { ...desk.reading, activeIndex: 2 }
    await vi.advanceTimersByTimeAsync(waitMs)
    return looking
  }
  expect(await look(0)).toMatchObject({ value: { activeIndex: 2 } })
  await vi.advanceTimersByTimeAsync(1000)
  // This read never settles, so the step has to give up waiting for it and still report success,
  // because the load itself was heard.
  desk.read = () => new Promise(() => {})
  expect(await look(2000)).toMatchObject({ ok: true })
})

// Some rows break two rules at once and so fix the order of the checks: a musician without
// confirmation hears about the confirmation, and one without an open show hears about the role. In
// an uncertain list the active scene may be recalled, but no other one.
test.each<
  [
    string,
    Partial<ConsoleLibraryReading>,
    PermissionPolicy,
    Parameters<ConsoleLibraryService['recall']>,
    string | undefined,
  ]
>([
  ['without confirmation', {}, musician, [1, false], 'VALIDATION Scene recall must be confirmed'],
  ['by a musician', { showOpen: false }, musician, [1, true], 'PERMISSION_DENIED Your role cannot recall scenes'],
  [
    'by somebody with some of the strips',
    {},
    volunteer,
    [1, true],
    'PERMISSION_DENIED The console’s scenes change all strips',
  ],
  [
    'without a show',
    { showOpen: false },
    ADMIN_POLICY,
    [1, true],
    'CONFLICT Open a show on the console first (Library → Open Show)',
  ],
  ['that is not there', {}, ADMIN_POLICY, [99, true], 'NOT_FOUND That scene is not in the show open on the console'],
  [
    'that has moved',
    {},
    ADMIN_POLICY,
    [2, true, 'Intro'],
    'CONFLICT The console\'s scene list changed (scene 2 is now "Song"); check and try again',
  ],
  [
    'from an uncertain list',
    { listUncertain: true, activeIndex: 1 },
    ADMIN_POLICY,
    [2, true],
    "CONFLICT The console's scene list couldn't be read reliably",
  ],
  ['that is active in an uncertain list', { listUncertain: true, activeIndex: 1 }, ADMIN_POLICY, [1, true], undefined],
])('recalling a scene %s', async (_, reading, policy, request, expected) => {
  const { library, attach, user } = setUp()
  expect(refusal(await library.recall(1, true))).toBe('NOT_CONNECTED No console connected')
  const desk = consoleWith({ ...show('Intro', 'Song'), ...reading })
  await attach(desk.driver)
  user.policy = policy
  const answer = refusal(await library.recall(...request))
  expect(answer?.slice(0, expected?.length)).toBe(expected)
  // A refused recall must not have sent anything to the console.
  expect(desk.sent).toHaveLength(expected ? 0 : 1)
})

test('who has agreed to a scene never gets its namesake of the show that the desk has opened since', async () => {
  const { library, attach } = setUp()
  const desk = consoleWith(show('Intro', 'Doors'))
  await attach(desk.driver)
  // Scene 2 is called 'Doors' in both shows, so index and name agree and the show's name alone
  // gives the change away. No time passes before the recall, so the service has to look at the
  // console again before it sends.
  desk.reading = { ...desk.reading, show: 'Repertory' }
  const answer = await library.recall(2, true, 'Doors', 'Tour')
  expect(refusal(answer)).toMatch(/^CONFLICT The console has opened another show \("Repertory"\)/)
  expect(desk.sent).toEqual([])
  expect((await library.recall(2, true, 'Doors', 'Repertory')).ok).toBe(true)
})
