/*
 * Runs the Stream Deck service against a fake device, a real parameter cache and a stubbed scene
 * library, on a clock that moves only when a test advances it. `setUp` wires these together.
 * Presses on the fake deck go through the service into `written` and the cache, whose changes come
 * back as painted faces. Tests then change the console, the library or the device behind the
 * service's back and compare what was written, painted or told. Much of what is checked depends on
 * time, so the order of taps, `settle` and clock steps is part of each scenario.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { defaultStreamDeckConfig } from '../../shared/defaults/streamDeck'
import { type ConsoleLibraryState, EMPTY_CONSOLE_LIBRARY } from '../../shared/domain/consoleLibrary'
import type { ParamChange, ParamValues } from '../../shared/domain/params'
import { fail, type IpcFailure, ok } from '../../shared/ipc/results'
import { ADMIN_POLICY } from '../../shared/permissions/permissions'
import type { StreamDeckAction, StreamDeckConfig } from '../../shared/schemas/streamDeck'
import { Emitter } from '../../shared/utils/Emitter'
import { type Caller, callerLife, runFor } from '../ipc/callContext'
import { Lifetime } from '../ipc/Lifetime'
import { nullLogger } from '../logging/Logger'
import { JUST_LOADED } from '../services/ConsoleLibraryService'
import { ConsoleStateCache } from '../services/ConsoleStateCache'
import { must, refusal } from '../services/testing/answers'
import { type StreamDeckDeps, StreamDeckService } from './StreamDeckService'
import { FakeDeck, faceAsPicture } from './testing/fakeDeck'

/** A layout whose pages hold these keys, from the first one on. */
const layout = (...pages: StreamDeckAction[][]): StreamDeckConfig => ({
  enabled: true,
  brightness: 50,
  pages: pages.map((actions, page) => ({
    name: `Page ${page + 1}`,
    keys: Object.fromEntries(actions.map((action, index) => [index, { action }])),
  })),
})

/**
 * A caller from the settings page. Its `life` signal is what the fake `release` in `setUp`
 * compares with, so code that runs under this caller cannot let go of a button that the deck
 * holds.
 */
const PAGE: Caller = { life: new AbortController().signal, hand: new Lifetime(), policy: () => ADMIN_POLICY }
const TALK: StreamDeckAction = { kind: 'momentary', key: 'ch.40/mute' }
const MUTE: StreamDeckAction = { kind: 'mute', strip: 'ch.1' }
const NEXT_PAGE: StreamDeckAction = { kind: 'page', target: 'next' }

/** The service beside a console, with a device plugged in unless told otherwise. */
async function setUp({
  plugged = new FakeDeck() as FakeDeck | undefined,
  stored = undefined as StreamDeckConfig | undefined,
  values = {} as ParamValues,
  ...deps
}: Partial<StreamDeckDeps> & { plugged?: FakeDeck | undefined; stored?: StreamDeckConfig; values?: ParamValues } = {}) {
  // The provider reads `plugged` at each attempt to open, so a test can swap the device here and
  // have the service find the other one when it next looks.
  const usb = { plugged }
  const desk = new ConsoleStateCache()
  desk.hydrate(values, undefined)
  const written: string[] = []
  const libraryStates = new Emitter<ConsoleLibraryState>()
  const library = {
    state: EMPTY_CONSOLE_LIBRARY,
    // Read through the property and not from a copy: tests replace `library.state` as a whole, and
    // the service has to see that.
    getState: () => library.state,
    onState: (listener: (state: ConsoleLibraryState) => void) => libraryStates.on(listener),
    recall: vi.fn(async () => ok(library.state)),
    // A scene key's second press compares this answer with the state at the time of the question,
    // so whatever a test has put into `state` by then decides whether the yes still counts.
    refresh: async () => library.state,
    refuse: vi.fn<() => IpcFailure | undefined>(),
    step: vi.fn(async () => ok(library.state)),
    // Merges into the state, so it can change a field but not take one away. A test that needs
    // `localScene` or `placeLost` gone assigns `library.state` itself and then calls this with an
    // empty object to send the news.
    show(state: Partial<ConsoleLibraryState>) {
      library.state = { ...library.state, ...state }
      libraryStates.emit(library.state)
    },
  }
  const log = { ...nullLogger, warn: vi.fn() }
  // Stands in for the way to the console. The change is recorded and applied in the same call, so
  // `written` and the cache can be checked right after a tap, without waiting for the clock.
  const setParams = (changes: readonly ParamChange[]) => {
    written.push(...changes.map(({ key, value }) => `${key}=${value}`))
    desk.apply(changes, 'user')
    return ok()
  }
  // The overrides come last in this object, so a test can replace any stub, such as `isDeskLocked`
  // or `provider`, and keep the others.
  const service = new StreamDeckService({
    provider: { available: true, open: async () => usb.plugged?.open() },
    render: faceAsPicture,
    loadConfig: async () => stored,
    saveConfig: async () => {},
    loadPage: async () => undefined,
    savePage: async () => {},
    setParams,
    buttons: {
      press: async (key, value) => setParams([{ key, value }]),
      // A page lets go of nothing that the deck holds.
      release: (key) => (callerLife() === PAGE.life ? ok() : setParams([{ key, value: false }])),
    },
    isDeskLocked: () => false,
    getValues: () => desk,
    onBatch: (listener) => desk.onBatch(listener),
    library,
    desk: { isAway: () => false, label: () => undefined, onChange: () => () => {} },
    log,
    ...deps,
  })
  await service.start()
  await settle()
  return { service, usb, deck: plugged as FakeDeck, desk, written, library, log }
}

