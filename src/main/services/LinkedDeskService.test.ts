/*
 * Runs LinkedDeskService with real connections and caches against three fake desks, on a clock
 * that moves when a test advances it. The stage connects the application's own connection to one
 * desk and passes that connection's state changes on to the service. A test then links, swaps or
 * unlinks, lets time pass and compares the service's settings with the sessions, values and writes
 * that the fake desks have counted. The settings file is a variable of the stage, so it outlives a
 * restart of the service within one test. Calls that need the clock are started first and awaited
 * after it has moved.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { activeTarget } from '../../shared/domain/connection'
import type { ParamChange } from '../../shared/domain/params'
import { ADMIN_POLICY, type PermissionPolicy } from '../../shared/permissions/permissions'
import { nullLogger } from '../logging/Logger'
import type { DocumentSchema } from '../persistence/JsonFileStore'
import { ConnectionService } from './ConnectionService'
import { ConsoleStateCache } from './ConsoleStateCache'
import { LinkedDeskService } from './LinkedDeskService'
import { FakeConsole, fakeNetwork } from './testing/fakeConsole'

// Has to be in place before a stage is built, as its first connection is already waited for with
// `after`.
beforeEach(() => vi.useFakeTimers())
afterEach(() => vi.useRealTimers())

/**
 * The async variant also lets promise callbacks run between timers. Connecting and reading are
 * chains of both and would stall under the synchronous one.
 */
const after = (ms: number) => vi.advanceTimersByTimeAsync(ms)
const at = (host: string) => ({ host, port: 2223 })

/** The application on the front-of-house desk, with a monitor desk and a broadcast desk on the same network. */
async function stage() {
  const foh = new FakeConsole('FOH', { 'ch.1/name': 'Kick', 'ch.1/pan': 0 })
  const mons = new FakeConsole('MONS', { 'ch.1/name': 'Kick', 'ch.1/pan': 0, 'ch.2/name': 'Snare' })
  const ob = new FakeConsole('OB', { 'ch.1/name': 'Kick', 'ch.1/pan': 0 })
  // The address and `mons` lead to the same object, so sessions opened through either are counted
  // together.
  const network = fakeNetwork({ foh, mons, ob, '192.168.0.7': mons })
  const offlineCache = { load: async () => undefined, save: async () => {} }
  const connection = (cache: ConsoleStateCache) =>
    new ConnectionService({ ...network, cache, offlineCache, log: nullLogger })
  const primary = connection(new ConsoleStateCache())
  let policy: PermissionPolicy = ADMIN_POLICY
  let file: unknown
  let isDiskFull = false
  const store = {
    // Goes through the caller's schema. Before the first write `file` is undefined, and what the
    // schema rejects reads as undefined too.
    readOptional: async <T>(_: string, schema: DocumentSchema<T>) => {
      const read = await schema.safeParse(file)
      return read.success ? read.data : undefined
    },
    // The round trip through JSON stores a copy without undefined fields, so a later change to the
    // service's own object can't alter what a restart reads. A full disk throws before the
    // assignment and leaves the former content.
    write: async (_: string, data: unknown) => {
      if (isDiskFull) throw new Error('ENOSPC')
      file = JSON.parse(JSON.stringify(data))
    },
  }
  // Does nothing until the first start. From then on it detaches the previous service, so that
  // after a restart the primary's states go to the newest one alone.
  let stopFollowing = () => {}
  const start = async () => {
    stopFollowing()
    const linked = new LinkedDeskService({
      createConnection: connection,
      store,
      file: 'linked-desk.json',
      log: nullLogger,
      // Read through a function, so `signIn` takes effect on a service that is already running.
      policy: () => policy,
      primaryState: () => primary.getState(),
      connectPrimary: (target) => primary.connect(target),
    })
    // Subscribed before `init` is awaited, so a state change in the meantime still reaches the
    // service.
    stopFollowing = primary.onState((state) => linked.primaryChanged(state))
    await linked.init()
    return linked
  }
  // Not awaited: the line after it moves the clock that the connection may be waiting for. The
  // service is created after those 100 ms.
  void primary.connect(at('foh'))
  await after(100)
  return {
    foh,
    mons,
    ob,
    primary,
    linked: await start(),
    restart: start,
    fillDisk: () => {
      isDiskFull = true
    },
    signIn: (next: PermissionPolicy) => {
      policy = next
    },
  }
}

