/*
 * Plays both sides of ParameterService, the pages that pull controls and the console that reports
 * values, and compares what the console gets, what the cache shows and what listeners are told.
 * desk() puts the service between a small driver that records writes and a real cache, with a
 * policy, a hand and a connection that tests can swap halfway. The typical course is to take hold,
 * send quick steps, report values back and let go. Time runs on two tracks: the service reads a
 * clock that is set by hand, while its timers follow vitest, so tests that wait for a timer have
 * to move both.
 */
import { expect, test, vi } from 'vitest'
import type { ParamChange, ParamChangeBatch, ParamKey } from '../../shared/domain/params'
import { ADMIN_POLICY, type PermissionPolicy } from '../../shared/permissions/permissions'
import { nullLogger } from '../logging/Logger'
import type { WriteMode } from '../protocol/consoleDriver'
import { ConsoleStateCache } from './ConsoleStateCache'
import type { Hand } from './Holds'
import { ParameterService } from './ParameterService'

/**
 * May touch no strip and send to bus.1 alone: ch.1/fader is denied to this user,
 * ch.1/send.bus.1.level is allowed.
 */
const musician: PermissionPolicy = {
  role: 'musician',
  grant: [],
  deny: [],
  scope: { strips: [], sendTargets: ['bus.1'], visibleKinds: 'all' },
}

/** A console that has no channel 99999, takes only numbers for faders, and nowhere what is no number at all. */
function desk(policy = ADMIN_POLICY) {
  // One entry per write call: the mode first, then the changes that the console took. Refused ones
  // are left out, so tests can compare the list with what really arrived.
  const written: [WriteMode, ...ParamChange[]][] = []
  const refuses = ({ key, value }: ParamChange) =>
    key.startsWith('ch.99999/') || (key.endsWith('/fader') && typeof value !== 'number') || Number.isNaN(value)
  const driver = {
    // Knows keys, not values: ch.2/fader exists here even when write() refuses to set it to a
    // text. A touch is judged by this answer, a change by the one of write().
    hasParam: (key: ParamKey) => !key.startsWith('ch.99999/'),
    refresh: vi.fn(),
    tellNow: () => {},
    write(changes: readonly ParamChange[], mode: WriteMode) {
      const sent = changes.filter((change) => !refuses(change))
      written.push([mode, ...sent])
      return { sent: sent.length, skipped: changes.filter(refuses).map(({ key }) => key) }
    },
  }
  // An object, so that the closures below read the current time and not the one at the start.
  const clock = { ms: 0 }
  // Tests replace the driver in here. The service compares drivers by identity, so a mere copy
  // already counts as a new session, and undefined as no console.
  const connection: { driver: typeof driver | undefined } = { driver }
  const cache = new ConsoleStateCache()
  const log = { ...nullLogger, info: vi.fn(), warn: vi.fn() }
  const ownHand: Hand = { now: new AbortController().signal }
  // The service asks for the hand anew with each call, so swapping it between two calls makes the
  // second one come from another page.
  const page = { hand: ownHand }
  const params = new ParameterService(connection, cache, () => policy, log, {
    now: () => clock.ms,
    hand: () => page.hand,
  })
  return {
    cache,
    connection,
    log,
    ownHand,
    page,
    params,
    written,
    // Overwrites the parameter that the policy closure reads, so the new rights hold from the next
    // call on, in the middle of a gesture too.
    signIn: (next: PermissionPolicy) => {
      policy = next
    },
    /** What is shown after the console has reported this value at this time. */
    shownAfter(ms: number, key: ParamKey, value: number) {
      // The time has to be set before the report comes in, because whether a report passes for an
      // echo depends on when it arrives.
      clock.ms = ms
      params.handleInbound([{ key, value }])
      return cache.get(key)
    },
    // Returns the service, so that a call can be chained to the moment at which it happens.
    at(ms: number) {
      clock.ms = ms
      return params
    },
  }
}