/**
 * Lets pending promises and short timers run. The 20 ms count: a test that measures the time
 * between two presses has to add them to what it advances itself.
 */
const settle = () => vi.advanceTimersByTimeAsync(20)

// Key actions measure with `performance.now()`, so this clock also decides whether a second press
// comes too early, in time or too late, and how far apart two taps are.
beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

test('a device that is plugged in shows the channels’ mutes, and is let go at the end', async () => {
  const { service, deck } = await setUp({ values: { 'ch.1/shown.name': 'Kick In', 'ch.1/mute': 1 } })
  expect(service.getStatus()).toEqual({
    supported: true,
    connected: true,
    model: 'Stream Deck MK.2',
    columns: 5,
    rows: 3,
    keyCount: 15,
    page: 0,
  })
  // Nothing is stored here, so brightness, keys and the number of pages come from the default
  // layout.
  expect(deck.brightness).toBe(70)
  expect(deck.painted).toEqual([...Array(15).keys()])
  expect(deck.shown[0]).toMatchObject({ top: 'CH 1', label: 'Kick In', sub: 'MUTED' })
  expect(deck.shown[14]).toMatchObject({ label: 'NEXT PAGE', sub: '1 / 4' })

  await service.dispose()
  expect(deck).toMatchObject({ isOpen: false, shown: [] })
})

test('keys change the console, and only those that change are painted', async () => {
  const { deck, desk, written, library } = await setUp({
    stored: layout([
      MUTE,
      { kind: 'muteGroup', group: 3 },
      { kind: 'set', key: 'bus.2/fader', value: -5 },
      { kind: 'scene', command: 'next' },
      { kind: 'scene', command: 'go' },
    ]),
    values: { 'mgrp.3/mute': true },
  })
  deck.painted = []
  // Key 9 has no action in this layout, so its tap must leave no trace in what is written, called
  // or painted.
  for (const key of [0, 1, 2, 3, 4, 9]) deck.tap(key)
  expect(written).toEqual(['ch.1/mute=true', 'mgrp.3/mute=false', 'bus.2/fader=-5'])
  // Writes are there at once, but a scene key first awaits its agreement. The library is therefore
  // called only after the pending promises have run.
  await settle()
  expect(library.step.mock.calls).toEqual([['next', true]])
  expect(library.recall.mock.calls).toEqual([[0, true, undefined, undefined]])
  expect(deck.painted).toEqual([0, 1, 2])

  deck.painted = []
  // No key stands for this fader, so it must cause no painting. Only GO, which names the active
  // scene, gets another face from these two changes.
  desk.apply([{ key: 'bus.9/fader', value: -3 }], 'console')
  library.show({ scenes: [{ index: 2, name: 'Chorus' }], activeIndex: 2 })
  await settle()
  expect(deck.painted).toEqual([4])
  expect(deck.shown[4]).toMatchObject({ label: 'GO', sub: 'Chorus' })

  desk.reset() // another console
  await settle()
  // The list was not emptied since the last check: one entry is the GO key from before, and 15
  // come from the full repaint after the reset.
  expect(deck.painted).toHaveLength(1 + 15)
  expect(deck.shown[0]?.active).toBe(false)
})