/** The answer comes once the desk has been asked whether it took it all. */
async function write(linked: LinkedDeskService, changes: readonly ParamChange[]) {
  // Both run together, because awaiting `set` alone could hang with nobody moving the clock. The
  // result of `after` is dropped.
  const [written] = await Promise.all([linked.set(changes), after(10)])
  return written
}

const settingsOf = (linked: LinkedDeskService) => linked.getState().settings
const hostOf = (service: ConnectionService) => service.getState().target?.host

test('a full disk does not keep a desk from being linked', async () => {
  const { fillDisk, linked, mons } = await stage()
  fillDisk()
  expect(await linked.link(at('mons'))).toMatchObject({ ok: true })
  await after(1000)
  expect(mons.sessions).toBe(1)
})

test('a linked desk can be read and written, and stays linked until it is unlinked', async () => {
  const { linked, mons, restart } = await stage()
  expect(settingsOf(linked)).toEqual({ primaryLabel: 'FOH', label: 'MONS', autoConnect: false })
  // Labels are trimmed and then cut to 12 characters: "Monitor world" has 13 and loses its last
  // letter in the expectations below.
  await linked.setLabels(' Front ', ' Monitor world ')
  // Set on the desk itself before the link, so the service can learn of it only by reading the
  // desk.
  mons.values.set('sys/talk.B.on', 1)
  await linked.link(at('mons'))
  // `link` has resolved, but the clock has not moved since, so there is no session yet. The
  // message already carries the shortened label.
  expect(linked.getValues(['ch.1/name'])).toMatchObject({ error: { message: 'Monitor worl isn’t connected' } })
  expect(linked.getState().openTalks).toBeUndefined()
  await after(1000)
  expect(linked.getState().openTalks).toEqual(['B'])
  // An unknown key is left out of the result and does not fail the call. In the write below it is
  // counted under `unknown` while the other change still goes through.
  expect(linked.getValues(['ch.2/name', 'ch.9/name'])).toEqual({ ok: true, value: { 'ch.2/name': 'Snare' } })
  expect(
    await write(linked, [
      { key: 'ch.1/name', value: 'Kick in' },
      { key: 'ch.9/name', value: 'Bass' },
    ]),
  ).toEqual({ ok: true, value: { applied: 1, denied: 0, unknown: 1, missing: [] } })
  expect(mons.values.get('ch.1/name')).toBe('Kick in')
  expect(linked.cache.get('ch.1/name')).toBe('Kick in')

  // Disposing closes the session but keeps `autoConnect` in the file, so the second service links
  // again by itself. Unlinking stores false and keeps the target, so the third one stays off.
  await linked.dispose()
  expect(mons.sessions).toBe(0)
  const second = await restart()
  await after(1000)
  expect(settingsOf(second)).toEqual({
    primaryLabel: 'Front',
    primaryTarget: at('foh'),
    label: 'Monitor worl',
    autoConnect: true,
    target: at('mons'),
  })
  expect(mons.sessions).toBe(1)
  await second.unlink()
  const third = await restart()
  await after(1000)
  expect(settingsOf(third)).toMatchObject({ autoConnect: false, target: at('mons') })
  expect(mons.sessions).toBe(0)
})

test('a musician writes no names to the linked desk', async () => {
  const { linked, mons, signIn } = await stage()
  await linked.link(at('mons'))
  await after(1000)
  // The role changes after the link is up, so the refusal has to come from a check at the time of
  // the write.
  signIn({ role: 'musician', grant: [], deny: [], scope: { strips: [], sendTargets: [], visibleKinds: 'all' } })
  expect(await write(linked, [{ key: 'ch.1/name', value: 'Mine' }])).toMatchObject({
    error: { code: 'PERMISSION_DENIED' },
  })
  expect(mons.writes).toEqual([])
})

test('what is meant for a newly linked desk never reaches the one before', async () => {
  const { foh, linked, mons, ob } = await stage()
  await linked.link(at('mons'))
  await after(1000)
  // Slows down the application's own desk while the link moves from one desk to the other.
  foh.answerMs = 500
  await linked.link(at('ob'))
  // Tries a write and a swap every 50 ms, up to 20 times, until the new desk has a session. The
  // results of the writes are dropped: what counts is that "Kick" is still on the former desk
  // afterwards.
  for (let ms = 0; ms < 1000; ms += 50) {
    void linked.set([{ key: 'ch.1/name', value: 'For OB' }])
    await linked.swap().then((swapped) => expect(swapped.ok).toBe(false))
    if (ob.sessions > 0) break
    await after(50)
  }
  expect(mons.values.get('ch.1/name')).toBe('Kick')
  await after(1000)
  expect(await write(linked, [{ key: 'ch.1/name', value: 'For OB' }])).toMatchObject({ ok: true })
  expect([mons.sessions, ob.sessions, ob.values.get('ch.1/name')]).toEqual([0, 1, 'For OB'])
})

