/*
 * Plays whole connections to fake consoles on a fake clock and checks what the connection service
 * shows, stores and leaves open. stage() joins the service to two consoles, a network, a value
 * cache and offline copies in a map, and hands all of them out, so a test can switch a console
 * off, change its values or put another one at its address. after() then lets time pass. The
 * expectations concern the published state, the driver, the reads a console has received and the
 * open transports. Both consoles use the same keys with different values, so a mix-up between them
 * shows.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { ConnectionState } from '../../shared/domain/connection'
import type { ParamChangeBatch } from '../../shared/domain/params'
import { nullLogger } from '../logging/Logger'
import type { OfflineCache } from '../persistence/OfflineCacheRepository'
import { StandstillError } from '../transport/OscUdpTransport'
import { ConnectionService, type ConnectionServiceDeps, returnWatchDelay } from './ConnectionService'
import { ConsoleStateCache } from './ConsoleStateCache'
import { ConsoleSilentError, plainConnectError } from './connectErrors'
import { FakeConsole, fakeNetwork } from './testing/fakeConsole'

// The date is faked along with the timers, and the tests about a sleeping computer depend on that.
beforeEach(() => vi.useFakeTimers())
afterEach(() => vi.useRealTimers())

const after = (ms: number) => vi.advanceTimersByTimeAsync(ms)
const at = (host: string) => ({ host, port: 2223 })

/** Two consoles on a network, and an application that keeps its offline copies in memory. */
function stage(deps: Partial<ConnectionServiceDeps> = {}) {
  const foh = new FakeConsole('FOH', { 'ch.1/fader': -5, 'ch.1/pan': 10 })
  const mons = new FakeConsole('MONS', { 'ch.1/fader': -20, 'ch.1/pan': 0 })
  const consoles: Record<string, FakeConsole> = { foh, mons }
  // The network looks consoles up in this very object, so replacing an entry later puts another
  // console at that address.
  const network = fakeNetwork(consoles)
  const cache = new ConsoleStateCache()
  const files = new Map<string, OfflineCache>()
  const offlineCache = {
    load: vi.fn(async (serial: string) => files.get(serial)),
    save: vi.fn(async (copy: OfflineCache) => void files.set(copy.serial, copy)),
  }
  const { createDriver, createTransport } = network
  const service = new ConnectionService({
    createDriver,
    createTransport,
    cache,
    offlineCache,
    log: nullLogger,
    ...deps,
  })
  const states: ConnectionState[] = []
  service.onState((state) => states.push(state))
  return {
    foh,
    mons,
    consoles,
    network,
    cache,
    files,
    offlineCache,
    service,
    states,
    // Drops a status that equals the one before it, since a state is also published when other
    // fields change: connecting, syncing, syncing, connected becomes connecting, syncing,
    // connected.
    statuses: () => states.map(({ status }) => status).filter((status, i, all) => status !== all[i - 1]),
    // 100 ms are enough here to reach a session. The list of states is emptied in place, because
    // statuses() and the test hold the same array, and what came before the connection shouldn't
    // count in later checks.
    async connected(host = 'foh') {
      const connecting = service.connect(at(host))
      await after(100)
      await connecting
      states.length = 0
    },
  }
}

test('the last known state shows at once, then the first screen, then the rest', async () => {
  const { cache, files, foh, service, statuses } = stage()
  files.set('FOH', { serial: 'FOH', savedAt: 1, topology: foh.topology, values: { 'ch.1/fader': -60 } })
  const batches: ParamChangeBatch[] = []
  cache.onBatch((batch) => batches.push(batch))
  // With 20 ms for an answer the stages can be told apart: the saved copy shows by 50 ms, the
  // first part of the console by 60 ms and the rest by 80 ms.
  foh.answerMs = 20

  const connecting = service.connect(at('foh'))
  await after(30)
  expect(service.driver).toBeUndefined() // a recall would write nothing, and say that it went well
  await after(20)
  // The copy replaces the whole content of the cache. Its -60 stands for about 10 ms, until the
  // console's own -5 arrives.
  expect(batches).toMatchObject([{ origin: 'cache', replace: true, changes: [{ key: 'ch.1/fader', value: -60 }] }])
  await after(10)
  expect(await connecting).toMatchObject({ status: 'connected', firstRead: true, topology: foh.topology })
  expect(cache.get('ch.1/fader')).toBe(-5)
  // The pan belongs to the later part of the read, and the saved copy had no value for it either.
  expect(cache.get('ch.1/pan')).toBeUndefined()
  await after(20)
  expect(cache.get('ch.1/pan')).toBe(10)
  expect(service.getState()).not.toHaveProperty('firstRead')
  expect(service.getState()).not.toHaveProperty('sync')
  expect(statuses()).toEqual(['connecting', 'syncing', 'connected'])

  foh.turn('ch.1/fader', 0)
  expect(cache.get('ch.1/fader')).toBe(0)
})