test('a change is shown at once, and a gesture is logged as a whole', () => {
  const { cache, log, params, written } = desk()
  params.beginTouch(['ch.1/fader'])
  expect(params.set([{ key: 'ch.1/fader', value: -2 }], true).ok).toBe(true)
  expect(log.info).not.toHaveBeenCalled()
  // A cue that comes under the resting finger is nobody's change.
  params.sceneLoaded()
  // Shown, but not taken over as the user's value: the cache ends at -9, while the release below
  // logs the -2 that the finger last sent.
  params.handleInbound([{ key: 'ch.1/fader', value: -9 }])
  // ch.5/fader was not held, so its release adds no line to the log.
  params.endTouch(['ch.1/fader', 'ch.5/fader'])
  expect(params.set([{ key: 'ch.1/mute', value: true }], false).ok).toBe(true)
  expect(written).toEqual([
    ['coalesced', { key: 'ch.1/fader', value: -2 }],
    ['immediate', { key: 'ch.1/mute', value: true }],
  ])
  expect(cache.snapshot()).toEqual({ 'ch.1/fader': -9, 'ch.1/mute': true })
  expect(log.info.mock.calls).toEqual([
    ['User change', { changes: ['ch.1/fader=-2'], gesture: true }],
    ['User change', { changes: ['ch.1/mute=true'], total: 1 }],
  ])
})

test('only what the user may change reaches the console', () => {
  const { cache, params, written } = desk(musician)
  const fader = { key: 'ch.1/fader', value: 0 } as const
  const send = { key: 'ch.1/send.bus.1.level', value: -3 } as const
  const denied = { code: 'PERMISSION_DENIED', details: { denied: ['ch.1/fader'] } }
  // With nothing left that is allowed, the call ends before the driver is reached.
  expect(params.set([fader], false)).toMatchObject({ ok: false, error: denied })
  expect(written).toEqual([])
  // A mixed request is carried out in part: the send goes out although the answer is a failure.
  // Callers must not read a failure as nothing written.
  expect(params.set([fader, send], false)).toMatchObject({ ok: false, error: denied })
  expect(written).toEqual([['immediate', send]])
  expect(cache.snapshot()).toEqual({ 'ch.1/send.bus.1.level': -3 })
})

test('what the console does not take is not shown either', () => {
  const { cache, connection, params } = desk()
  const unknown = { key: 'ch.99999/fader', value: -3 } as const
  const wrongKind = { key: 'ch.2/fader', value: 'x' } as const
  // A failure here takes that all of them are refused. In the next call one of two is taken, and
  // that is enough for ok.
  expect(params.set([unknown, wrongKind], false)).toMatchObject({ error: { code: 'VALIDATION' } })
  expect(params.set([{ key: 'ch.1/fader', value: -7 }, wrongKind], false).ok).toBe(true)
  expect(cache.snapshot()).toEqual({ 'ch.1/fader': -7 })

  // The window that asked shows it already.
  cache.flush()
  const told = vi.fn()
  // Listens only after the flush, so that the earlier -7 is not among what is told and the one
  // expected below must be an answer to the refused step.
  cache.onBatch(({ changes }) => told(changes))
  const refused = { key: 'ch.1/fader', value: 'x' } as const
  params.set([refused, { key: 'ch.2/mute', value: true }], true)
  cache.flush()
  // Each call holds one list of changes, so flattening by two levels leaves the single changes.
  expect(told.mock.calls.flat(2)).toContainEqual({ key: 'ch.1/fader', value: -7 })

  connection.driver = undefined
  // The missing driver is noticed before the key is looked at, hence not VALIDATION as above.
  expect(params.set([unknown], false)).toMatchObject({ error: { code: 'NOT_CONNECTED' } })
})