test('the key of a muted microphone says where a colleague opens it again', async () => {
  const values: ParamValues = {
    ...{ 'ch.1/mute': 1, 'ch.1/input.source.group': 'LCL', 'ch.1/input.source.index': 2 },
    ...{ 'ch.9/mute': 1, 'ch.9/input.source.group': 'LCL', 'ch.9/input.source.index': 2 },
  }
  const { deck, desk } = await setUp({ stored: layout([MUTE]), values })
  expect(deck.shown[0]?.sub).toBe('MUTED')
  // Both channels take their signal from input 2 of the same group. With channel 9 open the
  // microphone is heard although channel 1 is muted; once channel 9 moves to input 3, channel 1's
  // mute is the whole truth again.
  desk.apply([{ key: 'ch.9/mute', value: 0 }], 'console')
  await settle()
  expect(deck.shown[0]).toMatchObject({ sub: 'ON CH 9', active: true })
  desk.apply([{ key: 'ch.9/input.source.index', value: 3 }], 'console')
  await settle()
  expect(deck.shown[0]?.sub).toBe('MUTED')
})

test('whoever has pressed a key is told when the console never took it', async () => {
  const { service, deck, desk } = await setUp({ stored: layout([MUTE]), values: { 'ch.1/name': 'Kick' } })
  const told: unknown[] = []
  service.onRefused((refusal) => told.push(refusal))
  deck.tap(0)
  // No key has set this one, so it is passed over. For `ch.1/mute` the press is remembered and
  // recent, and the listener gets the change that holds instead of a message.
  desk.apply([{ key: 'ch.2/mute', value: false }], 'late') // somebody else's
  desk.apply([{ key: 'ch.1/mute', value: false }], 'late')
  await settle()
  expect(told).toEqual([{ key: 'ch.1/mute', value: false }])
})

test('no key changes a console that is still being read for the first time', async () => {
  const { service, deck, written, library } = await setUp({
    stored: layout([MUTE, TALK, { kind: 'scene', command: 'next' }, NEXT_PAGE], [MUTE]),
    isDeskLocked: () => true,
  })
  for (const key of [0, 1, 2]) deck.tap(key)
  await settle()
  expect(library.step).not.toHaveBeenCalled()
  expect(deck.shown.slice(0, 3).map(({ sub }) => sub)).toEqual(['FAILED', 'FAILED', 'FAILED'])
  // Turning a page touches nothing on the console, so it is exempt from the lock that has just
  // refused the other three.
  deck.tap(3)
  expect(service.getStatus().page).toBe(1)
  // The refused talkback press wrote nothing, but the key was noted as held before the refusal.
  // Its release therefore still goes out, and a microphone cannot stay open because of the lock.
  expect(written).toEqual(['ch.40/mute=false']) // a release always counts
})

test('a key that mutes what a colleague has just muted leaves it muted, and one pressed by mistake opens it again', async () => {
  const { deck, desk } = await setUp({ stored: layout([MUTE]), values: { 'ch.1/mute': 0 } })
  desk.apply([{ key: 'ch.1/mute', value: 1 }], 'console')
  // The colleague's mute is no time old, so this press is taken to mean the same and leaves the
  // channel muted instead of toggling it.
  deck.tap(0)
  expect(desk.get('ch.1/mute')).toBe(true)
  await vi.advanceTimersByTimeAsync(1000)
  deck.tap(0)
  expect(desk.get('ch.1/mute')).toBe(false)
  // No time has passed since the last switch here either, but that one was the key's own. Its age
  // then counts as infinite, and the press toggles at once.
  deck.tap(0)
  expect(desk.get('ch.1/mute')).toBe(true)
})