test('whenever the engineer disconnects, nothing stays connected', async () => {
  // Steps of 5 ms up to 100 cover the stages of a connection that takes about 80 ms here, and a
  // little of the time after it.
  for (let ms = 0; ms <= 100; ms += 5) {
    const { foh, network, service } = stage()
    foh.answerMs = 20
    const connecting = service.connect(at('foh'))
    await after(ms)
    await service.disconnect()
    // Gives a forgotten retry, heartbeat or save the time to show itself.
    await after(10_000)
    await connecting
    // ms stands on both sides so that a failure names the moment at which it happened.
    expect({ ms, sessions: foh.sessions, sockets: network.openTransports }).toEqual({ ms, sessions: 0, sockets: 0 })
    expect(service.driver).toBeUndefined()
    expect(['disconnected', 'idle']).toContain(service.getState().status)
    expect(service.getState()).not.toHaveProperty('lastError')
    expect(vi.getTimerCount()).toBe(0)
  }
})

test('whenever the engineer turns to another console, only that one is connected', async () => {
  for (let ms = 0; ms <= 100; ms += 5) {
    const { cache, files, foh, mons, network, service } = stage()
    foh.answerMs = 20
    const first = service.connect(at('foh'))
    // At 0 the second call follows in the same turn, before a promise of the first has had the
    // chance to continue.
    if (ms > 0) await after(ms)
    const second = service.connect(at('mons'))
    await after(10_000)
    await Promise.all([first, second])
    expect({ ms, foh: foh.sessions, mons: mons.sessions, sockets: network.openTransports }).toEqual({
      ms,
      foh: 0,
      mons: 1,
      sockets: 1,
    })
    expect(service.getState()).toMatchObject({ status: 'connected', identity: mons.identity, target: at('mons') })
    expect(cache.snapshot()).toEqual({ 'ch.1/fader': -20, 'ch.1/pan': 0 })
    // There need not be a copy of FOH yet, and then the fallback passes. One that exists must hold
    // its own -5 and not the -20 of MONS.
    expect(files.get('FOH')?.values['ch.1/fader'] ?? -5).toBe(-5)
    await service.disconnect()
  }
})

test('a console that takes long to start doesn’t take over from the one chosen meanwhile', async () => {
  const { foh, mons, service } = stage()
  // The second argument is awaited before the connection is made, here for two seconds. By the
  // time it ends, FOH has been the chosen console for 1.5 seconds, and MONS must not open a
  // session any more.
  const starting = service.connect(at('mons'), () => new Promise((resolve) => setTimeout(resolve, 2000)))
  await after(500)
  expect(service.getState()).toMatchObject({ status: 'connecting', target: at('mons') })
  void service.connect(at('foh'))
  await after(5000)
  await starting
  expect([service.getState().status, foh.sessions, mons.sessions]).toEqual(['connected', 1, 0])
})

test('a console that doesn’t answer is not shown as the one before it', async () => {
  const { connected, mons, service } = stage()
  await connected()
  mons.isOn = false
  void service.connect(at('mons'))
  await after(5000)
  expect(service.getState()).toMatchObject({ status: 'reconnecting', target: at('mons') })
  // The target changes at once, but the new console hasn't said who it is, so the old identity has
  // to go rather than stand beside the new address.
  expect(service.getState()).not.toHaveProperty('identity')
})

test('what was pressed for the console before finds none until every page has heard of the next', async () => {
  const { connected, service } = stage()
  await connected()
  void service.connect(at('mons'))
  // A change of consoles takes longer than a first connection: the driver appears between 400 and
  // 600 ms, whereas connected() has one within 100 ms.
  await after(400)
  expect(service.driver).toBeUndefined()
  await after(200)
  expect(service.driver).toBeDefined()
})

