/*
 * Drives `oscillatorService` against the app's stores and a fake computer, and checks both the
 * requests that go out and the values, run and notices that remain. Each test starts at desk `FOH`
 * with `aux.1` as a closed carrier. `holds` and `onDesk` set the scene, `apply` or `hydrate` plays
 * somebody else's hand or a scene, and `written` returns the requests since it was last called, so
 * a bare call discards what came before. Importing `leftRuns` subscribes its watcher to the
 * stores, which the tests with fake timers depend on.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { ConnectionState } from '../../../../shared/domain/connection'
import { EMPTY_CONSOLE_LIBRARY } from '../../../../shared/domain/consoleLibrary'
import type { ParamDescriptor, ParamKey, ParamValues } from '../../../../shared/domain/params'
import { fail, ok } from '../../../../shared/ipc/results'
import { type FakeApi, installFakeApi } from '../../services/testing/fakeApi'
import { freshStores } from '../../services/testing/freshStores'
import { useConnectionStore } from '../../state/connectionStore'
import { useConsoleStore } from '../../state/consoleStore'
import { useSceneStore } from '../../state/sceneStore'
import { useSessionStore } from '../../state/sessionStore'
import { useUiStore } from '../../state/uiStore'
import { liveCarriers } from '../../utils/carriers'
import './leftRuns'
import { oscillatorService } from './oscillatorService'
import { useLeftOscillators, useOscillatorStore } from './oscillatorStore'

let computer: FakeApi

/**
 * `holds` makes descriptors from just these keys, so the console knows no other parameter of the
 * carrier. That is why `gate.on` is the one processing switch in the expected writes, and why pan
 * is absent from them.
 */
const AUX_1: ParamValues = {
  'aux.1/input.altSource.group': 'OFF',
  'aux.1/input.altSource.index': 1,
  'aux.1/input.altSource.on': false,
  'aux.1/fader': -20,
  'aux.1/mute': true,
  'aux.1/gate.on': true,
  'aux.1/send.main.1.on': true,
  'aux.1/send.main.1.level': 0,
  'aux.1/send.bus.1.on': false,
  'aux.1/send.bus.1.level': -144,
}

beforeEach(() => {
  freshStores()
  computer = installFakeApi()
  // The new fake has recorded no calls. A count of 4 left by the previous test would make `slice`
  // skip the first four requests of this one.
  looked = 0
  useOscillatorStore.setState({ run: undefined, outputRun: undefined, isStarting: false })
  onDesk('FOH')
  // `out.A.2` has no source index on purpose: giving its feed back is then a single write of the
  // group.
  holds({ ...AUX_1, 'out.A.1/source.group': 'MAIN', 'out.A.1/source.index': 1, 'out.A.2/source.group': 'BUS' })
})

// Done here and not at the end of the tests that fake the timers, so that a failing one doesn't
// hand them on to the next.
afterEach(() => void vi.useRealTimers())

/**
 * `more` is spread last and may override the status, as with `reconnecting`.
 */
const onDesk = (serial: string, more: Partial<ConnectionState> = {}) =>
  useConnectionStore.getState().setConnection({ status: 'connected', identity: { serial }, ...more } as ConnectionState)

/**
 * A value without a descriptor would be left out by `carrierState`, and so never be restored. It
 * is the key's presence that counts there, so one type does for booleans and strings too.
 */
function holds(values: ParamValues) {
  const { hydrate, setDescriptors } = useConsoleStore.getState()
  hydrate(values, undefined, false)
  setDescriptors(
    Object.keys(values).map(
      (key): ParamDescriptor => ({ key: key as ParamKey, type: 'float', syncPriority: 0, snapshot: true }),
    ),
  )
}

/** The requests since the last look, as the values that they set. */
function written() {
  const calls = computer.calls('params.setConfirmed')
  const news = calls.slice(looked).map(([changes]) => changes.map(({ key, value }) => `${key} = ${value}`))
  looked = calls.length
  return news
}
/**
 * Set by `beforeEach` above its declaration, which works because hooks run after the module has
 * been evaluated.
 */
