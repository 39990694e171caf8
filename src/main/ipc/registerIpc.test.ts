/*
 * Tests the boundary between pages and services from end to end: calls go through the page's real
 * API, the handlers of registerIpc and the argument checks, and end in recording fakes.
 * `beforeEach` builds this chain anew, and a test then changes `policy`, `address`,
 * `hasJustWoken`, `windows` or an entry of `services` to set the scene. Those variables are read
 * at the time of a call, so changing them after registration works. What reached a service is
 * found in `calls`, and an empty list there proves that a call was stopped on its way.
 */
import { beforeEach, describe, expect, test, vi } from 'vitest'
import { buildApi, type CorvaneApi } from '../../shared/ipc/api'
import { IPC_CHANNELS } from '../../shared/ipc/operations'
import { fail, type IpcResult, ok } from '../../shared/ipc/results'
import { ADMIN_POLICY, type PermissionPolicy } from '../../shared/permissions/permissions'
import { Logger } from '../logging/Logger'
import { RingBufferSink } from '../logging/RingBufferSink'
import { policyForCall } from './callContext'
import { type IpcDeps, type IpcRouter, registerIpc } from './registerIpc'
import type { PageWindow } from './shell'

/**
 * May send to bus 1 only, which the test on held controls relies on.
 */
const MUSICIAN: PermissionPolicy = {
  ...ADMIN_POLICY,
  role: 'musician',
  scope: { strips: 'all', sendTargets: ['bus.1'], visibleKinds: 'all' },
}
const OWN_PAGE = 'file:///app/index.html'

const SERVICES = [
  ...['connection', 'emulator', 'cache', 'params', 'meters', 'scenes', 'patchLists', 'externalBypass', 'linked'],
  ...['audioRouter', 'library', 'profiles', 'updates', 'streamDeck', 'remote'],
]

/** What services do when called; ok() is the answer of every other call. */
let services: Record<string, (...args: never[]) => unknown>
/**
 * An entry is the name, such as "params.set", followed by the arguments as the service got them.
 */
let calls: [service: string, ...args: unknown[]][]
/**
 * What registerIpc itself called while it was set up, mostly to hear events; the listeners in it
 * let a test raise an event.
 */
let subscriptions: typeof calls
let ring: RingBufferSink
let policy: PermissionPolicy
let address: string
let hasJustWoken: boolean
let windows: PageWindow[]
let page: CorvaneApi
let router: IpcRouter

beforeEach(() => {
  services = {}
  calls = []
  ring = new RingBufferSink()
  policy = ADMIN_POLICY
  address = OWN_PAGE
  hasJustWoken = false
  windows = []
  // Records the call, then looks the name up in `services`. The lookup happens at call time, so a
  // test can put its own answer there after the handlers are installed.
  const perform =
    (name: string) =>
    (...args: unknown[]) => {
      calls.push([name, ...args])
      return services[name] ? services[name](...(args as never[])) : ok()
    }
  // Has a function for whatever method is asked for, so the fakes need no list of methods. Reading
  // `params.set` gives a function that records "params.set".
  const service = (name: string) => new Proxy({}, { get: (_, method: string) => perform(`${name}.${method}`) })
  const requests = new Map<string, (...args: unknown[]) => unknown>()
  const sends = new Map<string, (...args: unknown[]) => unknown>()
  const deps = {
    ...Object.fromEntries(SERVICES.map((name) => [name, service(name)])),
    // A function of its own and not a service with methods, so it is recorded under the bare name
    // "discover".
    discover: async (timeoutMs?: number) => perform('discover')(timeoutMs),
    logger: new Logger({ sinks: [ring], level: 'debug' }),
    ring,
    policy: () => policy,
    caller: () => 'renderer',
    hasJustWoken: () => hasJustWoken,
    isTrustedSender: () => address === OWN_PAGE,
    messages: {
      handle: (channel: string, listener: () => unknown) => requests.set(channel, listener),
      on: (channel: string, listener: () => unknown) => sends.set(channel, listener),
    },
  }
  // The windows are passed as a function, so a test may assign another list later and the next
  // event goes there.
  router = registerIpc(deps as unknown as IpcDeps, () => windows)
  // One sender for the whole test, hence one page life. Its `on` ignores the listeners, so that
  // page never ends.
  const message = { sender: { on: () => {} } }
  // Empties `calls` in place and keeps what was in it, so that tests see only the calls they cause
  // themselves.
  subscriptions = calls.splice(0)
  page = buildApi({
    // Answers cross to another process: what can't be copied would never arrive.
    invoke: async (channel, args) =>
      structuredClone(await requests.get(channel)?.(message, ...args)) as IpcResult<unknown>,
    // A one-way message has no answer; `void` drops whatever the listener returns.
    send: (channel, args) => void sends.get(channel)?.(message, ...args),
    on: () => () => {},
    connectMeters: () => () => {},
    watchMeters: () => {},
  })
})