test('a GO that the console never got shows on its key and is told, and the keys look it while there is no console', async () => {
  let isAway = false
  const changes = new Emitter<void>()
  const { service, deck, library } = await setUp({
    stored: layout([{ kind: 'scene', command: 'go' }, NEXT_PAGE, { kind: 'scene', command: 'next' }]),
    desk: { isAway: () => isAway, label: () => undefined, onChange: (listener) => changes.on(listener) },
  })
  const told: unknown[] = []
  service.onRefused((reason) => told.push(reason))
  library.recall.mockResolvedValueOnce(fail('NOT_CONNECTED', 'No console connected') as never)
  deck.tap(0)
  await settle()
  expect(told).toEqual(['No console connected'])
  expect(deck.shown[0]?.sub).toBe('FAILED')
  // The refusal stays on the key for `REFUSAL_SHOWN_MS`. With the 20 ms of `settle` this is just
  // past it, and the key has its normal face again.
  await vi.advanceTimersByTimeAsync(3000)
  expect(deck.shown[0]).toMatchObject({ label: 'GO', background: '#1e8e3e' })

  library.step.mockResolvedValueOnce(JUST_LOADED as never)
  deck.tap(2) // a colleague was a moment earlier
  await settle()
  expect(deck.shown[2]?.sub).toBe('LOADED')

  isAway = true
  changes.emit()
  await settle()
  // The page key keeps its normal text, since it works without a console.
  expect(deck.shown.slice(0, 2).map(({ sub }) => sub)).toEqual(['no console', '1 / 1'])
})

test('among songs of this computer a scene key says what it would load, and loads it with the next press', async () => {
  const { service, deck, library } = await setUp({ stored: layout([{ kind: 'scene', command: 'next' }]) })
  const told: unknown[] = []
  service.onRefused((reason) => told.push(reason))
  // Returns how often `step` was called since the start of the test, not for this press alone. A
  // count that stays the same means that the press asked or was refused.
  const pressAfter = async (ms: number) => {
    await vi.advanceTimersByTimeAsync(ms)
    deck.tap(0)
    await settle()
    return library.step.mock.calls.length
  }
  const opener = { id: 'a', name: 'Opener', at: 1 }
  library.show({ showOpen: true, scenes: [{ index: 2, name: 'Chorus' }], activeIndex: 1, localScene: opener })
  expect(await pressAfter(0)).toBe(1) // only saved: a theatre goes on with its cues

  // `loadedAt` makes the difference: the computer's own scene is now on, so the console's next
  // scene no longer follows from it and the key has to ask.
  library.show({ localScene: { ...opener, loadedAt: 1 } })
  expect(await pressAfter(0)).toBe(1)
  expect(told).toEqual([expect.stringContaining('NEXT would load “Chorus” of the console’s own show')])
  expect(deck.shown[0]?.sub).toBe('SURE?')
  // 220 ms after the question is below the 500 ms that count as having read it. The press asks
  // anew, and the time runs from there; the one after comes 10,520 ms later, beyond the limit of
  // 10,000, and asks once more.
  expect(await pressAfter(200)).toBe(1) // an impatient finger
  expect(await pressAfter(10_500)).toBe(1)
  // The id and name differ, but the yes is checked against show, active index and `loadedAt` only.
  // These are unchanged, so the press goes through.
  library.show({ localScene: { id: 'b', name: 'Copy', at: 2, loadedAt: 1 } }) // a colleague only saves what is on
  expect(await pressAfter(1000)).toBe(2)
  expect(deck.shown[0]?.sub).toBeUndefined()

  expect(await pressAfter(1000)).toBe(2)
  // The question was asked at index 1 with a local scene on. The next press finds another place,
  // is refused and uses up the question; the one after needs no agreement and loads.
  library.show({ activeIndex: 2, localScene: opener }) // by somebody at the desk
  expect(await pressAfter(1000)).toBe(2)
  expect(await pressAfter(1000)).toBe(3)

  library.show({ localScene: { ...opener, loadedAt: 2 } })
  expect(await pressAfter(1000)).toBe(3)
  expect(deck.shown[0]?.sub).toBe('SURE?')
  // Somebody jumps to another cue: the next press is for the one behind that.
  const { localScene: _, ...jumped } = { ...library.state, activeIndex: 5 }
  // With the local scene gone and the show the same, the question is dropped. Were it kept, the
  // next press would be refused because the place has moved, and the count would stay at 3.
  library.state = jumped
  library.show({})
  await settle()
  expect(deck.shown[0]?.sub).not.toBe('SURE?')
  expect(await pressAfter(1000)).toBe(4)

  library.show({ localScene: { ...opener, loadedAt: 2.5 } })
  expect(await pressAfter(1000)).toBe(4)
  // Somebody opens another show at the console: nobody was asked about its scenes.
  const { localScene: __, ...elsewhere } = { ...library.state, show: 'House' }
  // Here the show differs from the one that was asked about, so the question has to survive the
  // news. If it were dropped, this press would go through without a question and load a scene from
  // “House”.
  library.state = elsewhere
  library.show({})
  expect(await pressAfter(1000)).toBe(4)

  library.show({ localScene: { ...opener, loadedAt: 3 } })
  // Whoever may not recall is not asked first. The press goes straight to `step`, which is where
  // the real library refuses; the stub only counts it.
  library.refuse.mockReturnValue(fail('PERMISSION_DENIED', 'Your role cannot recall scenes'))
  expect(await pressAfter(1000)).toBe(5) // where it is refused at once
})

