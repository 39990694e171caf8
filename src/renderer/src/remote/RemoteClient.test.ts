/*
 * Drives a RemoteClient against a computer that is played by hand, and checks what it sends as
 * well as what its callers are told. The class Computer takes the place of WebSocket, so each link
 * and each probe of LinkWatch adds an instance to computers, and latest() is the newest of them.
 * Tokens lie in the map kept. Time is faked: retries, silences and time limits pass when a test
 * moves the clock. Tests that need a working link begin with atWork, which also empties what the
 * computer has heard.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createDefaultProfile } from '../../../shared/defaults/profile'
import { FULL_SCENE_SCOPE } from '../../../shared/domain/scenes'
import { IPC_CHANNELS } from '../../../shared/ipc/operations'
import { fail, ok } from '../../../shared/ipc/results'
import { type ClientMessage, encodeMeterFrame, type ServerMessage } from '../../../shared/ipc/tabletProtocol'
import type { Profile } from '../../../shared/schemas/profile'
import { RemoteClient } from './RemoteClient'

/** The computer's end of a tablet's link. */
class Computer {
  static readonly OPEN = 1
  readyState = 0
  readonly heard: ClientMessage[] = []
  onopen?: () => void
  onmessage?: (event: { data: string | ArrayBuffer }) => void
  onclose?: () => void

  constructor() {
    computers.push(this)
  }
  answers(): void {
    // Open before the handler runs: onopen sends the greeting at once, and the client drops
    // whatever it says on a socket that isn't open.
    this.readyState = 1
    this.onopen?.()
  }
  says(message: ServerMessage): void {
    // Goes through JSON as on the wire. Once the client has hung up its handlers are null, and
    // this reaches nobody.
    this.onmessage?.({ data: JSON.stringify(message) })
  }
  hangsUp(): void {
    this.readyState = 3
    this.onclose?.()
  }
  send(text: string): void {
    this.heard.push(JSON.parse(text))
  }
  close(): void {
    // Reports the close at once, where a real socket does so later.
    this.hangsUp()
  }
}

let computers: Computer[]
let kept: Map<string, string>
const lost = vi.fn()
const unanswered = vi.fn()