test('an effect leaves its insert only for one that the console has', () => {
  const { cache, params } = desk()
  cache.apply([{ key: 'ch.2/insert.pre.slot', value: 'FX1' }], 'console')
  // Neither may empty channel 2: the first is an insert that the console refuses, the second is
  // taken but is a name that merely reads like the effect. Moves are worked out from what was
  // sent, not from what was asked.
  params.set(
    [
      { key: 'ch.99999/insert.pre.slot', value: 'FX1' },
      { key: 'ch.1/name', value: 'FX1' },
    ],
    false,
  )
  expect(cache.get('ch.2/insert.pre.slot')).toBe('FX1')
  // This one is taken, so a second write follows that sets the insert the effect came from to
  // NONE.
  params.set([{ key: 'ch.1/insert.pre.slot', value: 'FX1' }], false)
  expect(cache.get('ch.2/insert.pre.slot')).toBe('NONE')
})

test('faders and sends stay within their travel, whoever asks, and other ranges are the console’s business', () => {
  const { cache, params, written } = desk()
  const asked = { 'ch.1/fader': 200, 'ch.1/send.bus.1.level': -1000, 'ch.1/pan': 200, 'ch.1/preamp.gain': 99 }
  const changes = Object.entries(asked).map(([key, value]) => ({ key: key as ParamKey, value }))
  // A button that was set up for a mute opens no send by a decibel.
  const switched = { key: 'ch.2/send.bus.1.level', value: true } as const
  // The switch value is dropped without spoiling the rest: four changes go out, the answer is ok,
  // and ch.2/send.bus.1.level turns up neither in the cache nor at the console.
  expect(params.set([...changes, switched], false).ok).toBe(true)
  // The fader is cut from 200 to 10 and the send raised from -1000 to -144, while pan and gain
  // pass as they are. Overwriting a spread key keeps its place, so the order still matches that of
  // the write.
  const held = { ...asked, 'ch.1/fader': 10, 'ch.1/send.bus.1.level': -144 }
  expect(cache.snapshot()).toEqual(held)
  expect(written).toEqual([['immediate', ...Object.entries(held).map(([key, value]) => ({ key, value }))]])
})

test('a held fader follows its own echoes neither under the finger nor after the release', () => {
  const { at, cache, params, shownAfter } = desk()
  at(0).beginTouch(['ch.1/fader'])
  params.set([{ key: 'ch.1/fader', value: -20.4 }], true)
  params.set([{ key: 'ch.1/fader', value: -3 }], true)
  // The finger has passed -20.4, so -20 counts as its rounded echo and -3 stays. Nobody holds
  // channel 2, where the same number is shown.
  params.handleInbound([
    { key: 'ch.1/fader', value: -20 },
    { key: 'ch.2/fader', value: -20 },
  ])
  expect(cache.snapshot()).toEqual({ 'ch.1/fader': -3, 'ch.2/fader': -20 })

  // The grace after a release is 300 ms by default, so echoes are hidden until 1300: the report at
  // 1100 is dropped, the one at 1400 is shown. The step in between must not prolong that.
  at(1000).endTouch(['ch.1/fader'])
  expect(shownAfter(1100, 'ch.1/fader', -20)).toBe(-3)
  // A late step of the gesture must not take hold again.
  params.set([{ key: 'ch.1/fader', value: -4 }], true)
  expect(shownAfter(1400, 'ch.1/fader', -20)).toBe(-20)
})