test('in a show that was opened again the scene keys ask before they load its first scene, and GO fails as before', async () => {
  const commands = ['prev', 'go', 'next'] as const
  const { service, deck, library } = await setUp({
    stored: layout(commands.map((command) => ({ kind: 'scene', command }))),
  })
  const told: unknown[] = []
  service.onRefused((reason) => told.push(reason))
  library.recall.mockResolvedValue(fail('NOT_FOUND', 'That scene is not in the show') as never)
  library.show({ showOpen: true, scenes: [{ index: 1, name: 'Preset' }], activeIndex: 0, placeLost: 'show' })
  // PREV and NEXT ask, and only the last question is kept, so the one for NEXT is open afterwards.
  // GO has no active scene at index 0, goes to `recall` without a question and shows that failure.
  for (const key of [0, 1, 2]) deck.tap(key)
  await settle()
  expect(library.step).not.toHaveBeenCalled()
  expect(deck.shown.slice(0, 3).map(({ sub }) => sub)).toEqual(['SURE?', 'FAILED', 'SURE?'])
  expect(told).toContainEqual(expect.stringMatching(/^NEXT would load “Preset”/))

  // This field is not part of the place that a yes is checked against, so the question for NEXT
  // remains valid.
  library.show({ consoleConfirmsLoad: false }) // any other news of the console
  await vi.advanceTimersByTimeAsync(1000)
  deck.tap(2)
  await settle()
  expect(library.step.mock.calls).toEqual([['next', true]])
})

test('at another desk than that of the last cue the scene keys ask, and back there they go on at once', async () => {
  const commands = ['prev', 'go', 'next'] as const
  const { service, deck, library } = await setUp({
    stored: layout(commands.map((command) => ({ kind: 'scene', command }))),
  })
  const told: unknown[] = []
  service.onRefused((reason) => told.push(reason))
  const scenes = ['Preset', 'Wedges', 'Encore'].map((name, position) => ({ index: position + 1, name }))
  const mons = { showOpen: true, show: 'Monitors', scenes, activeIndex: 2, placeLost: 'desk' } as const
  library.show(mons)
  // Unlike in a show that was opened again, GO asks as well, because scene 2 is active and would
  // be loaded.
  for (const key of [0, 1, 2]) deck.tap(key)
  await settle()
  expect([library.recall, library.step].flatMap(({ mock }) => mock.calls)).toEqual([])
  expect(deck.shown.slice(0, 3).map(({ sub }) => sub)).toEqual(['SURE?', 'SURE?', 'SURE?'])
  expect(told).toContainEqual(expect.stringMatching(/^NEXT would load “Encore” .* at another desk than the last scene/))

  await vi.advanceTimersByTimeAsync(1000)
  // The state is replaced so that `placeLost` is gone. NEXT was asked about a second ago, but at
  // the other desk; here it must simply load, neither taken as that yes nor refused because the
  // place differs.
  library.state = { ...EMPTY_CONSOLE_LIBRARY, showOpen: true, show: 'Play', scenes, activeIndex: 1 }
  library.show({})
  deck.tap(2)
  await settle()
  expect(library.step.mock.calls).toEqual([['next', true]])

  library.show(mons)
  for (const _ of ['asked', 'agreed']) {
    deck.tap(2)
    await vi.advanceTimersByTimeAsync(1000)
  }
  // One call was made at the other desk, so two in all mean that just one of these two presses has
  // loaded a scene.
  expect(library.step).toHaveBeenCalledTimes(2)
})