test('a listener may disconnect at any news', async () => {
  for (const status of ['connecting', 'syncing', 'connected']) {
    const { network, service } = stage()
    let isAttached = false
    service.onSession((driver) => {
      isAttached = driver !== undefined
    })
    service.onState((state) => {
      // The call comes from inside the service's own announcement. Whatever the service does after
      // announcing has to notice that the session was ended meanwhile, or it would attach a
      // driver, open a transport or start a timer that nobody stops.
      if (state.status === status) void service.disconnect()
    })
    void service.connect(at('foh'))
    await after(5000)
    expect({ status, isAttached, sockets: network.openTransports, timers: vi.getTimerCount() }).toEqual({
      status,
      isAttached: false,
      sockets: 0,
      timers: 0,
    })
  }
})

test('a slow save at the end of a session doesn’t disturb the next', async () => {
  const { connected, offlineCache, service } = stage()
  await connected()
  // The save ends 3000 ms after the disconnect, when MONS is already connected. If the old session
  // still reported its end then, it would overwrite the state of the new one.
  offlineCache.save.mockImplementation(() => new Promise((resolve) => setTimeout(resolve, 3000)))
  const disconnecting = service.disconnect()
  await after(100)
  void service.connect(at('mons'))
  await after(5000)
  await disconnecting
  expect(service.getState()).toMatchObject({ status: 'connected', identity: { serial: 'MONS' } })
})

test('an offline copy holds the values of its own console only', async () => {
  const { cache, connected, consoles, files, foh, mons, offlineCache, service } = stage()
  await connected()
  await after(5000)
  expect(files.get('FOH')?.values).toEqual({ 'ch.1/fader': -5, 'ch.1/pan': 10 })

  // The other console takes over the address while a save is due.
  foh.isOn = false
  consoles.foh = mons
  await after(3000)
  // A change made while the address passes from one console to the other. It must end up in
  // neither copy: the values of MONS are read from the console, and the file of FOH keeps its -5.
  cache.apply([{ key: 'ch.1/fader', value: -1 }], 'user')
  await after(4000)
  expect(service.getState()).toMatchObject({ status: 'connected', identity: { serial: 'MONS' } })
  expect(cache.get('ch.1/fader')).toBe(-20)
  await after(5000)
  expect(files.get('MONS')?.values).toEqual({ 'ch.1/fader': -20, 'ch.1/pan': 0 })
  expect(files.get('FOH')?.values['ch.1/fader']).toBe(-5)

  // A moving fader is saved every five seconds, a quiet console never.
  offlineCache.save.mockClear()
  await after(20_000)
  expect(offlineCache.save).not.toHaveBeenCalled()
  // Fifty steps of 200 ms make ten seconds of movement, which leaves room for two saves at five
  // seconds each.
  for (let db = -50; db < 0; db++) {
    mons.turn('ch.1/fader', db)
    await after(200)
  }
  expect(offlineCache.save.mock.calls.length).toBeLessThanOrEqual(2)
})

test('screens stay locked on a part-read console until the second attempt has ended', async () => {
  const { foh, service } = stage()
  // The failures are set once the first part has been read, so they hit the rest of the read and
  // its repetition. Set before connecting, they would meet the first part instead.
  const stop = service.onState(({ status }) => {
    if (status !== 'connected') return
    foh.failingReads = 2
    stop()
  })
  void service.connect(at('foh'))
  await after(100)
  expect(service.getState()).toMatchObject({ status: 'connected', firstRead: true, sync: { done: 0, total: 0 } })
  service.resync('again') // a read is under way: nothing happens
  await after(2000)
  // Section 0 was read first and alone, then the other two failed twice. After that the screens
  // are unlocked all the same, and readIncomplete tells that values are missing.
  expect(foh.reads).toEqual([[0], [1, 2], [1, 2]])
  expect(service.getState()).toMatchObject({ status: 'connected', readIncomplete: true })
  expect(service.getState()).not.toHaveProperty('firstRead')

  service.resync('computer woke')
  expect(service.getState().sync).toEqual({ done: 0, total: 2 })
  await after(100)
  // A resync reads all the sections again, also the one that had succeeded.
  expect(foh.reads.at(-1)).toEqual([0, 1, 2])
  expect(service.getState()).not.toHaveProperty('readIncomplete')
})