test('where somebody moves a held fader at the console, the finger goes on from there', () => {
  const { at, cache, connection, shownAfter, written } = desk()
  // One quick step of the gesture at the given time.
  const pull = (ms: number, value: number) => at(ms).set([{ key: 'ch.1/fader', value }], true)
  at(0).beginTouch(['ch.1/fader'])
  // What is shown may be old.
  expect(connection.driver?.refresh).toHaveBeenCalledWith(['ch.1/fader'])
  pull(10, -3)
  // The finger has not been near -30, so this cannot be its echo and is shown although the fader
  // is held.
  expect(shownAfter(20, 'ch.1/fader', -30)).toBe(-30)
  // On its way before the page had heard of it.
  pull(25, -2)
  // Close enough to -30 to count from there, whereas the -2 before it still counted from -3 and is
  // dropped.
  pull(30, -29)
  expect(shownAfter(40, 'ch.1/fader', -3)).toBe(-29)
  cache.apply([{ key: 'ch.1/fader', value: -10 }], 'scene')
  // Dropped as well: it goes on from -29, but the scene has put the fader at -10. The -11 that
  // follows fits the new place.
  pull(50, -28)
  pull(60, -11)
  // The console rounds.
  expect(shownAfter(1100, 'ch.1/fader', -10.9)).toBe(-10.9)
  pull(1110, -12)
  // Four of the six steps have reached the console, without -2 and -28.
  expect(written.map(([, step]) => step?.value)).toEqual([-3, -29, -11, -12])
})

test('a pull throws nothing back that its page has yet to hear, and where it has heard, the first quick step counts', () => {
  // The same four steps with two beliefs of the page. Where it still shows -14, the steps around
  // -14 are thrown away until -20.5 fits the real -20. Where it already shows -20, even the leap
  // to -14.4 is the user's will and all four count.
  for (const [seen, counted] of [
    [-14, [-20.5, -18]],
    [-20, [-14.4, -12, -20.5, -18]],
  ] as const) {
    const { at, shownAfter, written } = desk()
    // Two reports, the later one 50 ms before the touch: recent enough that a page may not have
    // heard of it.
    shownAfter(0, 'ch.1/fader', -14)
    shownAfter(1000, 'ch.1/fader', -20)
    at(1050).beginTouch(['ch.1/fader'], [{ key: 'ch.1/fader', value: seen }])
    for (const value of [-14.4, -12, -20.5, -18]) at(1070).set([{ key: 'ch.1/fader', value }], true)
    expect(written.map(([, step]) => step?.value)).toEqual(counted)
  }
})

test('a finger that has rested on a fader pulls it on at once, though the console has rounded where it stands', () => {
  const { at, shownAfter, written } = desk()
  at(0).beginTouch(['ch.1/fader'])
  at(10).set([{ key: 'ch.1/fader', value: -10.1 }], true)
  expect(shownAfter(1100, 'ch.1/fader', -10.12)).toBe(-10.12)
  at(1200).set([{ key: 'ch.1/fader', value: -9.9 }], true)
  expect(written.map(([, step]) => step?.value)).toEqual([-10.1, -9.9])

  // Pulled up fast after a nudge at the desk: only what the page has sent before it heard of that is held back.
  shownAfter(1210, 'ch.1/fader', -13)
  // The -7 was sent before the page knew of -13 and is dropped. Once -10.5 has counted, the pull
  // is in step again, so -7.5 passes although it lies almost as far off as -7.
  for (const value of [-7, -10.5, -7.5]) at(1230).set([{ key: 'ch.1/fader', value }], true)
  expect(written.map(([, step]) => step?.value)).toEqual([-10.1, -9.9, -10.5, -7.5])
})

test('a fader under two fingers follows its echoes only when both have let go', () => {
  const { at, ownHand, page, params, shownAfter } = desk()
  at(0).beginTouch(['ch.1/fader'])
  params.set([{ key: 'ch.1/fader', value: -20 }], true)
  params.set([{ key: 'ch.1/fader', value: -3 }], true)
  // A second page takes hold of the same fader and lets go, all at time 0.
  page.hand = { now: new AbortController().signal }
  params.beginTouch(['ch.1/fader'])
  params.endTouch(['ch.1/fader'])
  // By now the grace of the second hand is long over, so it is the hold of the first that still
  // hides the echo.
  expect(shownAfter(1000, 'ch.1/fader', -20)).toBe(-3)
  page.hand = ownHand
  params.endTouch(['ch.1/fader'])
  expect(shownAfter(1400, 'ch.1/fader', -20)).toBe(-20)
})