test.each([
  { shownLast: 1, found: 1 },
  { shownLast: 2, found: 0 }, // empty
  { shownLast: 3, found: 0 }, // deleted meanwhile
])(
  'after a restart the keys are where they were, and no empty page is in the way: page $shownLast of 3',
  async ({ shownLast, found }) => {
    const savePage = vi.fn(async () => {})
    const stored = layout([MUTE, NEXT_PAGE], [TALK, NEXT_PAGE], [])
    const { service, deck } = await setUp({ stored, loadPage: async () => shownLast, savePage })
    expect(service.getStatus().page).toBe(found)
    deck.tap(1)
    // The one call comes from the tap, so restoring a page stores nothing. From page 1 the next
    // one would be the empty page 2, which is skipped, and the keys wrap round to page 0.
    expect(savePage.mock.calls).toEqual([[1 - found]])
  },
)

test('a release ends what its press began, whatever the key stands for by then', async () => {
  const { service, deck, written } = await setUp({ stored: layout([TALK, NEXT_PAGE], [MUTE, TALK]) })
  deck.press(0)
  deck.tap(1)
  expect(service.getStatus().page).toBe(1)
  // Key 0 now stands for the mute. Trying it out must not replace what the finger on the device
  // holds, or the release below would end the wrong action and leave channel 40 open.
  await service.press(0) // tried out from the settings page under the same finger
  deck.release(0)
  expect(written).toEqual(['ch.40/mute=true', 'ch.1/mute=true', 'ch.40/mute=false'])
})

test('a press that was meant for the page before does nothing, and says so', async () => {
  const { service, deck, written } = await setUp({ stored: layout([TALK, NEXT_PAGE], [MUTE]) })
  deck.tap(1)
  // The page was turned on the deck itself, so whoever presses knows of it and the tap counts at
  // once. After `showPage`, called from elsewhere, a press has to wait a moment.
  deck.tap(0)
  expect(written).toEqual(['ch.1/mute=true'])
  const told: unknown[] = []
  service.onRefused((reason) => told.push(reason))
  void service.showPage(0)
  deck.tap(0)
  // The tap includes a release, and key 0 is the talkback on this page. Nothing is written, so a
  // press refused for this reason is not held either.
  expect(written).toHaveLength(1)
  expect(told).toHaveLength(1)
  await vi.advanceTimersByTimeAsync(400)
  deck.press(0)
  expect(written).toHaveLength(2)
})

test.each<[string, (parts: Awaited<ReturnType<typeof setUp>>) => unknown]>([
  ['unplugged', ({ deck }) => deck.unplug()],
  ['switched off', ({ service }) => runFor(PAGE, () => service.setConfig({ ...layout([TALK]), enabled: false }))],
  ['left by an application that quits', ({ service }) => service.dispose()],
])('a talkback key that is held on a device that is %s does not stay open', async (how, end) => {
  const parts = await setUp({ stored: layout([TALK]) })
  parts.deck.press(0)
  const ended = end(parts)
  // The console's link closes in the same moment as the application quits.
  if (how.startsWith('left')) expect(parts.written).toEqual(['ch.40/mute=true', 'ch.40/mute=false'])
  await ended
  expect(parts.written).toEqual(['ch.40/mute=true', 'ch.40/mute=false'])
  expect(parts.service.getStatus().connected).toBe(false)
  parts.deck.release(0)
  expect(parts.written).toHaveLength(2)
})

test('a layout that cannot be stored changes neither what keys show nor what they do', async () => {
  const saveConfig = vi.fn(async () => {
    throw new Error('disk full')
  })
  const { service, deck, written } = await setUp({ stored: layout([TALK], [MUTE]), saveConfig })
  // Page 1 exists only in the old layout. Had the failed one taken hold, neither this page nor its
  // mute key could still be there below.
  await service.showPage(1)
  await expect(service.setConfig(layout([NEXT_PAGE]))).rejects.toThrow('disk full')
  expect(refusal(await service.setConfig({ ...layout([]), brightness: 500 }))).toBe(
    'VALIDATION Invalid Stream Deck configuration',
  )
  expect(service.getConfig()).toEqual(layout([TALK], [MUTE]))
  expect(deck.shown[0]?.top).toBe('CH 1')
  // Waits until presses count again after `showPage`, which would otherwise refuse the tap.
  await vi.advanceTimersByTimeAsync(400)
  deck.tap(0)
  expect(written).toEqual(['ch.1/mute=true'])
})