test('a dropped link comes back by itself, with everything that was on the screen', async () => {
  const networkHint = (host: string) => `${host} is elsewhere`
  const { cache, connected, foh, service, states } = stage({ networkHint })
  const drivers: boolean[] = []
  service.onSession((driver) => drivers.push(driver !== undefined))
  await connected()
  foh.reportContention(true)
  expect(service.getState().subscriptionContended).toBe(true)

  foh.isOn = false
  await after(4500)
  expect(service.getState()).toMatchObject({
    status: 'reconnecting',
    lastError: 'The console stopped answering.',
    networkHint: 'foh is elsewhere',
  })
  expect(service.driver).toBeUndefined()
  foh.isOn = true
  // Changed while the link is down, so the new value can come in by reading alone.
  foh.values.set('ch.1/fader', 3)
  await after(4000)
  expect(service.getState()).toMatchObject({ status: 'connected', reconnectAttempt: 0 })
  for (const gone of ['lastError', 'networkHint', 'subscriptionContended']) {
    expect(service.getState()).not.toHaveProperty(gone)
  }
  expect(cache.get('ch.1/fader')).toBe(3)
  // firstRead is what keeps screens locked, and after a dropped link they still have their earlier
  // values to show.
  expect(states.some(({ firstRead }) => firstRead)).toBe(false)
  // One end and one new beginning: attempts that fail in between announce no session.
  expect(drivers).toEqual([true, false, true])
})

test('a console that has never answered is tried for ever, one that was switched off is given up', async () => {
  const { connected, foh, service, states } = stage()
  foh.isOn = false
  void service.connect(at('foh'))
  // Far longer than the 25 seconds within which a console that had answered before is given up
  // further down.
  await after(60_000)
  expect(service.getState()).toMatchObject({
    status: 'reconnecting',
    lastError: expect.stringContaining('isn’t answering'),
  })
  expect(service.getState().reconnectAttempt).toBeGreaterThan(10)

  foh.isOn = true
  await connected()
  foh.isOn = false
  await after(25_000)
  const reason =
    'FOH stopped answering (switched off or unplugged), so it was disconnected. Connect again when it is back on.'
  // One such state and no more, so giving up is reported a single time, with the reason already in
  // it.
  const disconnected = states.filter(({ status }) => status === 'disconnected')
  expect(disconnected.map(({ lastError }) => lastError)).toEqual([reason])
  foh.isOn = true
  await after(60_000)
  expect(service.getState().status).toBe('disconnected')
})

test('while this computer is off the network, no console is given up', async () => {
  let isOnNetwork = true
  const { connected, foh, service } = stage({ onNetwork: () => isOnNetwork })
  await connected()
  isOnNetwork = false
  foh.isOn = false
  // More than twice the time after which the session is given up in the test before.
  await after(60_000)
  expect(service.getState().status).toBe('reconnecting')
  foh.isOn = true
  await after(4000)
  expect(service.getState().status).toBe('connected')
})

test('a console that was switched off is connected again when it returns, if the engineer wants that', async () => {
  // Read when it is needed and not once at the beginning: it becomes true after the console was
  // given up, and still takes effect.
  let wanted = false
  const { connected, consoles, foh, mons, network, service } = stage({ autoReturn: () => wanted })
  await connected()
  foh.isOn = false
  await after(25_000)
  consoles.foh = mons // somebody else's console at the address
  wanted = true
  await after(10_000)
  expect(service.getState()).toMatchObject({
    status: 'disconnected',
    lastError: expect.stringContaining('The app will reconnect'),
  })
  // Finding the wrong console at the address must not leave a transport open.
  expect(network.openTransports).toBe(0)

  consoles.foh = foh
  foh.isOn = true
  // Just over the 5000 ms between two looks.
  await after(5100)
  expect(service.getState()).toMatchObject({ status: 'connected', identity: { serial: 'FOH' } })
  expect(service.getState()).not.toHaveProperty('lastError')
})

test('the link is graded by its heartbeat', async () => {
  const { connected, foh, service } = stage()
  const link = () => {
    const { latencyMs, linkHealth, missedHeartbeats } = service.getState()
    return [latencyMs, linkHealth, missedHeartbeats]
  }
  foh.answerMs = 12.34
  await connected()
  await after(1000)
  expect(link()).toEqual([12.3, 'good', 0])
  foh.answerMs = 20
  await after(1000)
  // A reply after 20 ms moves the figure from 12.3 to 13.8 and not to 20, so a single slow reply
  // shifts the latency part of the way.
  expect(link()).toEqual([13.8, 'good', 0])
  foh.isOn = false
  await after(2000)
  // A missed heartbeat has no reply to measure, so the latency stays as it was while the grade
  // drops.
  expect(link()).toEqual([13.8, 'poor', 1])
  foh.isOn = true
  await after(2000)
  // The count of misses is back at zero, but the recent one still holds the grade at `slow`.
  // Another 31 seconds without a miss bring it back to `good`.
  expect(link().slice(1)).toEqual(['slow', 0])
  await after(31_000)
  expect(link().slice(1)).toEqual(['good', 0])
})