test('a fader moved at the desk to where the finger has just been is asked for after the release', () => {
  // Has to come before the holds begin, so that the timer which ends their grace is a fake one.
  vi.useFakeTimers()
  const { at, connection, params } = desk()
  const echoed = { key: 'ch.1/fader', value: -3 } as const
  const moved = { key: 'ch.2/fader', value: -20 } as const
  at(0).beginTouch([echoed.key, moved.key])
  params.set([{ ...echoed, value: -2.5 }, moved], true)
  params.set([echoed, { ...moved, value: -3 }], true)
  // The last report dropped for channel 1 is -3, which is also what is shown. For channel 2 it is
  // -20 while -3 is shown, so only there may somebody else have moved the fader.
  params.handleInbound([{ ...echoed, value: -2.5 }, echoed, moved])
  params.endTouch([echoed.key, moved.key])
  // Clock and timers both pass the 300 ms of grace, after which the dropped reports are compared
  // with the cache.
  at(310)
  vi.advanceTimersByTime(310)
  expect(connection.driver?.refresh.mock.lastCall).toEqual([[moved.key]])
  vi.useRealTimers()
})

test('a fader that is held while the link is lost moves nothing in the next session and hides nothing', () => {
  const { at, cache, connection, params, shownAfter, written } = desk()
  at(0).beginTouch(['ch.1/fader', 'ch.2/fader', 'ch.3/fader'])
  params.endTouch(['ch.3/fader'])
  // A new object means a new session. The service notices it with the next call, here the report
  // of -20, and gives up the holds before it looks for echoes.
  connection.driver = connection.driver && { ...connection.driver }
  expect(shownAfter(100, 'ch.1/fader', -20)).toBe(-20)
  cache.flush()

  const batches: ParamChangeBatch[] = []
  cache.onBatch((batch) => batches.push(batch))
  // Answered with ok although nothing is written: a stray step is no error, but the window has to
  // be told the real value.
  expect(params.set([{ key: 'ch.1/fader', value: 5 }], true).ok).toBe(true)
  expect(written).toEqual([])
  cache.flush()
  // The window that is dragging shows its own 5 until it is told.
  expect(batches).toMatchObject([{ origin: 'console', changes: [{ key: 'ch.1/fader', value: -20 }] }])
  params.endTouch(['ch.1/fader'])
  expect(shownAfter(200, 'ch.1/fader', -30)).toBe(-30)

  // Taken hold of anew, or released in time.
  params.beginTouch(['ch.2/fader'])
  // Channel 2 was touched again in this session and channel 3 released before the old one ended,
  // so neither step is the rest of an old gesture.
  const steps = (['ch.2/fader', 'ch.3/fader'] as const).map((key) => ({ key, value: 1 }))
  params.set(steps, true)
  expect(written).toEqual([['coalesced', ...steps]])
})

test('a finger that has pulled up while the console was away goes on from where the console stands', () => {
  for (const key of ['ch.1/fader', 'ch.1/preamp.gain'] as const) {
    const { cache, params, written } = desk()
    const pull = (value: number) => params.set([{ key, value }], true)
    const batches: ParamChangeBatch[] = []
    cache.onBatch((batch) => batches.push(batch))
    params.handleInbound([{ key, value: -20 }])
    params.beginTouch([key])
    pull(-19)
    pull(-3)
    // Under a finger the value comes in like that of a scene: it replaces -3, and the next step
    // has to start near -20. That is why -2 is dropped and -19.5 counts.
    params.overruled({ key, value: -20 })
    // On its way before the page had heard of it.
    pull(-2)
    cache.flush()
    // As a mere report the window would take it for an echo of the finger, which has just been there.
    expect(batches.at(-1)).toMatchObject({ origin: 'scene', changes: [{ key, value: -20 }] })
    pull(-19.5)
    expect(written.map(([, step]) => step?.value)).toEqual([-19, -3, -19.5])

    // Nobody looks at a fader that has been pulled: whoever has let go is told.
    params.endTouch([key])
    params.overruled({ key, value: -20 })
    cache.flush()
    expect(batches.at(-1)).toMatchObject({ origin: 'late', changes: [{ key, value: -20 }] })
  }
})