test('whenever the engineer unlinks, the desk stays unlinked', async () => {
  // 17 runs, each on a stage of its own, let the unlink fall at a different moment of connecting
  // and reading. `ms` is part of the compared object so that a failure names the moment.
  for (let ms = 0; ms <= 800; ms += 50) {
    const { linked, mons } = await stage()
    mons.answerMs = 20
    await linked.link(at('mons'))
    await after(ms)
    const unlinking = linked.unlink()
    await after(2000)
    await unlinking
    expect({ ms, sessions: mons.sessions }).toEqual({ ms, sessions: 0 })
  }
})

test('the link waits until the application’s own desk has been read', async () => {
  const { foh, linked, mons, primary } = await stage()
  await linked.link(at('mons'))
  // With answers taking 900 ms, the resync is still under way at 850 ms and no link may be open.
  // At 1350 ms it is.
  foh.answerMs = 900
  primary.resync('computer woke')
  await after(850)
  expect(mons.sessions).toBe(0)
  await after(500)
  expect(mons.sessions).toBe(1)
})

test('part-read values are neither read nor written', async () => {
  const { linked, mons } = await stage()
  await linked.link(at('mons'))
  // Set before the clock moves, so the whole reading is slow: at 850 ms the status is already
  // `connected` while values are still refused.
  mons.answerMs = 100
  await after(850)
  expect(linked.getState().connection.status).toBe('connected')
  const reading = { ok: false, error: { code: 'CONFLICT', message: 'Still reading MONS; try again in a few seconds' } }
  expect(linked.getValues(['ch.1/name'])).toEqual(reading)
  expect(await write(linked, [{ key: 'ch.1/name', value: 'x' }])).toEqual(reading)
  // With failing reads the refusal gets another message. It must not turn into permission to
  // write, which the empty list of writes at the end confirms.
  mons.failingReads = 2
  await after(3000)
  expect(await write(linked, [{ key: 'ch.1/name', value: 'x' }])).toMatchObject({
    error: { code: 'CONFLICT', message: expect.stringMatching(/^Part of MONS could not be read/) },
  })
  expect(mons.writes).toEqual([])
})

test('a swap exchanges desks and labels, even while the other desk is slow to come back', async () => {
  const { foh, linked, mons, primary } = await stage()
  await linked.link(at('mons'))
  await after(1000)
  const swapping = linked.swap()
  // The first swap is still pending, as the clock has not moved, so a second one is turned down at
  // once.
  expect(await linked.swap()).toMatchObject({ error: { code: 'CONFLICT' } })
  await after(1000)
  expect((await swapping).ok).toBe(true)
  expect(hostOf(primary)).toBe('mons')
  const [primaryTarget, target] = [at('mons'), at('foh')]
  const swapped = { primaryLabel: 'MONS', primaryTarget, label: 'FOH', target, autoConnect: true }
  expect(settingsOf(linked)).toEqual(swapped)

  // For a while the linked session is still that of the desk that the application is on now, and tells nobody.
  expect(linked.getState().connection).toEqual({ status: 'connecting', target: at('foh') })
  // The former primary desk stays off for 30 seconds. The swapped settings must survive that, and
  // the link must come up by itself once the desk is back.
  foh.isOn = false
  await after(30_000)
  expect(settingsOf(linked)).toEqual(swapped)
  foh.isOn = true
  await after(5000)
  expect([foh.sessions, mons.sessions]).toEqual([1, 1])
  expect(linked.getState().connection).toMatchObject({ status: 'connected', identity: { serial: 'FOH' } })
})

// Answers take 50 ms. At 0 the desk is switched off before it can give one, and the swap is
// refused. At 60 there was time for one answer, so the swap fails on the way and has to be undone.
test.each([
  ['has gone silent', 0, { code: 'NOT_CONNECTED', message: 'MONS isn’t connected, so control can’t move to it' }],
  ['goes silent then', 60, { code: 'INTERNAL', message: /^Couldn’t switch desks: The console/ }],
])('a swap onto a desk that %s leaves everything where it was', async (_, silentAfterMs, error) => {
  const { linked, foh, mons, primary } = await stage()
  await linked.link(at('mons'))
  await after(1000)
  const before = settingsOf(linked)
  mons.answerMs = 50
  const swapping = linked.swap()
  await after(silentAfterMs)
  mons.isOn = false
  await after(3000)
  expect(await swapping).toMatchObject({ error })
  expect(primary.getState()).toMatchObject({ status: 'connected', target: at('foh') })
  expect(settingsOf(linked)).toEqual(before)
  mons.isOn = true
  await after(6000)
  expect([foh.sessions, mons.sessions]).toEqual([1, 1])
})