let looked = 0

const notices = () => useUiStore.getState().notifications.map(({ message }) => message)

/**
 * `AUX_1` feeds `main.1` and not `bus.1`, so this run has to close one send and open another, and
 * Stop has to reverse both.
 */
const start = () => oscillatorService.send('aux.1', 2, ['bus.1'], ['main.1', 'bus.1'])

test('the oscillator is on the muted carrier, and off the mains, before that opens; Stop mutes it first', async () => {
  expect(await start()).toBe(true)
  expect(written()).toEqual([
    [
      'aux.1/mute = true',
      'aux.1/send.main.1.on = false',
      'aux.1/input.altSource.group = OSC',
      'aux.1/input.altSource.index = 2',
      'aux.1/input.altSource.on = true',
    ],
    [
      'aux.1/gate.on = false',
      'aux.1/send.bus.1.level = 0',
      'aux.1/send.bus.1.on = true',
      'aux.1/fader = 0',
      'aux.1/mute = false',
    ],
  ])
  // The fader is at the tone's 0 dB by now. Had this second send saved the carrier anew, Stop
  // would bring back 0 instead of -20.
  await oscillatorService.send('aux.1', 1, ['main.1'], ['main.1', 'bus.1']) // what was saved stays
  written()
  expect(await oscillatorService.stop()).toBe(true)
  // Compares the first change of each request, enough to show the order: muted, then the settings,
  // then the source.
  expect(written().map(([first]) => first)).toEqual([
    'aux.1/mute = true',
    'aux.1/fader = -20',
    'aux.1/input.altSource.on = false',
  ])
  expect(useConsoleStore.getState().values).toMatchObject(AUX_1)
  expect(useOscillatorStore.getState().run).toBeUndefined()
})

test('one that was started elsewhere leaves no open input behind, also when it was changed here', async () => {
  await start()
  // Without its run, this window is in the position of one that finds a tone it did not start.
  // Stop then needs the carrier named.
  useOscillatorStore.setState({ run: undefined })
  written()
  expect(await oscillatorService.stop('aux.1')).toBe(true)
  expect(written()).toEqual([['aux.1/mute = true'], ['aux.1/input.altSource.on = false']])

  // The last `start` finds the oscillator on the carrier already, so `carrierState` lays the
  // values of `stopped` over what it saves.
  await start()
  useOscillatorStore.setState({ run: undefined })
  await start()
  expect(await oscillatorService.stop()).toBe(true)
  expect(useConsoleStore.getState().values).toMatchObject({ 'aux.1/mute': true, 'aux.1/input.altSource.on': false })
  expect(notices()).toEqual(['AUX 1 stays muted: it had a tone from elsewhere before.'])
})

test('with all channels on alt source, Stop leaves no tone behind for whoever unmutes the channel', async () => {
  // The channel's own alt switch is false and it still plays the tone, because `sys/io.altSwitch`
  // is on. Turning that own switch off would change nothing, so the group has to go to `OFF` too.
  holds({ ...AUX_1, 'aux.1/mute': false, 'aux.1/input.altSource.group': 'OSC', 'sys/io.altSwitch': true })
  expect(liveCarriers(useConsoleStore.getState().values)).toEqual(['aux.1'])
  expect(await oscillatorService.stop('aux.1')).toBe(true)
  expect(liveCarriers(useConsoleStore.getState().values)).toEqual([])
})

const OPEN: ParamValues = { ...AUX_1, 'aux.1/mute': false }

