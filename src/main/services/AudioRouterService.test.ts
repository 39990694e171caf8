/*
 * Drives the audio router service against a fake helper process and a fake settings store, and
 * checks the commands it sends and the state it publishes. Helper plays the child process: what
 * the service writes to its stdin is read back as JSON, and events reach the service through its
 * stdout, one per line. setUp builds a service that spawns such helpers, and setUpRunning takes
 * one to the point where audio flows. Time is faked, so waits of seconds or minutes pass when a
 * test moves the clock. Looking at what a helper heard also empties it, so the order of the checks
 * matters.
 */
import type { ChildProcessWithoutNullStreams } from 'node:child_process'
import { EventEmitter } from 'node:events'
import { PassThrough } from 'node:stream'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { type AudioRouterSettings, DEFAULT_ROUTER_SETTINGS, DEFAULT_ROUTES } from '../../shared/domain/audioRouter'
import { nullLogger } from '../logging/Logger'
import { type AudioRouterDeps, AudioRouterService } from './AudioRouterService'
import { must, refusal } from './testing/answers'

/** Plays the program that moves the audio. */
class Helper extends EventEmitter {
  readonly stdin = new PassThrough({ encoding: 'utf8' })
  readonly stdout = new PassThrough()
  readonly stderr = new PassThrough()

  /** What it was told since the last look. */
  get heard(): unknown[] {
    // read() takes what is buffered and gives null when there is nothing, so a second look without
    // new commands yields an empty list. The newline after the last command leaves an empty string
    // behind, which is filtered out before JSON.parse would fail on it.
    return String(this.stdin.read() ?? '')
      .split('\n')
      .filter(Boolean)
      .map((line) => JSON.parse(line))
  }

  async say(...events: object[]) {
    await this.write(events.map((event) => `${JSON.stringify(event)}\n`).join(''))
  }

  /**
   * Waits until the service has worked through the bytes, so a test can check the state on its
   * next line. Raw buffers are accepted too, which lets a test cut a message in the middle of a
   * letter.
   */
  async write(bytes: string | Buffer) {
    this.stdout.write(bytes)
    await settle()
  }
}

/**
 * Moves the clock by nothing, which still lets pending promises continue, also where a start has
 * to pass several awaits before it comes to rest.
 */
const settle = () => vi.advanceTimersByTimeAsync(0)

const SCARLETT = { uid: 'usb-1', name: 'Scarlett 18i20 USB', inputs: 20, outputs: 20, rate: 48_000 }
const MADI = { uid: 'usb-2', name: 'MADIface USB', inputs: 64, outputs: 64, rate: 48_000 }
const DEVICES = { event: 'devices', devices: [SCARLETT, MADI] }
const RUNNING = { event: 'running', rate: 48_000, buffer: 64, latencyMs: 4 }

const CHOSEN: AudioRouterSettings = {
  ...DEFAULT_ROUTER_SETTINGS,
  interfaceUid: SCARLETT.uid,
  interfaceName: SCARLETT.name,
  madiUid: MADI.uid,
  madiName: MADI.name,
}
/**
 * The identifiers are those of the connected devices, not those in the settings: a test with
 * outdated identifiers expects this same command.
 */
const START = { cmd: 'start', interface: 'usb-1', madi: 'usb-2', buffer: 64, routes: DEFAULT_ROUTES }

/**
 * What a test passes in deps replaces the working defaults, so `helperPath: undefined` really
 * takes the helper away. Without stored settings the store answers undefined and the service keeps
 * its own defaults. helper() gives the newest helper, so a test that needs an older one must hold
 * on to it before the next spawn.
 */
function setUp({
  stored = undefined as AudioRouterSettings | undefined,
  ...deps
}: Partial<AudioRouterDeps> & { stored?: AudioRouterSettings } = {}) {
  const helpers: Helper[] = []
  const store = {
    readOptional: vi.fn(async () => stored && { schemaVersion: 1, ...stored }),
    write: vi.fn(async () => {}),
  }
  const router = new AudioRouterService({
    helperPath: '/helper',
    spawn() {
      helpers.push(new Helper())
      return helpers.at(-1) as unknown as ChildProcessWithoutNullStreams
    },
    store: store as unknown as AudioRouterDeps['store'],
    file: 'audio-router.json',
    log: nullLogger,
    askAudioAccess: async () => true,
    ...deps,
  })
  return { router, store, helpers, helper: () => helpers.at(-1)! }
}

/** Devices are known, and audio flows between them. */
async function setUpRunning(settings: Partial<AudioRouterSettings> = {}) {
  const parts = setUp({ stored: { ...CHOSEN, ...settings } })
  await parts.router.init()
  parts.router.refreshDevices()
  await parts.helper().say(DEVICES)
  await parts.router.start()
  await parts.helper().say(RUNNING)
  // Also drains the two commands, so a test that starts from here sees just what is sent
  // afterwards.
  expect(parts.helper().heard).toEqual([{ cmd: 'devices' }, { ...START, routes: settings.routes ?? DEFAULT_ROUTES }])
  return parts
}

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