beforeEach(() => {
  computers = []
  kept = new Map()
  lost.mockReset()
  unanswered.mockReset()
  // Comes before a client is made, so that the timers of LinkWatch and MessageLane are faked as
  // well.
  vi.useFakeTimers()
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

const newClient = () =>
  new RemoteClient({
    url: 'ws://desk/ws',
    WebSocketImpl: Computer as unknown as typeof WebSocket,
    storage: {
      read: (key) => kept.get(key),
      write: (key, text) => kept.set(key, text),
      remove: (key) => kept.delete(key),
    },
    onLost: lost,
    onUnanswered: unanswered,
  })

/**
 * Once LinkWatch has begun to search, this is its probe and no longer the link itself.
 */
const latest = () => computers.at(-1) as Computer
const WELCOME = { deviceId: 'd1', deviceName: 'iPad', macName: 'Stage Mac', host: 'Mac' } as const

/** A tablet that is paired and connected. */
async function atWork() {
  kept.set('corvane.remote.token', 'secret')
  const client = newClient()
  const outcome = client.connect()
  const computer = latest()
  computer.answers()
  computer.says({ t: 'ready', ...WELCOME })
  expect(await outcome).toEqual({ state: 'ready', welcome: WELCOME })
  // Emptied here, so that tests see only what is said after the greeting. The calls of a new
  // client count from 1.
  expect(computer.heard.splice(0)).toEqual([{ t: 'hello', token: 'secret' }])
  return { client, computer, api: client.api }
}

test('a new tablet pairs once, and is known from then on', async () => {
  const client = newClient()
  const connected = client.connect()
  latest().answers()
  expect(await connected).toEqual({ state: 'needsPairing' })
  // The tablet lay there too long: the computer has hung up, and pairing calls it again.
  latest().says({ t: 'denied', reason: 'No greeting' })

  const showCode = vi.fn()
  const paired = client.pair('iPad', showCode)
  latest().answers()
  // Pairing first awaits a new link. This lets those promise steps run, after which the request is
  // sent.
  await vi.advanceTimersByTimeAsync(0)
  expect(latest().heard).toEqual([{ t: 'pair', deviceName: 'iPad' }])
  latest().says({ t: 'pairing', code: '0042' })
  expect(showCode).toHaveBeenCalledWith('0042')
  latest().says({ t: 'paired', token: 'secret', ...WELCOME })
  expect(await paired).toEqual({ state: 'ready', welcome: WELCOME })
  await atWork()
  // The denial came while the client was still at the door, where it ends an attempt and is not a
  // loss.
  expect(lost).not.toHaveBeenCalled()
})

test('a refused tablet forgets its token, and what the old link still says does not answer the next attempt', async () => {
  kept.set('corvane.remote.token', 'old')
  const client = newClient()
  const refused = client.connect()
  const first = latest()
  first.answers()
  first.says({ t: 'denied', reason: 'This tablet is not paired with Stage Mac. Pair it again.', forget: true })
  expect(await refused).toMatchObject({ state: 'denied', reason: expect.stringContaining('Pair it again') })

  const next = client.connect()
  // The first link was hung up when it was denied, and its handlers are gone. If they were still
  // there, this “ready” would let the tablet in on the new link.
  first.hangsUp()
  first.says({ t: 'ready', ...WELCOME })
  latest().answers()
  expect(await next).toEqual({ state: 'needsPairing' })

  // The outcome of a third attempt, not the mock of the same name.
  const unanswered = client.connect()
  latest().hangsUp()
  expect(await unanswered).toEqual({ state: 'unreachable' })
})

// The last column lists the expected calls of onLost: [[undefined]] is one call without a reason,
// [] is none.
test.each<[string, (at: Awaited<ReturnType<typeof atWork>>) => unknown, (string | undefined)[][]]>([
  ['without a word', ({ computer }) => computer.hangsUp(), [[undefined]]],
  [
    'with a reason',
    ({ computer }) => {
      computer.says({ t: 'denied', reason: 'Corvane on the Mac has quit' })
      // The denial has already ended the link, so this close is not told a second time.
      computer.hangsUp()
    },
    [['Corvane on the Mac has quit']],
  ],
  ['by the tablet itself', ({ client }) => client.close(), []],
])('a link that ends %s leaves no call waiting', async (_, end, told) => {
  const at = await atWork()
  const waiting = at.api.params.getSnapshot()
  end(at)
  expect(await waiting).toEqual(fail('NOT_CONNECTED', 'Lost contact with Corvane on the Mac'))
  // Agreed to before that, and asked for only now.
  const recalled = await at.api.scenes.recall({ id: 'sunday', confirmed: true })
  // Another text than above: this call was never sent, while the first was cut off. Both are
  // reported as unanswered.
  expect(recalled).toEqual(fail('NOT_CONNECTED', 'Not connected to Corvane on the Mac'))
  expect(unanswered.mock.calls).toEqual([
    [IPC_CHANNELS.getSnapshot, []],
    [IPC_CHANNELS.recallScene, [{ id: 'sunday', confirmed: true }]],
  ])
  expect(lost.mock.calls).toEqual(told)
})

test('what is too large for the socket is fetched, and nothing that is said later overtakes it', async () => {
  const { api, computer } = await atWork()
  // Holds for each path what settles its latest request; a retry replaces the one before.
  const arrivals = new Map<string, (message?: ServerMessage) => void>()
  const asked = vi.fn(
    (path: string, { signal }: RequestInit) =>
      new Promise((resolve, reject) => {
        // Without a message the answer is a 404, which counts as a failed attempt.
        arrivals.set(path, (m) => resolve(new Response(JSON.stringify(m), { status: m ? 200 : 404 })))
        // A real fetch rejects when aborted too. A silent request ends only through this.
        signal?.addEventListener('abort', reject)
      }),
  )
  vi.stubGlobal('fetch', asked)
  const arrive = async (path: string, message?: ServerMessage) => {
    arrivals.get(path)?.(message)
    await vi.advanceTimersByTimeAsync(0)
  }
  const heard: unknown[] = []
  api.params.onChanges((batch) => heard.push(batch))
  api.profiles.onChanged(({ name }) => heard.push(name))
  void api.params.getSnapshot().then((answer) => heard.push(answer))
  const change = (p: string): ServerMessage => ({ t: 'ev', ch: IPC_CHANNELS.paramChanges, p })

  // A fetch marked apart has its own lane, so the profile holds up none of the others. “after” has
  // to wait behind the values.
  computer.says({ t: 'fetch', path: '/profile', apart: true })
  computer.says(change('before'))
  computer.says({ t: 'fetch', path: '/values' })
  computer.says(change('after'))
  expect(heard).toEqual(['before'])
  // A network that drops a request is asked again, and so is one that says nothing any more.
  await arrive('/values')
  // The first request has failed: 500 ms until the second, 5000 ms of silence until that is given
  // up, and 2000 ms until the third, which is answered below.
  await vi.advanceTimersByTimeAsync(500 + 5000 + 2000)
  await arrive('/values', { t: 'res', id: 1, r: ok('values') })
  await arrive('/profile', { t: 'ev', ch: IPC_CHANNELS.profileChanged, p: createDefaultProfile('p1', 'Tour', 0) })
  expect(heard).toEqual(['before', ok('values'), 'after', 'Tour'])

  // Without it the page would show a console that is no more.
  computer.says({ t: 'fetch', path: '/lost' })
  // Two failures, each followed by its pause. The third, after the loop, has no retry left and
  // costs the link.
  for (const pause of [500, 2000]) {
    await arrive('/lost')
    await vi.advanceTimersByTimeAsync(pause)
  }
  expect(lost).not.toHaveBeenCalled()
  await arrive('/lost')
  expect(lost).toHaveBeenCalledTimes(1)
})

test.each<[string, (probe: Computer) => unknown]>([
  ['nobody is there any more', () => vi.advanceTimersByTimeAsync(10_000)],
  ['only new links reach the computer', (probe) => probe.answers()],
])('a link that has died without a word is given up when %s; one that is busy is not', async (_, search) => {
  const { computer } = await atWork()
  await vi.advanceTimersByTimeAsync(5000)
  // The question went out after 1500 ms of silence. At 3000 ms the link counts as quiet, but the
  // search begins only 7000 ms later, at 10,000.
  expect(computer.heard).toEqual([{ t: 'call', id: 1, ch: IPC_CHANNELS.listProfiles, args: [] }])
  // A large answer takes its time: the computer is still there for a new link.
  await vi.advanceTimersByTimeAsync(5000)
  // The first probe gets through, which alone proves nothing about the old link. The watch starts
  // another round and opens its second probe at 20,000 ms.
  latest().answers()
  await vi.advanceTimersByTimeAsync(10_000)
  expect(lost).not.toHaveBeenCalled()
  // An unanswered probe is closed after its 10,000 ms, and the link is lost. An answered one is
  // the second find in unbroken silence, which has the same result.
  await search(latest())
  await vi.advanceTimersByTimeAsync(0)
  expect(lost.mock.calls).toEqual([[undefined]])
})

test.each<[string, (computer: Computer) => unknown]>([
  ['confirms it', (computer) => computer.says({ t: 'denied', reason: 'Removed', forget: true })],
  ['hangs up', (computer) => computer.hangsUp()],
  ['says nothing for 2 s', () => vi.advanceTimersByTimeAsync(2000)],
])('a tablet is forgotten when the computer %s', async (_, react) => {
  const { client, computer } = await atWork()
  let isDone = false
  const done = client.unpair().then(() => {
    isDone = true
  })
  // The token goes before the computer has reacted, so the tablet forgets even if no answer comes.
  expect(kept.size).toBe(0)
  await vi.advanceTimersByTimeAsync(1900)
  // LinkWatch wanted to ask at 1500 ms, but calls are not sent once the client is leaving, so the
  // computer hears only the request. The limit of 2000 ms has not passed yet.
  expect([computer.heard, isDone]).toEqual([[{ t: 'unpair' }], false])
  await react(computer)
  await done
  expect(lost).not.toHaveBeenCalled()
})

test('calls, one-way messages and events travel; what is for the computer alone does not', async () => {
  const { api, computer } = await atWork()
  const [snapshot, user] = [api.params.getSnapshot(), api.profiles.switchUser('anna', undefined)]
  api.params.setFast([{ key: 'ch.1/fader', value: -3 }])
  // The trailing undefined of switchUser is cut off, since JSON would make it a null. Only the
  // snapshot's channel has a packing, hence the single “packs”.
  expect(computer.heard.splice(0)).toEqual([
    { t: 'call', id: 1, ch: IPC_CHANNELS.getSnapshot, args: [], packs: true },
    { t: 'call', id: 2, ch: IPC_CHANNELS.switchUser, args: ['anna'] },
    { t: 'send', ch: IPC_CHANNELS.setParams, args: [[{ key: 'ch.1/fader', value: -3 }]] },
  ])
  // Answered in reverse order: results find their calls by id.
  computer.says({ t: 'res', id: 2, r: fail('PERMISSION_DENIED', 'Incorrect PIN') })
  computer.says({ t: 'res', id: 1, r: ok({ values: {}, fromCache: false }) })
  expect(await user).toEqual(fail('PERMISSION_DENIED', 'Incorrect PIN'))
  expect(await snapshot).toEqual(ok({ values: {}, fromCache: false }))

  const follow = vi.fn()
  const stop = api.connection.onState(follow)
  computer.says({ t: 'ev', ch: IPC_CHANNELS.connectionState, p: { status: 'connected' } })
  stop()
  computer.says({ t: 'ev', ch: IPC_CHANNELS.connectionState, p: { status: 'idle' } })
  expect(follow.mock.calls).toEqual([[{ status: 'connected' }]])

  const refused = fail('PERMISSION_DENIED', 'Not available on a tablet: use Corvane on the Mac')
  expect(await api.profiles.importFromFile()).toEqual(refused)
  expect(await api.remote.setConfig({ enabled: false, port: 8223 })).toEqual(refused)
  expect(await api.window.isFullScreen()).toEqual(ok(false))
  api.window.selectStrip('ch.1')
  api.remote.onStatus(follow)
  // The refused calls were answered on the tablet, and the rest sent nothing either.
  expect(computer.heard).toEqual([])
})

test('each step that follows from an answer names the call that a finger began', async () => {
  const { api, computer } = await atWork()
  const recall = () => api.scenes.recall({ id: 'sunday', confirmed: true })
  const compared = api.scenes.compare('sunday', FULL_SCENE_SCOPE)
  computer.says({ t: 'res', id: 1, r: ok() })
  await compared
  const recalled = recall()
  // Call 2 already follows from call 1, so what comes after it names 1 again, and not 2.
  computer.says({ t: 'res', id: 2, r: ok() })
  await recalled
  void recall()
  expect(computer.heard.slice(1)).toMatchObject([
    { id: 2, after: 1 },
    { id: 3, after: 1 },
  ])
  // The link to the earlier call is cleared by a timer. Until the clock moves, everything counts
  // as the next step.
  await vi.advanceTimersByTimeAsync(1)
  void recall()
  expect(computer.heard.at(-1)).not.toHaveProperty('after')
})

test('meters stream while somebody watches, and who comes later gets the layout too', async () => {
  const { api, computer } = await atWork()
  const layout = { type: 'layout', layout: { version: 2, slots: [] }, supported: true } as const
  const [first, second] = [vi.fn(), vi.fn()]
  const stops = [api.meters.connect(first)]
  computer.says({ t: 'meter', msg: layout })
  // The layout came before this listener did, and is handed to it from what the client kept.
  stops.push(api.meters.connect(second))
  // Seven bytes make no frame, and neither listener hears of them.
  computer.onmessage?.({ data: new ArrayBuffer(7) })
  computer.onmessage?.({ data: encodeMeterFrame(2, 5, new Float32Array([-6])) })
  const frame = { type: 'frame', layoutVersion: 2, seq: 5, values: new Float32Array([-6]) }
  expect([first.mock.calls, second.mock.calls]).toEqual([
    [[layout], [frame]],
    [[layout], [frame]],
  ])
  // The stream is switched on for the first listener and off after the last, so two listeners
  // cause just one message each way.
  for (const stop of stops) stop()
  expect(computer.heard).toEqual([
    { t: 'meters', on: true },
    { t: 'meters', on: false },
  ])
})

test('a tablet keeps its own looks, and leaves what everybody shares to the computer', async () => {
  const { api, computer } = await atWork()
  const sent = createDefaultProfile('p1', 'Tour', 0)
  const reading = api.profiles.getActive()
  computer.says({ t: 'res', id: 1, r: ok(sent) })
  const profile = ((await reading) as { value: Profile }).value
  const { preferences } = profile

  const console = { id: 'a', name: 'FOH', host: '10.0.0.2', port: 2223, autoConnect: false }
  const own = { ...profile, activeThemeId: 'builtin-light', preferences: { ...preferences, mixerBankSize: 8 as const } }
  // The theme and the bank size are kept on the tablet. The connection and the new time are left
  // out of the answer.
  expect(await api.profiles.save({ ...own, connections: [console], updatedAt: 9 })).toEqual(ok(own))
  expect(await api.profiles.save({ ...own, preferences: { ...own.preferences, logLevel: 'debug' } })).toEqual(
    fail('PERMISSION_DENIED', 'This setting is shared by everyone using the profile: change it in Corvane on the Mac'),
  )

  const follow = vi.fn()
  api.profiles.onChanged(follow)
  computer.says({ t: 'ev', ch: IPC_CHANNELS.profileChanged, p: { ...sent, name: 'Festival' } })
  // The chosen theme is not among those left, so the profile's own theme applies again, while the
  // tablet's bank size stays.
  computer.says({ t: 'ev', ch: IPC_CHANNELS.profileChanged, p: { ...sent, themes: sent.themes.slice(0, 1) } })
  expect(follow.mock.calls).toEqual([
    [{ ...own, name: 'Festival' }],
    [{ ...own, themes: sent.themes.slice(0, 1), activeThemeId: sent.activeThemeId }],
  ])
  expect(await api.profiles.getActive()).toEqual(ok(follow.mock.lastCall?.[0]))
  // The first reading is all that was sent: the saves and the second reading were answered on the
  // tablet.
  expect(computer.heard).toHaveLength(1)
})