// Without `told`, the touch must make no difference. The saved fader is -20, so `savedOrCloser`
// keeps what lies below min(0, -20): -144 stays, whereas -10 gives way to -20.
test.each<{ what: string; since: ParamValues; told?: string }>([
  { what: 'muted it', since: { 'aux.1/mute': true }, told: 'muted' },
  { what: 'pulled it down', since: { 'aux.1/fader': -144 }, told: 'turned down' },
  { what: 'took it off a mix', since: { 'aux.1/send.main.1.on': false }, told: 'turned down' },
  { what: 'made the tone a little quieter', since: { 'aux.1/fader': -10 } }, // it was lower before
])('a microphone stays closed after Stop where somebody $what because of the tone', async ({ since, told }) => {
  holds(OPEN)
  // Goes to `main.1`, unlike `start`, since that send was open before the run: closing it is then
  // something that Stop could wrongly undo.
  const send = () => oscillatorService.send('aux.1', 2, ['main.1'], ['main.1', 'bus.1'])
  const touch = () =>
    useConsoleStore.getState().apply(Object.entries(since).map(([key, value]) => ({ key: key as ParamKey, value })))
  const left = told ? { ...OPEN, ...since } : OPEN
  await send()
  touch()
  expect(await oscillatorService.stop()).toBe(true)
  expect(useConsoleStore.getState().values).toMatchObject(left)
  expect(notices()).toEqual(told ? [`AUX 1 stays ${told}: it was ${told} while it had the tone.`] : [])

  // The second `send` writes the tone's values over the touched one, so the console no longer
  // shows at Stop what somebody did. It has to be in the run's saved values by then.
  holds(OPEN)
  await send()
  touch()
  await send() // opens the channel again, but only for the tone
  await oscillatorService.stop()
  expect(useConsoleStore.getState().values).toMatchObject(left)
})

test('a cue that was loaded while its channel had the tone is not undone for all to hear', async () => {
  // Pan and EQ are added so that they have descriptors and take part in the run.
  holds({ ...AUX_1, 'aux.1/mute': false, 'aux.1/pan': 30, 'aux.1/eq.on': false })
  await start()
  const scenes = [{ index: 11, name: 'Calm' }]
  useSceneStore.getState().setLibrary({ ...EMPTY_CONSOLE_LIBRARY, supported: true, scenes, activeIndex: 11 })
  useConsoleStore.getState().apply([
    { key: 'aux.1/fader', value: -6 },
    { key: 'aux.1/pan', value: -20 },
    { key: 'aux.1/eq.on', value: true },
  ])
  expect(await oscillatorService.stop()).toBe(true)
  // Fader -6, pan -20 and the EQ that is on differ from what the run had set, so they count as the
  // scene's and stay. The gate is still off as the run left it, so its saved `true` comes back.
  expect(useConsoleStore.getState().values).toMatchObject({
    'aux.1/mute': true,
    'aux.1/fader': -6,
    'aux.1/pan': -20,
    'aux.1/eq.on': true,
    'aux.1/gate.on': true,
    'aux.1/input.altSource.on': false,
  })
  expect(notices()).toEqual(['AUX 1 stays muted: a scene was loaded while it had the tone.'])
})

test('a scene that is saved while its channel has the tone leaves the laptop open after Stop', async () => {
  const library = { ...EMPTY_CONSOLE_LIBRARY, supported: true }
  useSceneStore.getState().setLibrary({ ...library, localScene: { id: 'a', name: 'Talk', at: 1, loadedAt: 1 } })
  holds(OPEN)
  await start()
  // Another id, name and `at`, but the same `loadedAt`: saving is not loading, so the carrier is
  // opened again as it was.
  useSceneStore.getState().setLibrary({ ...library, localScene: { id: 'b', name: 'Video', at: 2, loadedAt: 1 } })
  expect(await oscillatorService.stop()).toBe(true)
  expect(useConsoleStore.getState().values).toMatchObject(OPEN)
})