test('audio is routed until it is stopped, and the helper goes once it has had nothing to do for a minute', async () => {
  const { router, helper, helpers } = await setUpRunning()
  expect(router.getState()).toMatchObject({ status: 'running', rate: 48_000, latencyMs: 4, dropped: [] })
  // Two minutes are twice the idle limit, and still no `quit` is sent while audio flows.
  await vi.advanceTimersByTimeAsync(120_000)
  expect(helper().heard).toEqual([])

  expect(must(router.stop())).toMatchObject({ status: 'stopped' })
  expect(router.getState()).not.toHaveProperty('dropped')
  await vi.advanceTimersByTimeAsync(60_000)
  expect(helper().heard).toEqual([{ cmd: 'stop' }, { cmd: 'quit' }])
  const gone = helper()
  gone.emit('exit', 0)
  // A late message from a process that has gone must not turn the state back to running.
  await gone.say(RUNNING)
  expect(router.getState().status).toBe('stopped')

  await router.start() // the devices are still known
  expect(helpers).toHaveLength(2)
  expect(helper().heard).toEqual([START])
})

test.each<[string, Partial<AudioRouterSettings>, boolean, string]>([
  ['nothing is chosen', { interfaceUid: '', interfaceName: '' }, true, 'Choose the two interfaces first'],
  ['an interface is missing', { interfaceUid: 'x', interfaceName: 'Apollo' }, true, 'Apollo isn’t connected'],
  ['the MADI interface is missing', { madiUid: 'x', madiName: '' }, true, 'the MADI interface isn’t connected'],
  [
    'the system refuses',
    {},
    false,
    'macOS hasn’t allowed Corvane to use audio input: System Settings → Privacy & Security → Microphone',
  ],
])('when %s the state says so', async (_, settings, mayListen, error) => {
  // start() answers ok in each of these cases, and the reason is found in the state. The last case
  // is the one where both devices are present, so there the refusal decides.
  const { router, helper } = setUp({ stored: { ...CHOSEN, ...settings }, askAudioAccess: async () => mayListen })
  router.refreshDevices()
  await helper().say(DEVICES)
  expect(must(await router.start())).toMatchObject({ status: 'error', error })
  expect(helper().heard).toEqual([{ cmd: 'devices' }])
})

test('at launch it waits for devices that are listed late, and finds them by name when their identifiers changed', async () => {
  // Neither identifier is among the connected devices, so both have to be found by name.
  const { router, helper } = setUp({ stored: { ...CHOSEN, interfaceUid: 'usb-2-old', madiUid: 'x', autoStart: true } })
  await router.init()
  // Well inside the 8000 ms that a start waits for a list. init() has returned before that, since
  // it doesn't wait for the start it sets off.
  await vi.advanceTimersByTimeAsync(1500)
  expect(router.getState()).toMatchObject({ status: 'stopped' })
  await helper().say(DEVICES)
  expect(helper().heard).toEqual([{ cmd: 'devices' }, START])
})

test.each<[string, (router: AudioRouterService) => unknown]>([
  ['stops it', (router) => router.stop()],
  ['quits', (router) => router.dispose()],
])('a start that still waits for the system’s question ends with whoever %s', async (_, end) => {
  // Replaced by the real resolver once the service asks for access. That is why the test settles
  // before it ends the start: otherwise the start would be cancelled at an earlier wait, and the
  // question would go untested.
  let answer = (_: boolean) => {}
  const { router, helper } = setUp({
    stored: CHOSEN,
    askAudioAccess: () => new Promise((resolve) => (answer = resolve)),
  })
  router.refreshDevices()
  await helper().say(DEVICES)
  const started = router.start()
  await settle()
  end(router)
  answer(true)
  await started
  expect(router.getState().status).toBe('stopped')
  expect(helper().heard).not.toContainEqual(START)
})

test('a change of routes leaves the audio running, one of the buffer starts it again, one of a name does neither', async () => {
  const { router, store, helper } = await setUpRunning()
  const routes = DEFAULT_ROUTES.slice(0, 2)
  await router.save({ ...CHOSEN, routes })
  await router.save({ ...CHOSEN, routes, interfaceName: 'Scarlett' })
  // Two saves give one command: the second changes a name, on which running audio doesn't depend.
  expect(helper().heard).toEqual([{ cmd: 'routes', routes }])
  await router.save({ ...CHOSEN, routes, buffer: 128 })
  // A new `start` goes out without a `stop` before it, and it carries the shortened routes along
  // with the new buffer.
  expect(helper().heard).toEqual([{ ...START, routes, buffer: 128 }])
  expect(router.getState().status).toBe('starting')
  expect(store.write).toHaveBeenLastCalledWith('audio-router.json', {
    schemaVersion: 1,
    ...CHOSEN,
    routes,
    buffer: 128,
  })
  // The cast gets 100 past the type, so it is the check at run time that refuses it.
  expect(refusal(await router.save({ ...CHOSEN, buffer: 100 as 64 }))).toBe(
    'VALIDATION Those router settings aren’t valid',
  )
})