test('what was moved at the desk during a moment without a link shows as soon as the link is back', async () => {
  const { cache, connected, foh, states } = stage()
  await connected()
  // The gap is shorter than one that ends a session, so the changed value has to be fetched by
  // reading within the same session.
  const drop = async (fader: number) => {
    foh.isOn = false
    await after(1500)
    foh.values.set('ch.1/fader', fader) // the console's message gets lost
    foh.isOn = true
    await after(2500)
  }
  await drop(3)
  expect(cache.get('ch.1/fader')).toBe(3)
  await drop(6)
  expect(cache.get('ch.1/fader')).toBe(6)
  await after(60_000)
  // One read of the whole console for each gap, and none in the quiet minute that follows.
  expect(foh.reads).toEqual([[0], [1, 2], [0, 1, 2], [0, 1, 2]])

  // Another client had the console's messages for a while.
  foh.reportContention(true)
  foh.values.set('ch.1/fader', 9)
  foh.reportContention(false)
  await after(1100)
  expect(cache.get('ch.1/fader')).toBe(9)
  // While a read shows, no scene can be saved: a network that loses a datagram now and then must not bring that about.
  expect(states.some(({ sync }) => sync)).toBe(false)
})

test('whoever asks for a read during another gets one more after it, also at its very end', async () => {
  const { connected, foh, service } = stage()
  await connected()
  // A read takes as long as one answer here, which makes it 500 ms.
  foh.answerMs = 500
  foh.reads.length = 0
  service.resync('first')
  await after(100)
  service.resync('second')
  service.resync('third')
  // Asks again at the first state without sync, the moment at which one read has ended and the one
  // that was asked for is about to begin.
  const stop = service.onState(({ sync }) => {
    if (sync) return
    stop()
    service.resync('as soon as the first has ended')
  })
  const begun = []
  for (let tenth = 0; tenth < 20; tenth++) {
    begun.push(foh.reads.length)
    await after(100)
  }
  // Looks are taken from 100 ms on, so the fifth falls at 500 ms, when the first read ends and the
  // second begins. That second read serves all three later requests: with one read for each, the
  // count would reach 3 at about 1000 ms.
  expect(begun).toEqual([1, 1, 1, 1, 2, 2, 2, 2, 2, 2, 2, 2, 2, 2, 2, 2, 2, 2, 2, 2])
})

test('on a slow link, reads for missed changes leave time for everything else', async () => {
  const { connected, foh } = stage()
  await connected()
  foh.answerMs = 900
  const begun: number[] = []
  for (let second = 0; second < 30; second++) {
    foh.reportContention(false) // changes were missed
    const { length } = foh.reads
    await after(1000)
    if (foh.reads.length > length) begun.push(second)
  }
  expect(begun.length).toBeGreaterThan(5)
  // Reads of 900 ms, one after the other, would begin in nearly each of the 30 seconds. At most 15
  // leaves about half of the time for other messages, and more than 5 shows that missed changes
  // are still caught up with.
  expect(begun.length).toBeLessThanOrEqual(15)
})

test('a network that loses heartbeats loses no console: whatever arrives is a sign of life', async () => {
  const { connected, foh, network, service } = stage()
  await connected()
  foh.isOn = false
  for (let second = 0; second < 10; second++) {
    // The console is off and answers no heartbeat, so this counter is the one sign that something
    // arrives. Once it stands still, four seconds are enough to lose the session.
    network.received.messages++
    await after(1000)
  }
  expect(service.getState()).toMatchObject({ status: 'connected', linkHealth: 'slow' })
  await after(4000)
  expect(service.getState().status).toBe('reconnecting')
})