// The first case still has the run's switches, and `isOnlyStopped` ignores levels such as the -10.
// In the second the sends differ from the run's, and match the saved ones. In the third the mute
// differs, while `main.1` is still closed by the run, which `keepsSends` reports.
test.each([
  {
    what: 'is put back, and stays muted',
    since: { 'aux.1/fader': -10 },
    left: { ...OPEN, 'aux.1/mute': true },
    says: ['AUX 1 stays muted: its tone was stopped elsewhere.'],
  },
  {
    what: 'stays as a scene has set it since',
    since: { 'aux.1/fader': -14, 'aux.1/send.main.1.on': true, 'aux.1/send.bus.1.on': false },
  },
  {
    what: 'stays as it is once somebody has opened it',
    since: { 'aux.1/mute': false },
    says: ["AUX 1 still has the oscillator's settings: look at its sends."],
  },
])('after a Stop on another device the carrier $what', async ({ since, left, says = [] }) => {
  // Before anything starts the watcher's timeout, which would otherwise run on the real clock.
  vi.useFakeTimers()
  holds(OPEN)
  await start()
  const { apply } = useConsoleStore.getState()
  const stopped = { 'aux.1/mute': true, 'aux.1/input.altSource.on': false, ...since }
  apply(Object.entries(stopped).map(([key, value]) => ({ key: key as ParamKey, value })))
  const { values } = useConsoleStore.getState()
  // Longer than the 5 seconds of `LEFT_AFTER_MS`. The async variant also lets the promises of the
  // clean-up settle.
  await vi.advanceTimersByTimeAsync(10_000)
  expect(useConsoleStore.getState().values).toEqual(left ?? values)
  expect(notices()).toEqual(says)
  expect(useOscillatorStore.getState().run).toBeUndefined()
})

test('a tone from a borrowed phone, stopped elsewhere, is tidied up once somebody there may do it', async () => {
  vi.useFakeTimers()
  await start()
  const { canWrite } = useSessionStore.getState()
  useSessionStore.setState({ canWrite: () => false })
  useConsoleStore.getState().apply([
    { key: 'aux.1/mute', value: true },
    { key: 'aux.1/input.altSource.on', value: false },
  ])
  // The timer has fired in this time, but nobody had the right to write. It is not set again by
  // itself: that takes a change in one of the watched stores.
  await vi.advanceTimersByTimeAsync(60_000)
  expect(useConsoleStore.getState().values).toMatchObject({ 'aux.1/send.main.1.on': false })
  const scenes = [{ index: 11, name: 'Calm' }]
  useSceneStore.getState().setLibrary({ ...EMPTY_CONSOLE_LIBRARY, supported: true, scenes, activeIndex: 11 })
  useConsoleStore.getState().apply([{ key: 'aux.1/fader', value: -6 }])
  // The session store is one of those, so the returned right starts the 5 seconds anew.
  useSessionStore.setState({ canWrite })
  await vi.advanceTimersByTimeAsync(10_000)
  expect(useConsoleStore.getState().values).toMatchObject({ 'aux.1/fader': -6, 'aux.1/send.main.1.on': true })
})

test('whoever may not change the carrier still silences the hall with Stop', async () => {
  await start()
  const { run } = useOscillatorStore.getState()
  // Takes away the carrier but not the oscillator's own strip, which is what Stop can still mute.
  // Its number, 2, is the one that `start` sends.
  useSessionStore.setState({ canWrite: (key) => !key.startsWith('aux.') })
  written()
  await oscillatorService.stop('aux.1')
  expect(written()).toEqual([['in.OSC.2/mute = true']])
  expect(useOscillatorStore.getState().run).toBe(run) // who may, puts it back
})

/** The console takes none of it: the link fell silent, or the computer refused. */
const takesNothing = () =>
  computer.answer({
    params: { setConfirmed: async (changes) => ok({ missing: changes.map(({ key }) => key) }) },
  })

test('a run that never arrived changes nothing later, and is there if it arrived after all', async () => {
  vi.useFakeTimers()
  takesNothing()
  expect(await start()).toBe(false)
  expect(written()).toHaveLength(1) // nothing opens the carrier with its own input on it
  // A run counts as left only while the desk is completely read, so a minute of reconnecting must
  // not end it.
  onDesk('FOH', { status: 'reconnecting' })
  vi.advanceTimersByTime(60_000)
  expect(useOscillatorStore.getState().run).toBeDefined()
  onDesk('FOH')
  await vi.advanceTimersByTimeAsync(60_000)
  expect(useOscillatorStore.getState().run).toBeUndefined()
})