test('settings saved while the old ones are still being read are kept', async () => {
  const { router, store } = setUp()
  const document = { schemaVersion: 1, ...CHOSEN }
  // The read takes 50 ms and brings a buffer of 64, while the save asks for 256. If the save
  // didn't wait for the read, 256 would be set first and then overwritten.
  store.readOptional.mockImplementation(() => new Promise((resolve) => setTimeout(resolve, 50, document)))
  const done = Promise.all([router.init(), router.save({ ...CHOSEN, buffer: 256 })])
  await vi.advanceTimersByTimeAsync(50)
  await done
  expect(router.getState().settings.buffer).toBe(256)
})

test('a helper that cannot be run is said to be so, and tried again by the next start', async () => {
  const { router, helper, helpers } = setUp({ stored: CHOSEN })
  router.refreshDevices()
  helper().emit('error', new Error('spawn EACCES'))
  expect(router.getState()).toMatchObject({ status: 'error', error: 'spawn EACCES' })
  router.refreshDevices()
  expect(helpers).toHaveLength(2)
})

test('a helper that was made for another processor is said not to run', async () => {
  const { router } = setUp({
    stored: CHOSEN,
    // Here spawn throws during the call instead of reporting an error later. The start has to end
    // with it: nobody moves the clock in this test, so waiting out the 8000 ms for devices would
    // hang.
    spawn() {
      throw new Error('spawn Unknown system error -86')
    },
  })
  expect(must(await router.start())).toMatchObject({ status: 'error', error: 'spawn Unknown system error -86' })
})

test('a helper that dies while audio flows is reported', async () => {
  const { router, helper } = await setUpRunning()
  helper().emit('exit', 1)
  expect(router.getState()).toMatchObject({ status: 'error', error: 'The audio router stopped unexpectedly' })
})

test('what the helper says is understood however it is cut into pieces', async () => {
  const { router, helper } = setUp()
  router.refreshDevices()
  // A line that is no JSON and an empty one come first, and neither may cost the list that
  // follows.
  const bytes = Buffer.from(`no JSON\n\n${JSON.stringify({ ...DEVICES, devices: [{ ...MADI, name: 'Gerät' }] })}\n`)
  // In UTF-8 `ä` is the two bytes C3 A4, and the cut falls between them. Decoding each piece by
  // itself would spoil the name.
  const insideLetter = bytes.indexOf(0xc3) + 1
  await helper().write(bytes.subarray(0, insideLetter))
  await helper().write(bytes.subarray(insideLetter))
  expect(router.getState().devices).toEqual([{ ...MADI, name: 'Gerät' }])
})

test('inputs that are silent for three seconds raise a warning until one of them is heard', async () => {
  const routes = DEFAULT_ROUTES.slice(6) // two from the interface, two from MADI
  const { router, helper } = await setUpRunning({ routes })
  const states = vi.fn()
  const heard: unknown[] = []
  router.onState(states)
  router.onLevels((peaks) => heard.push(peaks))
  const silent = { event: 'levels', peaks: [-120, null, -20, -20] } // minus infinity, as JSON has it

  // One report short of the thirty that raise the warning.
  await helper().say(...Array(29).fill(silent))
  expect(states).not.toHaveBeenCalled()
  expect(heard.at(-1)).toEqual([-120, -120, -20, -20])
  await helper().say(silent)
  expect(router.getState().warning).toContain('completely silent')
  // One input at -60 ends the silence, though the other stays at -120.
  await helper().say({ event: 'levels', peaks: [-60, -120, -20, -20] })
  expect(router.getState()).not.toHaveProperty('warning')
  // One state brings the warning and one removes it; reports that change nothing publish nothing.
  expect(states).toHaveBeenCalledTimes(2)

  // Both routes from the interface are dropped, so no input is left to judge, and even 40 silent
  // reports raise no warning.
  await helper().say({ ...RUNNING, dropped: [0, 1] }, ...Array(40).fill(silent))
  expect(router.getState()).toMatchObject({ status: 'running', dropped: [0, 1] })
  expect(router.getState()).not.toHaveProperty('warning')
})

test('without a helper everything says that this is no Mac', async () => {
  const { router, helpers } = setUp({ helperPath: undefined })
  await router.init()
  // stop() answers with the state here, whereas the calls in the loop below are refused.
  expect(must(router.stop())).toMatchObject({ available: false, status: 'unavailable' })
  for (const answer of [router.refreshDevices(), await router.start(), await router.save(CHOSEN)]) {
    expect(refusal(answer)).toBe('VALIDATION The audio router is only available on a Mac')
  }
  expect(helpers).toHaveLength(0)
})