test('a computer that is off the network says so, and not that the console is silent', async () => {
  const warn = vi.fn()
  const { connected, foh, network, service } = stage({ log: { ...nullLogger, warn } })
  await connected()
  foh.isOn = false
  const error = Object.assign(new Error('send ENETUNREACH'), { code: 'ENETUNREACH' })
  // An error every 10 ms makes hundreds by the end of the test, and the log must still get a
  // single warning.
  const sending = setInterval(() => network.sendErrors.emit(error), 10)
  const offNetwork = { status: 'reconnecting', lastError: expect.stringMatching(/^This computer can’t reach/) }
  await after(4100)
  expect(service.getState()).toMatchObject(offNetwork)
  await after(5000)
  expect(service.getState()).toMatchObject(offNetwork)
  expect(warn.mock.calls.filter(([message]) => message === 'This computer can’t send')).toHaveLength(1)
  clearInterval(sending)
})

test('a second console on the address ends the session, and nothing that may be its is kept', async () => {
  const { cache, connected, files, foh, mons, service } = stage({ autoReturn: () => true })
  await connected()
  foh.replacedBy = mons
  // The value comes when either console may be answering, so it can't be told whose it is. The
  // cache is emptied and no copy is written. autoReturn is on, yet it doesn't bring the session
  // back as it does for a console that was switched off.
  foh.turn('ch.1/fader', -20)
  await after(1000)
  expect(service.getState()).toMatchObject({
    status: 'disconnected',
    lastError: expect.stringMatching(/^MONS answers at foh in place of FOH: two consoles share this address/),
  })
  await after(60_000)
  expect(service.getState().status).toBe('disconnected')
  expect([cache.size, files.size]).toEqual([0, 0])
})

test('after the computer has slept, the whole console is read again, also when it slept during a read', async () => {
  const { connected, foh, service } = stage()
  await connected()
  // Moves the date without running a timer, as sleep does, so the next timer that runs finds a
  // minute missing.
  vi.setSystemTime(Date.now() + 60_000)
  await after(1100)
  expect(foh.reads).toEqual([[0], [1, 2], [0, 1, 2]])

  foh.reads.length = 0
  const stop = service.onState(({ status }) => {
    if (status !== 'connected') return
    foh.failingReads = 1
    stop()
  })
  await connected()
  vi.setSystemTime(Date.now() + 60_000)
  await after(4000)
  // The part that failed is repeated first, and the read of the whole console that the sleep calls
  // for comes after it.
  expect(foh.reads).toEqual([[0], [1, 2], [1, 2], [0, 1, 2]])
})

test('a computer that slept while a scene was on its way sends no more of it, and any other goes on', async () => {
  let isBeingSet = false
  const { connected, network, service } = stage({ isBeingSet: () => isBeingSet })
  await connected()
  // With no scene being set, the same error leaves the session as it is.
  network.sendErrors.emit(new StandstillError())
  expect(service.driver).toBeDefined()

  isBeingSet = true
  network.sendErrors.emit(new StandstillError())
  // The driver is gone at once, so there is nothing left through which the rest of the scene could
  // be sent. The session then comes back by itself within three seconds.
  expect(service.driver).toBeUndefined()
  await after(3000)
  expect(service.getState().status).toBe('connected')
})

const timeout = Object.assign(new Error('No reply for /? within 1500 ms'), { name: 'WingTimeoutError' })

// The same timeout gives two messages: wrapped, it means that the console said nothing at all;
// bare, that it had answered before. Network errors get words of their own, and whatever isn't
// recognised keeps its text, even when it is a string and no Error.
test.each([
  [new ConsoleSilentError(timeout), /^The console isn’t answering/],
  [timeout, /^The console answered, then stopped replying part-way/],
  [Object.assign(new Error('send EHOSTUNREACH'), { code: 'EHOSTUNREACH' }), /^This computer can’t reach the console/],
  [Object.assign(new Error('getaddrinfo ENOTFOUND foh'), { code: 'ENOTFOUND' }), /^No console of this name was found/],
  [new Error('Not a WING console'), /^Not a WING console$/],
  ['plain text', /^plain text$/],
])('%s is put in plain words', (error, words) => {
  expect(plainConnectError(error)).toMatch(words)
})

test('a console that stays away is looked for less and less', () => {
  // Sixty looks at 5000 ms make five minutes of close watching, and with the 61st the wait grows
  // to 30 seconds.
  expect([1, 60, 61].map((look) => returnWatchDelay(look, 5000))).toEqual([5000, 5000, 30_000])
})