/**
 * Gets a value past the compiler that the type of the call forbids, to see what the checks at run
 * time do with it.
 */
const asText = (value: string) => value as never

test('a call keeps the rights of whoever made it, also when somebody else signs in while it waits', async () => {
  const rightsNow = policyForCall(() => policy)
  services['scenes.list'] = async () => {
    // Gives way to the test, which changes `policy` before the role is read. Rights looked up only
    // then would be the musician's.
    await Promise.resolve()
    return ok(rightsNow().role)
  }
  const waiting = page.scenes.list()
  policy = MUSICIAN
  expect(await waiting).toEqual(ok('administrator'))
  expect(await page.scenes.list()).toEqual(ok('musician'))
})

test('a foreign page gets nothing done', async () => {
  address = 'https://elsewhere.example/'
  expect(await page.scenes.list()).toEqual(fail('PERMISSION_DENIED', 'Untrusted sender'))
  // No answer tells of the refusal here, so the empty `calls` has to prove it.
  page.params.setFast([{ key: 'ch.1/fader', value: 0 }])
  expect(calls).toEqual([])
})

test('what was pressed before the computer slept opens no microphone after it', async () => {
  hasJustWoken = true
  // Leaves out the message, whose words depend on the platform the test runs on.
  const tooLate = { ok: false, error: { code: 'TIMEOUT' } }
  expect(await page.params.set([{ key: 'ch.1/mute', value: false }])).toMatchObject(tooLate)
  expect(await page.scenes.recall({ id: 'a', confirmed: true })).toMatchObject(tooLate)
  expect(calls).toEqual([])
  // The computer has still just woken, yet muting goes through: coming late, it opens nothing.
  expect(await page.params.set([{ key: 'ch.1/mute', value: true }])).toEqual(ok())
})

test('who may not do something learns nothing about how it is done', async () => {
  policy = MUSICIAN
  const refusal = fail('PERMISSION_DENIED', 'Not permitted for the current user')
  // The target is invalid too. A VALIDATION failure here would mean that the arguments were read
  // before the rights.
  expect(await page.connection.connect(asText('no target'))).toEqual(refusal)
  expect(calls).toEqual([])
})