test('a scene that takes the oscillator off the carrier or an output has the last word there', async () => {
  await start()
  await oscillatorService.sendToOutputs(1, ['out.A.1', 'out.A.2'])
  // Leaves the oscillator on `out.A.2`, the one place where Stop still has something to give back.
  const scene = { 'aux.1/input.altSource.on': false, 'aux.1/fader': -3, 'out.A.1/source.group': 'BUS' }
  useConsoleStore.getState().hydrate({ ...useConsoleStore.getState().values, ...scene }, undefined, false)
  written()
  await oscillatorService.stop('aux.1')
  await oscillatorService.stopOutputs()
  expect(written()).toEqual([['out.A.2/source.group = BUS']])
  expect(useOscillatorStore.getState()).toMatchObject({ run: undefined, outputRun: undefined })
})

test.each([
  {
    what: 'the link is down',
    refuse: () => computer.answer({ params: { setConfirmed: async () => fail('NOT_CONNECTED', 'No') } }),
  },
  {
    what: 'a right was taken away',
    // A right missing for one parameter is enough: the carrier must not be restored by halves and
    // the run then forgotten.
    refuse: () => useSessionStore.setState({ canWrite: (key) => !key.endsWith('/fader') }),
  },
  {
    what: 'the console is being read',
    refuse: () => {
      onDesk('FOH', { sync: { done: 0, total: 0 } })
      useConsoleStore.getState().setDescriptors([])
    },
  },
])('while $what, Stop forgets nothing', async ({ refuse }) => {
  await start()
  const { run } = useOscillatorStore.getState()
  refuse()
  expect(await oscillatorService.stop()).toBe(false)
  // Another carrier is refused too, since the store holds one run and a new one would replace what
  // was saved for `aux.1`.
  expect(await oscillatorService.send('aux.2', 1, ['bus.1'], ['bus.1'])).toBe(false)
  expect(useOscillatorStore.getState().run).toBe(run)
})

test('a console that has lost a parameter since gets the rest back', async () => {
  await start()
  const { descriptors, setDescriptors } = useConsoleStore.getState()
  // The saved values still contain the gate. Its missing descriptor must neither block the other
  // writes nor keep the run alive.
  setDescriptors(Object.values(descriptors).filter(({ key }) => key !== 'aux.1/gate.on'))
  expect(await oscillatorService.stop()).toBe(true)
  expect(written().flat()).toContain('aux.1/fader = -20')
  expect(useOscillatorStore.getState().run).toBeUndefined()
})

test('another desk never gets what was saved of this one', async () => {
  await start()
  const { run } = useOscillatorStore.getState()
  onDesk('MONITORS')
  expect(useLeftOscillators.getState().waiting).toHaveProperty('FOH') // it goes on there
  expect(await oscillatorService.stop()).toBe(true)
  // Both requests belong to `start`, as nothing was read off before: the Stop at the second desk
  // sent none.
  expect(written()).toHaveLength(2)
  await oscillatorService.send('aux.1', 1, ['main.1'], ['main.1'])
  onDesk('FOH')
  // Compares contents, so that the run of the second desk can't pass for the one that waited.
  expect(useOscillatorStore.getState().run).toEqual(run)
})

test('an output that is dropped gets its own feed back, at the latest with Stop', async () => {
  await oscillatorService.sendToOutputs(1, ['out.A.1', 'out.A.2'])
  takesNothing()
  // `out.A.1` still plays the oscillator after this refusal, so its saved feed has to be kept for
  // another attempt.
  expect(await oscillatorService.sendToOutputs(1, ['out.A.2'])).toBe(false)
  computer.answer({ params: { setConfirmed: async () => ok({ missing: [] }) } })
  written()
  expect(await oscillatorService.sendToOutputs(1, ['out.A.2'])).toBe(true)
  // The same call again now carries the feed owed to `out.A.1`. `MAIN` and 1 date from before the
  // first send, not from the `OSC` that it was playing since.
  expect(written()).toEqual([['out.A.2/source.group = OSC', 'out.A.1/source.group = MAIN', 'out.A.1/source.index = 1']])
  await oscillatorService.stopOutputs()
  expect(written()).toEqual([['out.A.2/source.group = BUS']])
})