test('trying out a key does what was typed last, however slowly that is stored', async () => {
  const saveConfig = () => new Promise<void>((resolve) => setTimeout(resolve, 500))
  const { service, written } = await setUp({ stored: layout([TALK]), saveConfig })
  void service.setConfig(layout([MUTE]))
  // Neither call is awaited, so the press arrives while the layout is still being stored. It has
  // to wait for that: done at once, it would write channel 40, the talkback of the old layout.
  void service.press(0)
  await vi.advanceTimersByTimeAsync(600)
  expect(written).toEqual(['ch.1/mute=true'])
})

test('the first layout fits the device, until the user has a layout of their own', async () => {
  const { service, usb, deck } = await setUp({ plugged: new FakeDeck(8, 4) })
  expect(Object.keys(service.getConfig().pages[0]!.keys)).toHaveLength(32)
  const own = { ...defaultStreamDeckConfig(32), brightness: 30 }
  expect(must(await service.setConfig(own))).toEqual(own)
  expect(deck.brightness).toBe(30)

  const other = new FakeDeck()
  usb.plugged = other
  deck.unplug()
  await vi.advanceTimersByTimeAsync(3000)
  expect(service.getStatus()).toMatchObject({ connected: true, keyCount: 15 })
  // The layout for 32 keys stays as it is on a device with 15. Only a default layout is fitted to
  // what is plugged in.
  expect(service.getConfig()).toEqual(own)
  expect(other.painted).toHaveLength(15)
})

test('a device that another application holds is told once and taken when it is free', async () => {
  const deck = new FakeDeck()
  const open = vi.fn<() => Promise<FakeDeck>>(async () => {
    throw new Error('cannot open device with path /dev/hidraw3')
  })
  const { service, log } = await setUp({ provider: { available: true, open } })
  await vi.advanceTimersByTimeAsync(6000)
  // Once at the start and twice more in the six seconds since, though the warning is logged a
  // single time.
  expect(open).toHaveBeenCalledTimes(3)
  expect(service.getStatus()).toMatchObject({
    connected: false,
    error: 'The Stream Deck is in use by another app. Quit the Elgato Stream Deck app to use it with Corvane.',
  })
  expect(log.warn).toHaveBeenCalledOnce()

  open.mockResolvedValue(deck)
  await vi.advanceTimersByTimeAsync(3000)
  expect(service.getStatus()).not.toHaveProperty('error')
  expect(deck.painted).toHaveLength(15)
})

test('a device that fails while it is set up is closed, and its keys do nothing', async () => {
  const broken = new FakeDeck()
  broken.setBrightness = async () => {
    throw new Error('write failed')
  }
  const { service, written } = await setUp({ plugged: broken, stored: layout([TALK]) })
  expect(service.getStatus()).toMatchObject({ connected: false, error: 'write failed' })
  expect(broken.isOpen).toBe(false)
  broken.press(0)
  expect(written).toEqual([])
})

test('a device that opens too late is closed again', async () => {
  const late = new FakeDeck()
  // Opening takes 500 ms and `setUp` lets only 20 pass, so `dispose` comes in the middle of it. It
  // must not wait for the device, as the clock stands still until it has returned.
  const open = () => new Promise<FakeDeck>((resolve) => setTimeout(resolve, 500, late))
  const { service } = await setUp({ provider: { available: true, open } })
  await service.dispose()
  await vi.advanceTimersByTimeAsync(10_000)
  expect(late).toMatchObject({ isOpen: false, painted: [] })
  expect(service.getStatus().connected).toBe(false)
})

test('switched off and on again, the device comes back as soon as it is free', async () => {
  const { service, deck } = await setUp({ stored: layout([MUTE]) })
  deck.clear = () => new Promise((resolve) => setTimeout(resolve, 300))
  const off = service.setConfig({ ...layout([MUTE]), enabled: false })
  await settle()
  deck.painted = []
  void service.setConfig(layout([MUTE]))
  await settle()
  // Clearing the keys takes 300 ms, and only 40 have passed. The device must not be opened again
  // while it is still being let go.
  expect(service.getStatus().connected).toBe(false)
  // Much shorter than the three seconds after which the service looks for a device again, so the
  // return has to follow from the device being free.
  await vi.advanceTimersByTimeAsync(700)
  await off
  expect(service.getStatus().connected).toBe(true)
  expect(deck.painted).toHaveLength(15)
})

