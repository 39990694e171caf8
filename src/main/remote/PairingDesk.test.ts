/*
 * Lets tablets ask to be paired, and checks what they hear, what is saved and how often the
 * computer's user is asked. Most tests open an office with a running server, have a tablet say
 * `pair` and follow the messages that come back; one calls the desk directly with a made-up
 * socket. Where time matters, just the clock functions concerned are faked, and the rest goes on
 * in real time.
 */
import { afterEach, expect, test, vi } from 'vitest'
import type { RemoteConfig } from '../../shared/schemas/remote'
import { nullLogger } from '../logging/Logger'
import { PairingDesk, type PairingDeskDeps } from './PairingDesk'
import type { TabletSocket } from './TabletSocket'
import type { Tablet } from './testing/tablet'
import { type OfficeOptions, type TabletOffice, tabletOffice } from './testing/tabletOffice'

let office: TabletOffice

async function openOffice(options?: OfficeOptions) {
  office = await tabletOffice(options)
  await office.server.setConfig({ enabled: true, port: office.port })
  return office
}
afterEach(async () => {
  vi.useRealTimers()
  await office.close()
})

/** A question that stays open, and what answers it. */
function openQuestion() {
  // Each question replaces this function, so an answer goes to the latest one. It is called
  // through a wrapper below, because handing it out directly would give away this first, empty
  // one.
  let answer = (_: boolean) => {}
  const approve: PairingDeskDeps['approve'] = () =>
    new Promise((resolve) => {
      answer = resolve
    })
  return { approve, answer: (isAllowed: boolean) => answer(isAllowed) }
}

async function ask(deviceName = 'iPad'): Promise<Tablet> {
  const tablet = await office.open()
  tablet.say({ t: 'pair', deviceName })
  return tablet
}

test('a tablet comes in with the consent of the computer’s user, and later by its token alone', async () => {
  const { known, questions, readFile, server } = await openOffice()
  const tablet = await ask('  Stage\tiPad ')
  const { code } = await tablet.hears('pairing')
  expect(code).toMatch(/^\d{4}$/)
  const { token, ...welcome } = await tablet.hears('paired')
  expect(welcome).toMatchObject({ deviceName: 'StageiPad', macName: 'Stage Mac', host: 'Mac' })
  expect(questions).toEqual([{ deviceName: 'StageiPad', code, address: '127.0.0.1' }])
  expect(server.getStatus().devices).toMatchObject([{ name: 'StageiPad', connected: true, userName: 'Administrator' }])

  expect(token).toMatch(/^[\w-]{43}$/)
  // The file holds a hash of the token, by which a returning tablet is found.
  expect(await readFile()).not.toContain(token)
  expect(JSON.stringify(office.entries)).not.toContain(token)
  await known(token)
})

test('tablets of the same name are told apart', async () => {
  const long = 'x'.repeat(40)
  const { readFile } = await openOffice({ paired: ['iPad', long] })
  // Each one must be paired before the next asks, as a second one would be refused meanwhile. The
  // long name already has 40 characters: two give way to the number, so that it stays at 40.
  for (const name of ['iPad', 'iPad', long]) await (await ask(name)).hears('paired')
  const { devices } = JSON.parse(await readFile()) as RemoteConfig
  expect(devices.map(({ name }) => name)).toEqual(['iPad', long, 'iPad 2', 'iPad 3', `${'x'.repeat(38)} 2`])
})

test.each<[string, OfficeOptions, string]>([
  ['refuses', { approve: async () => false }, 'The PC refused the pairing.'],
  ['can’t be asked', { approve: () => Promise.reject(new Error('no window')) }, 'The PC refused the pairing.'],
  [
    'has no room to save it',
    {
      // Fails just for a config with a device in it, so that the server can still be switched on
      // without one.
      saveConfig: async ({ devices }) => {
        if (devices.length > 0) throw new Error('disk full')
      },
    },
    'The PC could not save the pairing. Try again.',
  ],
])('a tablet stays out when the computer %s', async (_, deps, reason) => {
  const { server } = await openOffice({ ...deps, platform: 'win32' })
  const tablet = await ask()
  expect(await tablet.hears('denied')).toEqual({ t: 'denied', reason })
  expect(await tablet.closed).toBe(4001)
  expect(server.getStatus().devices).toEqual([])
})