test('a control that a lost tablet held through an outage can be moved again', () => {
  const { at, connection, written } = desk()
  at(0).beginTouch(['ch.1/gain'])
  connection.driver = connection.driver && { ...connection.driver }
  const step = { key: 'ch.1/gain', value: 1 } as const
  // The new driver is noticed only with this call, so the step is still taken for the rest of the
  // old gesture. 15 seconds later the same step goes out, without a release or a new touch.
  at(14_000).set([step], true)
  expect(written).toEqual([])
  at(29_000).set([step], true)
  expect(written).toEqual([['coalesced', step]])
})

test('a tablet that drops out in the middle of a pull holds the fader from nobody, and its old pull moves nothing', () => {
  vi.useFakeTimers()
  const { at, cache, connection, ownHand, page, params, shownAfter, written } = desk()
  const link = new AbortController()
  // The hand stays the same object while its signal changes: aborting is the loss of the link, a
  // new signal the return of the same tablet.
  const tablet = { now: link.signal }
  const pull = (value: number) => params.set([{ key: 'ch.1/fader', value }], true)
  page.hand = tablet
  at(0).beginTouch(['ch.1/fader'])
  pull(-20)
  pull(-3)
  expect(shownAfter(500, 'ch.1/fader', -20)).toBe(-3)
  link.abort()
  at(900)
  vi.advanceTimersByTime(400)
  // Once for the touch, and once when the hold of the lost tablet has run out, because the dropped
  // -20 differs from the -3 shown.
  expect(connection.driver?.refresh).toHaveBeenCalledTimes(2)
  expect(shownAfter(901, 'ch.1/fader', -20)).toBe(-20)

  // The engineer corrects it. Then comes what the network held back, and the finger that still lies there moves on.
  page.hand = ownHand
  params.set([{ key: 'ch.1/fader', value: -21 }], false)
  page.hand = tablet
  pull(5)
  tablet.now = new AbortController().signal
  // A new link alone does not revive the pull. Both 5 and 6 are dropped, so three writes remain:
  // -20, -3 and the engineer's -21.
  pull(6)
  expect([written.length, cache.get('ch.1/fader')]).toEqual([3, -21])
  params.endTouch(['ch.1/fader'])
  // Letting go and taking hold again starts a new gesture, and -19 counts from -21.
  params.beginTouch(['ch.1/fader'])
  pull(-19)
  expect(cache.get('ch.1/fader')).toBe(-19)
  vi.useRealTimers()
})

test('a window whose user loses his rights in the middle of a drag is told where the fader stands', () => {
  const { cache, params, signIn, written } = desk()
  params.beginTouch(['ch.1/fader'])
  params.set([{ key: 'ch.1/fader', value: -3 }], true)
  cache.flush()
  const batches: ParamChangeBatch[] = []
  cache.onBatch((batch) => batches.push(batch))
  signIn(musician)
  // Refused, but the dragging window already shows 5. The cache therefore repeats its unchanged
  // -3, which it would otherwise have no reason to send.
  params.set([{ key: 'ch.1/fader', value: 5 }], true)
  cache.flush()
  expect(written).toHaveLength(1)
  expect(batches).toMatchObject([{ changes: [{ key: 'ch.1/fader', value: -3 }] }])
})

test('holding controls that the console does not have leaves nothing in the memory', () => {
  vi.useFakeTimers()
  const { connection, params } = desk()
  // Pending timers serve as the trace that a hold leaves behind after its release.
  const hold = () => {
    params.beginTouch(['ch.99999/fader'])
    params.endTouch(['ch.99999/fader'])
    return vi.getTimerCount()
  }
  expect(hold()).toBe(0)
  // Without a driver the cache decides which keys exist, and it has no value for this one.
  connection.driver = undefined
  expect(hold()).toBe(0)
  vi.useRealTimers()
})