test('whoever calls the application back during a swap keeps both desks as they were', async () => {
  const { linked, mons, primary } = await stage()
  await linked.link(at('mons'))
  await after(1000)
  const before = settingsOf(linked)
  mons.answerMs = 50
  const swapping = linked.swap()
  await after(70)
  void primary.connect(at('foh'))
  await after(2000)
  expect((await swapping).ok).toBe(false)
  expect([settingsOf(linked), hostOf(primary), mons.sessions]).toEqual([before, 'foh', 1])
})

// Three ways to the same desk: its name, another case of it and an address. Comparing host strings
// would miss the last one and leave two sessions open where one is expected.
test.each(['mons', 'MONS', '192.168.0.7'])('the application takes over a linked desk as %s', async (host) => {
  const { linked, mons, primary } = await stage()
  await linked.link(at('mons'))
  await after(1000)
  void primary.connect(at(host))
  await after(3000)
  expect(settingsOf(linked)).toMatchObject({ autoConnect: false, primaryLabel: 'MONS', label: 'FOH' })
  expect(mons.sessions).toBe(1)
  expect(hostOf(primary)).toBe(host)
  // Each desk keeps its label, whatever leads to it.
  void primary.connect(at('foh'))
  await after(3000)
  expect(settingsOf(linked)).toMatchObject({ autoConnect: false, primaryLabel: 'FOH', label: 'MONS' })
})

test.each([
  'disconnect, link mons, connect mons, connect foh, link mons',
  'disconnect, link mons, connect mons, disconnect, link mons, connect foh, swap',
  'link mons, disconnect, unlink, link foh, connect mons',
  'link mons, unlink, link mons, restart, connect mons, restart, connect foh',
  'link mons, swap, restart, connect foh, link mons',
  'link mons, lose foh, swap, unlink, link foh',
])('each desk keeps its label: %s', async (ways) => {
  const { foh, linked: first, primary, restart } = await stage()
  let linked = first
  // The steps read `linked` when they run, so those after a `restart` act on the new service.
  const go: Record<string, (host: string) => unknown> = {
    connect: (host) => primary.connect(at(host)),
    disconnect: () => primary.disconnect(),
    link: (host) => linked.link(at(host)),
    unlink: () => linked.unlink(),
    swap: () => linked.swap(),
    lose: () => {
      foh.isOn = false
    },
    restart: async () => {
      await Promise.all([linked.dispose(), primary.disconnect()])
      linked = await restart()
    },
  }
  for (const way of ways.split(', ')) {
    const [step = '', host = ''] = way.split(' ')
    // Not awaited, since a step such as a swap needs the clock to move. Five seconds later it is
    // expected to have settled.
    void go[step]?.(host)
    await after(5000)
    const { primaryLabel, label, target } = settingsOf(linked)
    const control = activeTarget(primary.getState())
    // Maps the hosts in use to the labels shown for them; a side without a target adds nothing.
    // The full table is the actual value in the next line, so a desk that is not in use is not
    // checked, but a wrong label fails.
    const shown = { ...(control && { [control.host]: primaryLabel }), ...(target && { [target.host]: label }) }
    expect({ foh: 'FOH', mons: 'MONS' }, way).toMatchObject(shown)
  }
})

test('refuses what would end on one desk or on none', async () => {
  const { linked, primary } = await stage()
  // The application is on `foh`, so the other spelling must be recognised as the same desk.
  expect(await linked.link(at('FOH'))).toMatchObject({ error: { code: 'VALIDATION' } })
  expect(await linked.setLabels('FOH', '  ')).toMatchObject({ error: { code: 'VALIDATION' } })
  expect(await linked.swap()).toMatchObject({ error: { code: 'VALIDATION', message: 'Link a second desk first' } })
  await linked.link(at('mons'))
  expect(await linked.swap()).toMatchObject({ error: { code: 'NOT_CONNECTED' } })
  expect(hostOf(primary)).toBe('foh')

  // A desk that the application has left can be linked.
  await primary.disconnect()
  expect((await linked.link(at('foh'))).ok).toBe(true)
  await after(1000)
  expect(linked.getState().connection.status).toBe('connected')
})