test('one at a time, and only so many times from one address', async () => {
  // performance stands still until it is moved, so all attempts up to the advance fall on one
  // moment.
  vi.useFakeTimers({ toFake: ['performance'] })
  const { approve, answer } = openQuestion()
  await openOffice({ approve })
  const first = await ask()
  await first.hears('pairing')
  // The string merely sets the number of rounds: its four letters and the first tablet make five
  // attempts from one address. The sixth is then refused for being too often, so those that found
  // the desk busy have counted too.
  for (const _ of 'four') {
    expect((await (await ask()).hears('denied')).reason).toMatch('Another tablet is pairing with the Mac.')
  }
  answer(true)
  await first.hears('paired')
  // What is refused for being too often doesn't count, or a tablet that keeps trying would never get in.
  for (const _ of 'again') {
    expect((await (await ask()).hears('denied')).reason).toMatch('Too many pairing attempts')
  }
  vi.advanceTimersByTime(600_000)
  await (await ask()).hears('pairing')
})

test('a stranger with ever new addresses doesn’t fill the engineer’s screen with questions', async () => {
  vi.useFakeTimers({ toFake: ['performance'] })
  const { approve } = openQuestion()
  const asked = vi.fn(approve)
  // Can stay empty, because no question here is answered and so no device gets saved.
  const settings = {} as PairingDeskDeps['settings']
  const welcome = vi.fn()
  const desk = new PairingDesk({ approve: asked, hostKind: 'Mac', log: nullLogger, now: Date.now, settings, welcome })
  let visits = 0
  /** Asks to pair, and has gone before anybody can answer. */
  const visit = async () => {
    // A new address for each visit keeps the limit for a single address out of play; what is left
    // to stop them is a limit over all addresses.
    const socket = {
      address: `10.0.0.${++visits}`,
      send: () => {},
      deny: vi.fn(),
      // Leaves a moment later, when the desk has had its chance to ask. The question stays open,
      // so the leaving is what lets `pair` return.
      onEnd: (leave: () => void) => setTimeout(leave),
    }
    await desk.pair(socket as unknown as TabletSocket, 'iPad')
    return socket.deny.mock.lastCall?.[0]
  }
  // No time passes between these 40 visits, and they raise a single question.
  for (let count = 0; count < 40; count++) await visit()
  expect(asked).toHaveBeenCalledTimes(1)
  // These 40 are spread over 400 s and raise nine more questions, ten in all. The visit after them
  // is turned away.
  for (let count = 0; count < 40; count++) {
    vi.advanceTimersByTime(10_000)
    await visit()
  }
  expect(asked).toHaveBeenCalledTimes(10)
  expect(await visit()).toBe('Too many pairing attempts. Wait a few minutes and try again.')
})

test('nobody answers: the tablet is told, and the next one can ask', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  const { approve, answer } = openQuestion()
  const { server } = await openOffice({ approve, paired: ['Other'] })
  const tablet = await ask()
  await tablet.hears('pairing')
  // Has no effect, although the token is a known one: a socket's first word decides, and after it
  // the greeting is no longer listened for.
  tablet.say({ t: 'hello', token: 'Other' })
  // Far beyond the 10 s allowed for a greeting, which the word `pair` has ended. The question
  // itself is still open after this minute, so another tablet is refused; it runs out after the
  // second.
  vi.advanceTimersByTime(60_000)
  await (await ask()).hears('denied')
  expect(tablet.heard).toEqual([])
  vi.advanceTimersByTime(60_000)
  expect((await tablet.hears('denied')).reason).toBe('Nobody approved the pairing on the Mac in time.')
  // Too late: this answers the question that has run out, and the one device in the list is still
  // the one paired beforehand.
  answer(true)
  await (await ask()).hears('pairing')
  expect(server.getStatus().devices).toHaveLength(1)
})

test('a tablet that leaves while it is being saved is not kept', async () => {
  let finishSaving = () => {}
  const saves: RemoteConfig[] = []
  const saveConfig = async (config: RemoteConfig) => {
    saves.push(config)
    // Holds back the save that contains the tablet, and lets the one without it through at once.
    if (config.devices.length > 0) await new Promise<void>((resolve) => (finishSaving = resolve))
  }
  const { server } = await openOffice({ saveConfig })
  const tablet = await ask()
  await vi.waitFor(() => expect(saves.at(-1)?.devices).toHaveLength(1))
  // The link has to end before finishSaving is called, or the tablet would be paired in the
  // ordinary way.
  tablet.ws.terminate()
  await vi.waitFor(() => expect(office.open()).resolves.toBeDefined())
  finishSaving()
  // The device was in the config handed over first, so it takes another save to remove it.
  await vi.waitFor(() => expect(saves.at(-1)?.devices).toEqual([]))
  expect(server.getStatus().devices).toEqual([])
})