describe('arguments', () => {
  const change = { key: 'ch.1/fader', value: -10 } as const
  const scope = { sections: ['eq'], strips: 'all' } as const
  const changes = (count: number) => Array.from({ length: count }, () => change)
  // Splits "params.set" into group and method and calls `page.params.set`, so that a table row can
  // name its call as text.
  const call = (name: string, args: readonly unknown[]) => {
    const [group, method] = name.split('.') as [keyof CorvaneApi, string]
    return (page[group] as Record<string, (...args: unknown[]) => Promise<IpcResult<unknown>>>)[method]!(...args)
  }

  // Several rows sit right at a limit, with their counterpart among the bad calls: 10,000 changes
  // are taken and 10,001 refused, library position 16,384 and 16,385 likewise, and page 49 and 50.
  // A PIN of four digits passes, one of three or thirteen doesn't, and null is allowed.
  test.each<[string, unknown[]]>([
    ['params.set', [changes(10_000)]],
    ['params.set', [[{ key: 'in.A.01/preamp.gain', value: 'a text' }]]],
    ['connection.discover', []],
    ['scenes.save', [{ name: '', scope, notes: undefined }]],
    ['library.recall', [16_384, true]],
    ['profiles.setUserPin', ['admin', null]],
    ['profiles.setUserPin', ['admin', '0123']],
    ['streamDeck.showPage', [49]],
    ['logs.query', []],
    ['logs.query', [null]],
  ])('%s takes a good call (%#)', async (name, args) => {
    expect(await call(name, args)).toMatchObject({ ok: true })
  })

  // Besides limits, these rows hold values that have the right type and still must not pass: an
  // infinite number, a key without its number or its parameter, and ids with "../" that would lead
  // out of a folder if used as a file name.
  test.each<[string, unknown[]]>([
    ['params.set', [changes(10_001)]],
    ['params.set', [[{ ...change, value: Number.POSITIVE_INFINITY }]]],
    ['params.set', [[{ ...change, key: 'ch/fader' }]]],
    ['params.set', [[{ ...change, key: 'ch.1' }]]],
    ['params.set', [[{ ...change, key: 'CH.1/fader' }]]],
    ['params.set', []],
    ['connection.connect', [{ host: '', port: 2223 }]],
    ['connection.discover', [100]],
    ['scenes.save', [{ name: 'x', scope: { ...scope, strips: ['../x'] } }]],
    ['scenes.recall', [{ id: '../../profiles/x', confirmed: true }]],
    ['scenes.recall', [{ id: 'x'.repeat(300), confirmed: true }]],
    ['patchLists.save', [{ name: '', lines: [] }]],
    ['library.recall', [0, true]],
    ['library.recall', [16_385, true]],
    ['profiles.setUserPin', ['admin', '123']],
    ['profiles.setUserPin', ['admin', '1234567890123']],
    ['profiles.setUserPin', ['admin', '12a4']],
    ['streamDeck.showPage', [50]],
  ])('%s refuses a bad call (%#)', async (name, args) => {
    const result = await call(name, args)
    expect(result).toMatchObject({ ok: false, error: { code: 'VALIDATION', message: 'Invalid request' } })
    // The details are the issues found by the schema, so a page can learn which argument was
    // wrong.
    expect((result as { error: { details: unknown[] } }).error.details).not.toHaveLength(0)
    expect(calls).toEqual([])
  })
})

test('a failing service answers with its message, a full disk in plain words, and the log knows where', async () => {
  // Can be replaced, so the same fake service throws a different error on the second call.
  let failure = new Error('disk on fire')
  services['scenes.list'] = () => {
    throw failure
  }
  expect(await page.scenes.list()).toEqual(fail('INTERNAL', 'disk on fire'))
  // Shaped like an error of Node's file system: the plain words are chosen for such an error,
  // while "disk on fire" above is passed on as it is.
  failure = Object.assign(new Error('ENOSPC: no space left on device, write'), { code: 'ENOSPC' })
  expect(await page.scenes.list()).toMatchObject({ error: { message: expect.stringContaining('disk is full') } })
  expect(ring.query().at(-1)).toMatchObject({ message: 'IPC handler failed', data: { channel: 'scenes:list' } })
})

test('all who look for consoles at once share one search', async () => {
  // Does nothing until the search has begun; then it is the `resolve` of the promise that both
  // callers wait for.
  let end = (_: unknown[]) => {}
  services.discover = () => new Promise((resolve) => (end = resolve))
  const asked = [page.connection.discover(), page.connection.discover(300)]
  // Has to come before `end`: called too early, `end` would resolve nothing and both calls would
  // wait for ever. The single entry with `undefined` shows that the second call, with its 300 ms,
  // joined the search of the first.
  await vi.waitFor(() => expect(calls).toEqual([['discover', undefined]]))
  end(['a console'])
  expect(await Promise.all(asked)).toEqual([ok(['a console']), ok(['a console'])])
  // The shared search is over, so the next call has to start one of its own instead of getting the
  // old answer again.
  services.discover = () => ['another']
  expect(await page.connection.discover()).toEqual(ok(['another']))
})

test('a drag and a single change take the same channel and differ in haste', async () => {
  const changes = [{ key: 'ch.1/fader', value: -10 }] as const
  await page.params.set(changes)
  page.params.setFast(changes)
  expect(calls).toEqual([
    ['params.set', changes, false],
    ['params.set', changes, true],
  ])
})

test('nobody can hold a control that they may not move', () => {
  policy = MUSICIAN
  page.params.beginTouch(['ch.1/fader', 'ch.1/send.bus.1.level', 'ch.1/send.bus.2.level'])
  // Of the three keys only the send to bus 1 is within the musician's rights. The last `undefined`
  // is `seen`, which the page left out.
  expect(calls).toEqual([['params.beginTouch', ['ch.1/send.bus.1.level'], undefined]])
})