test('a finger that rests on a fader learns within a second where somebody at the desk has moved it', () => {
  vi.useFakeTimers()
  const { at, connection, shownAfter } = desk()
  at(0).beginTouch(['ch.1/fader'])
  // The second round takes place under the same touch, so the question to the console must work
  // more than once per hold.
  for (const movedAt of [500, 5000]) {
    at(movedAt).set([{ key: 'ch.1/fader', value: -20 }], true)
    at(movedAt).set([{ key: 'ch.1/fader', value: -3 }], true)
    // After 900 ms the -20 still passes for an echo of the finger. Just past 1000 ms the console
    // is asked, and the same value is then believed.
    expect(shownAfter(movedAt + 900, 'ch.1/fader', -20)).toBe(-3)
    at(movedAt + 1010)
    vi.advanceTimersByTime(2100)
    expect(connection.driver?.refresh.mock.lastCall).toEqual([['ch.1/fader']])
    expect(shownAfter(movedAt + 1011, 'ch.1/fader', -20)).toBe(-20)
    // Leaves the next round with its own calls only.
    connection.driver?.refresh.mockClear()
  }
  vi.useRealTimers()
})

test('a held fader is where a scene of the console has put it, also where the finger was a moment ago', () => {
  const { at, cache, connection, params, shownAfter } = desk()
  const batches: ParamChangeBatch[] = []
  cache.onBatch((batch) => batches.push(batch))
  params.beginTouch(['ch.1/fader'])
  params.set([{ key: 'ch.1/fader', value: -3 }], true)
  params.set([{ key: 'ch.1/fader', value: -15 }], true)
  // The console tells of its faders before it names the scene.
  expect(shownAfter(100, 'ch.1/fader', -3)).toBe(-15)
  // Now the -3 dropped above may have been the scene's. It differs from the -15 shown, so the
  // console is asked again.
  params.sceneLoaded()
  expect(connection.driver?.refresh).toHaveBeenCalledWith(['ch.1/fader'])
  cache.flush()
  // The same report as at 100, but now it is believed, because the scene has replaced what the
  // finger did before.
  expect(shownAfter(110, 'ch.1/fader', -3)).toBe(-3)
  cache.flush()
  expect(batches.at(-1)).toMatchObject({ origin: 'scene', changes: [{ key: 'ch.1/fader', value: -3 }] })
  // From its next move on the echoes are the finger's again.
  at(120).set([{ key: 'ch.1/fader', value: -4 }], true)
  expect(shownAfter(130, 'ch.1/fader', -3)).toBe(-4)
})

test('when the console has fallen silent, what it never confirmed is shown no longer, and the log says so', () => {
  const { cache, log, params } = desk()
  const mute: ParamKey = 'ch.1/mute'
  params.handleInbound([
    { key: mute, value: false },
    { key: 'ch.2/mute', value: false },
    { key: 'ch.3/fader', value: -40 },
  ])
  params.beginTouch(['ch.3/fader'])
  params.set([{ key: 'ch.2/mute', value: true }], false)
  params.set([{ key: 'ch.3/fader', value: -10 }], true)
  // The -10 is an echo under a finger, yet it counts as confirmed: reports are noted as heard
  // before echoes are sorted out.
  params.handleInbound([
    { key: 'ch.2/mute', value: true },
    { key: 'ch.3/fader', value: -10 },
  ])
  params.set([{ key: mute, value: true }], false)
  params.set([{ key: 'ch.3/fader', value: 0 }], true)
  params.linkLost()
  // The fader falls back to the confirmed -10, not to the -40 of the beginning. The confirmed mute
  // of channel 2 stays.
  expect(cache.snapshot()).toEqual({ [mute]: false, 'ch.2/mute': true, 'ch.3/fader': -10 })
  expect(log.warn.mock.calls[0]?.[1]).toEqual({ changes: ['ch.3/fader=0', 'ch.1/mute=true'] })
})