test('a slow device ends up with the newest face', async () => {
  const { deck, desk } = await setUp({ stored: layout([MUTE]) })
  // The first picture takes 60 ms and the second, asked for 20 ms later, takes 10. Sent side by
  // side, the older one would arrive last and stay; one after the other, the newer one does.
  const fillTimes = [60, 10]
  deck.fillMs = () => fillTimes.shift() ?? 0
  for (const value of [true, false]) {
    desk.apply([{ key: 'ch.1/mute', value }], 'console')
    await settle()
  }
  await vi.advanceTimersByTimeAsync(100)
  expect(deck.shown[0]?.sub).toBe('mute')
})

test('a key that hangs stops no other for longer than a second, and is painted again later', async () => {
  const { service, deck } = await setUp({ stored: layout([MUTE, TALK]) })
  deck.fillMs = (index) => (index === 1 ? 60_000 : 0)
  deck.painted = []
  const shown = service.showPage(0)
  await vi.advanceTimersByTimeAsync(1000)
  await shown
  // The page was showing already, and still all its keys are sent again. Key 1 is given up after a
  // second, so the call ends although its fill would take a minute.
  expect(deck.painted).toEqual([...Array(15).keys()].filter((key) => key !== 1))

  deck.fillMs = () => 0
  deck.painted = []
  deck.press(1)
  deck.release(1)
  await settle()
  // Press and release leave the mute off again. The key is painted all the same, because the
  // failed attempt was struck from what the device is known to show.
  expect(deck.painted).toEqual([1])
})

test('taps set the delay’s time, and the key flashes with it as long as there is one', async () => {
  const { service, deck, desk, written } = await setUp({
    stored: layout(
      [
        { kind: 'tap', slot: 3 },
        { kind: 'tap', slot: 1 },
      ],
      [],
    ),
    values: { 'fx.3/model': 'ST-DL', 'fx.3/param.time': 250, 'fx.1/model': 'HALL', 'fx.1/param.time': 2 },
  })
  // Taps at 0, 480 and 1000 ms: the first sets nothing, the second gives 480, and the third gives
  // 500, the mean of 480 and 520. Slot 1 holds a reverb, so its taps write nothing.
  for (const pauseMs of [0, 480, 520]) {
    await vi.advanceTimersByTimeAsync(pauseMs)
    deck.tap(0)
    deck.tap(1)
  }
  expect(written).toEqual(['fx.3/param.time=480', 'fx.3/param.time=500'])

  const paintedIn = async (ms: number) => {
    deck.painted = []
    await vi.advanceTimersByTimeAsync(ms)
    return deck.painted.length
  }
  await settle()
  // At 500 ms a beat, two seconds hold four beats with two paints in each.
  expect(await paintedIn(2000)).toBe(8) // lit and dark, twice a second
  desk.apply([{ key: 'fx.3/model', value: 'HALL' }], 'console')
  await settle()
  expect(await paintedIn(2000)).toBe(0)
  desk.apply([{ key: 'fx.3/model', value: 'ST-DL' }], 'console')
  expect(await paintedIn(2000)).toBeGreaterThan(6)
  await service.showPage(1)
  expect(await paintedIn(2000)).toBe(0)
})

test('without a device, layouts, pages and the settings page’s test work all the same', async () => {
  const { service, written } = await setUp({
    provider: { available: false, loadError: 'no such module', open: async () => undefined },
    stored: layout([MUTE], [TALK]),
  })
  const pages: number[] = []
  service.onStatus(({ page }) => pages.push(page))
  expect(service.getStatus()).toEqual({
    supported: false,
    connected: false,
    columns: 5,
    rows: 3,
    keyCount: 15,
    page: 0,
    error: 'Stream Deck support is not available in this build',
  })
  // There are two pages, so 7 ends at the last one, index 1.
  await service.showPage(7)
  await service.press(0)
  expect(pages).toEqual([1])
  // Trying out a talkback key lets go of it at once, since no finger is there to do it.
  expect(written).toEqual(['ch.40/mute=true', 'ch.40/mute=false'])
})