test('a page can neither hide where an entry comes from nor write one on permissions', () => {
  // Both claims of the page are overruled: the category becomes "renderer", and so does `from`.
  page.logs.write({ level: 'warn', category: 'permission', message: 'small', data: { from: 'main' } })
  // Data this large is replaced by a mark, but the entry itself is kept.
  page.logs.write({ level: 'warn', category: 'user', message: 'large', data: { text: 'x'.repeat(5000) } })
  // A message of 2001 characters is refused as a whole. Being one-way, it leaves a warning of
  // category "ipc" in the log in place of an answer.
  page.logs.write({ level: 'warn', category: 'user', message: asText('x'.repeat(2001)) })
  expect(ring.query()).toMatchObject([
    { category: 'renderer', message: 'small', data: { from: 'renderer' } },
    { category: 'user', message: 'large', data: { truncated: true, from: 'renderer' } },
    { category: 'ipc', message: 'IPC event rejected' },
  ])
})

test('no PIN hash reaches a page, and a cancelled import is no failure', async () => {
  // Marks what has passed through it, so the expected "cleaned" proves that the profile took this
  // way.
  services['profiles.forRenderer'] = (profile: object) => ({ ...profile, users: 'cleaned' })
  services['profiles.activate'] = async () => ok({ id: 'p1', users: 'with hashes' })
  services['profiles.importFromFile'] = async () => ok(null)
  expect(await page.profiles.activate('p1')).toEqual(ok({ id: 'p1', users: 'cleaned' }))
  expect(await page.profiles.importFromFile()).toEqual(ok(null))
})

// The console at localhost goes away with an emulator that is "running", so the link is ended
// first. With an "external" one the link stays.
test.each([
  ['running', ['connection.disconnect', 'emulator.stop']],
  ['external', ['emulator.stop']],
])('stopping an emulator that is %s does %j', async (status, done) => {
  services['emulator.getState'] = () => ({ status })
  services['connection.getState'] = () => ({ status: 'connected', target: { host: 'localhost', port: 2223 } })
  await page.emulator.stop()
  // Drops the questions about state, which the handler may ask as often as it likes, and keeps the
  // actions in their order.
  expect(calls.map(([name]) => name).filter((name) => !name.endsWith('getState'))).toEqual(done)
})

test('a crashed window keeps no event from the others', () => {
  const crash = () => {
    throw new Error('gone')
  }
  const heard: string[] = []
  // The first window throws, the second is closed and would give itself away in `heard`, and the
  // third is well. It comes last, so it hears the event only if the loop survives the first.
  windows = [
    { isDestroyed: () => false, webContents: { send: crash } },
    { isDestroyed: () => true, webContents: { send: () => heard.push('closed window') } },
    { isDestroyed: () => false, webContents: { send: (channel) => heard.push(`window ${channel}`) } },
  ]
  const stop = router.onBroadcast((channel) => heard.push(`tablet ${channel}`))
  // Finds the listener that was handed to the connection service, so calling it is the same as the
  // service reporting a new state.
  const emit = subscriptions.find(([name]) => name === 'connection.onState')?.[1] as (state: object) => void

  emit({ status: 'connected' })
  expect(heard).toEqual(['window connection:state', 'tablet connection:state'])
  stop()
  emit({ status: 'idle' })
  // Skips the two entries of the first event. After `stop` the window still hears the second one,
  // the tablet no longer does.
  expect(heard.slice(2)).toEqual(['window connection:state'])
})

test('tablets reach no window operation and no missing service', async () => {
  // Three ways to be unknown: an operation that belongs to a window, one whose service was not
  // given in `deps`, and a name that every plain object has, which a lookup on an object instead
  // of a Map would find.
  for (const channel of [IPC_CHANNELS.openPanel, IPC_CHANNELS.aiAsk, 'toString']) {
    expect(await router.invoke(channel, [])).toEqual(fail('NOT_FOUND', `Unknown request ${channel}`))
    // Must not throw either; an unknown one-way message is simply dropped.
    router.send(channel, [])
  }
  expect(calls).toEqual([])
})
