/*
 * Drives the renderer's stores through their setters and checks what a reader gets back: which
 * objects stay the same ones, what falls back, what runs out with time and what is dropped when a
 * list is full. The stores are shared by the whole module, so each test starts from fresh ones.
 * Setters are taken from `getState()` once, but values are read again after a change, because a
 * state object fetched earlier stays as it was. Other tests give plain records to pure functions
 * and need no store.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createDefaultProfile } from '../../../shared/defaults/profile'
import { DARK_THEME } from '../../../shared/defaults/themes'
import type { ConnectionState } from '../../../shared/domain/connection'
import type { ConsoleTopology } from '../../../shared/domain/console'
import { EMPTY_CONSOLE_LIBRARY } from '../../../shared/domain/consoleLibrary'
import { groupSilence } from '../../../shared/domain/groupSilence'
import type { LogEntry } from '../../../shared/domain/logs'
import type { ParamDescriptor, ParamKey, ParamValues } from '../../../shared/domain/params'
import { isSoloedOut } from '../../../shared/domain/soloInPlace'
import { identityKey } from '../../../shared/domain/strips'
import { closeFakePage, openFakePage } from '../services/testing/fakePage'
import { freshStores } from '../services/testing/freshStores'
import { useConnectionStore } from './connectionStore'
import { useConsoleStore } from './consoleStore'
import { shownName } from './identitySelectors'
import { keepUnchanged } from './keepUnchanged'
import { useLogStore } from './logStore'
import { meterStore, readMeter, readRta } from './meterStore'
import { useSceneStore } from './sceneStore'
import { lookUpIn, stripFeatures } from './selectors'
import { useSessionStore } from './sessionStore'
import { useUiStore } from './uiStore'

// No test here turns on fake timers itself, yet the ones on notices and meters advance them: they
// count on this set-up.
beforeEach(() => {
  openFakePage()
  freshStores()
})
afterEach(closeFakePage)

const TOPOLOGY: ConsoleTopology = {
  strips: { ch: 40, aux: 8, bus: 16, main: 4, mtx: 8, dca: 16 },
  fxSlots: 16,
  muteGroups: 8,
  sourceGroups: { LCL: 8 },
}

// Counts calls of a subscriber, which is what makes components look again. The subscription starts
// after `hydrate`, so the first fill isn't counted.
test('nobody is told of a console change that changes nothing', () => {
  const { hydrate, apply, setTopology } = useConsoleStore.getState()
  hydrate({ 'ch.1/mute': 1 }, TOPOLOGY, true)
  const told = vi.fn()
  const stop = useConsoleStore.subscribe(told)
  apply([])
  apply([{ key: 'ch.1/mute', value: 1 }])
  // The clone has the same content but is another object, so comparing references alone would tell
  // the subscriber here.
  setTopology(structuredClone(TOPOLOGY))
  expect(told).not.toHaveBeenCalled()
  // The number 1 and `true` are different values, so this is a change. With the topology that goes
  // from 16 to 8 slots, that makes the two calls.
  apply([{ key: 'ch.1/mute', value: true }])
  setTopology({ ...TOPOLOGY, fxSlots: 8 })
  expect(told).toHaveBeenCalledTimes(2)
  expect(useConsoleStore.getState()).toMatchObject({ values: { 'ch.1/mute': true }, fromCache: false })
  stop()
})

test('changed values read like any record, and an older record keeps what it held', () => {
  const { hydrate, apply } = useConsoleStore.getState()
  const held = () => useConsoleStore.getState().values
  hydrate({ 'ch.2/fader': -10, 'ch.1/fader': -10 }, undefined, false)
  apply([{ key: 'ch.9/fader', value: -9 }])
  const before = held()
  // One batch changes a key and adds another. A changed key keeps its place and a new one goes to
  // the end, as in a plain object: ch.1/fader stays second, ch.1/mute comes fourth.
  apply([
    { key: 'ch.1/fader', value: 0 },
    { key: 'ch.1/mute', value: false },
  ])
  expect(Object.entries(held())).toEqual([
    ['ch.2/fader', -10],
    ['ch.1/fader', 0],
    ['ch.9/fader', -9],
    ['ch.1/mute', false],
  ])
  expect('ch.1/mute' in held() && !('ch.3/mute' in held())).toBe(true)
  // The record fetched before the batch must still say -10 for ch.1/fader and know no mute.
  // Whoever compares old and new values relies on that.
  expect({ ...before }).toEqual({ 'ch.2/fader': -10, 'ch.1/fader': -10, 'ch.9/fader': -9 })

  // A batch far larger than what is held: the 4 keys from before and 2000 new ones make 2004, and
  // the fader set earlier is still found.
  apply(Array.from({ length: 2000 }, (_, place) => ({ key: `fx.1/param.${place}` as const, value: place })))
  expect(Object.keys(held())).toHaveLength(2004)
  expect(held()['ch.1/fader']).toBe(0)
})

test('a connection state that says the same keeps its records', () => {
  const before: ConnectionState = {
    status: 'connected',
    target: { host: 'a', port: 1 },
    identity: { family: 'wing', name: 'FOH', model: 'm', serial: 's', firmware: 'f', ip: 'i' },
    topology: TOPOLOGY,
  }
  // All parts are clones, so `===` below holds only if the old objects were put back in place of
  // their equals.
  const after = keepUnchanged(before, { ...structuredClone(before), latencyMs: 7 })
  expect(after.latencyMs).toBe(7)
  expect(
    [after.target, after.identity, after.topology].every(
      (part, i) => part === [before.target, before.identity, before.topology][i],
    ),
  ).toBe(true)
  // Only what the next state has is kept: target, identity and topology must not live on after a
  // disconnect.
  expect(keepUnchanged(before, { status: 'disconnected' })).toEqual({ status: 'disconnected' })

  useConnectionStore.getState().setConnection(before)
  // The same through the store: the renamed identity gets through, while the target beside it
  // stays the very same object.
  const renamed = structuredClone(before)
  if (renamed.identity) renamed.identity.name = 'MONS'
  useConnectionStore.getState().setConnection(renamed)
  const { connection } = useConnectionStore.getState()
  expect(connection.identity?.name).toBe('MONS')
  expect(connection.target).toBe(before.target)
})

test('a saved profile gives nobody another theme or other rights', () => {
  const profile = createDefaultProfile('profile-1', 'Tour', 0)
  const { setProfile } = useSessionStore.getState()
  setProfile(profile)
  const { theme, policy } = useSessionStore.getState()
  // Everything is cloned and only the name differs. Theme and policy are compared by reference,
  // since a selector that returns an equal but new object still makes its component render again.
  setProfile({ ...structuredClone(profile), name: 'Festival' })
  const after = useSessionStore.getState()
  expect([after.theme === theme, after.policy === policy, after.profile?.name]).toEqual([true, true, 'Festival'])
})

// Neither id is found, so the first user of the profile and the dark theme step in.
test('a profile that names a user or theme that is gone falls back', () => {
  const profile = createDefaultProfile('profile-1', 'Tour', 0)
  useSessionStore.getState().setProfile({ ...profile, activeUserId: 'gone', activeThemeId: 'gone' })
  expect(useSessionStore.getState()).toMatchObject({ user: profile.users[0], theme: DARK_THEME })
})

test('sends on fader and spill take turns; the last five notices stay', () => {
  const { setSpill, setSofTarget, notify, dismiss } = useUiStore.getState()
  setSofTarget({ kind: 'bus', strip: 'bus.1' })
  setSpill({ kind: 'dca', index: 2 })
  // Ending sends on fader must leave the spill alone; only a new target, as below, takes its
  // place.
  setSofTarget(undefined)
  expect(useUiStore.getState()).toMatchObject({ sofTarget: undefined, spill: { index: 2 } })
  setSofTarget({ kind: 'mtx', strip: 'mtx.1' })
  expect(useUiStore.getState().spill).toBeUndefined()

  // Of seven notices 3 to 7 stay. Dismissing the first leaves 4, 5, 6 and 7, and telling 5 again
  // moves it to the end instead of showing it twice.
  for (let notice = 1; notice <= 7; notice++) notify('info', `${notice}`)
  dismiss(useUiStore.getState().notifications[0]?.id ?? 0)
  notify('info', '5')
  expect(useUiStore.getState().notifications.map(({ message }) => message)).toEqual(['4', '6', '7', '5'])
})

test('what is done is no news any more once another notice has covered it; what went wrong still is', () => {
  const { notify, dismiss } = useUiStore.getState()
  const shown = () => useUiStore.getState().notifications.map(({ message }) => message)
  notify('error', 'Lost')
  notify('success', 'Scene recalled')
  notify('error', 'Failed')
  vi.advanceTimersByTime(4000)
  // Takes away "Failed", the newest. The success beneath it is 4 seconds old by now and must not
  // come back into view, but the older error must.
  dismiss(useUiStore.getState().notifications.at(-1)?.id ?? 0)
  expect(shown()).toEqual(['Lost'])
})

test('the log takes each entry once and keeps the last 2000', () => {
  const entry = (seq: number): LogEntry => ({ seq, ts: 0, level: 'info', category: 'app', message: `${seq}` })
  const { replace, append } = useLogStore.getState()
  replace(Array.from({ length: 2000 }, (_, place) => entry(place + 1)))
  // 1999 and 2000 are there already, so only 2001 is added. That makes 2001 entries, and the
  // oldest goes: 2 to 2001 are left.
  append([entry(1999), entry(2000), entry(2001)])
  const { entries } = useLogStore.getState()
  expect([entries.length, entries[0]?.seq, entries.at(-1)?.seq]).toEqual([2000, 2, 2001])
})

test('meters fall silent when frames stop, and ignore frames of another layout', () => {
  const { setLayout, setFrame } = meterStore.getState()
  expect(readRta()).toHaveLength(0)
  // Two slots and three analyser bands make five numbers a frame: level, gain reduction, then the
  // bands.
  const slots = (['level', 'dynGr'] as const).map((signal) => ({ strip: 'ch.1', signal, channel: 0 }) as const)
  setLayout({ version: 2, slots, rtaBands: 3 }, true)
  // This frame names version 1 while the layout is version 2, so the level stays at its rest of
  // -90 instead of becoming -1.
  setFrame(1, 1, new Float32Array([-1, 1, 0, 0, 0]))
  expect(readMeter('ch.1', 'level')).toBe(-90)

  setFrame(2, 2, new Float32Array([-3, 6, -20, -30, -40]))
  const read = () => [readMeter('ch.1', 'level'), readMeter('ch.1', 'dynGr'), readMeter('ch.9', 'gateGr'), ...readRta()]
  vi.advanceTimersByTime(500)
  expect(read()).toEqual([-3, 6, 0, -20, -30, -40])
  // At 500 ms the frame still holds; one more and it is stale. Level goes to -90, gain reduction
  // to 0 and the analyser gives no bands at all, hence three values instead of six.
  vi.advanceTimersByTime(1)
  expect(read()).toEqual([-90, 0, 0])
})

/**
 * `stripFeatures` only asks whether a key is listed, so the same filler does for each descriptor.
 */
const descriptors = (...keys: ParamKey[]): Record<ParamKey, ParamDescriptor> =>
  Object.fromEntries(keys.map((key) => [key, { key, type: 'float', syncPriority: 0, snapshot: true }]))

test('a strip offers what the console lists for it', () => {
  const list = descriptors(
    'ch.1/send.mtx.2.level',
    'ch.10/send.bus.7.level',
    'ch.1/send.bus.1.level',
    'ch.1/eq.band.high.gain',
    'ch.1/eq.band.low.gain',
    'ch.10/gate.on',
  )
  // Sends keep the order of the list, with mtx.2 first, but bands follow `EQ_BANDS`, so low
  // precedes high. The gate and the send of ch.10 must not pass for those of ch.1, whose name it
  // begins with.
  expect(stripFeatures(list, 'ch.1')).toMatchObject({
    sendTargets: ['mtx.2', 'bus.1'],
    eqBands: ['low', 'high'],
    hasGate: false,
  })
})

const LINKED: ParamValues = {
  'ch.1/link': 1,
  'ch.1/name': 'Own',
  'ch.1/shown.name': '',
  'ch.1/input.source.group': 'LCL',
  'ch.1/input.source.index': 3,
}

test.each([
  ['a linked strip', {}, 'in.LCL.3/name', ''],
  ['a strip without custom link', { 'ch.1/link': false }, 'ch.1/name', 'Own'],
  ['a linked strip without a source', { 'ch.1/input.source.group': 'OFF' }, 'ch.1/name', 'Own'],
  ['a linked strip whose source has no name to edit', { 'ch.1/input.source.index': 4 }, 'ch.1/name', ''],
])('the name of %s', (_, change, key, shown) => {
  const values = { ...LINKED, ...change }
  // The last argument says which names can be edited. Only source 3 has one, so a link to source 4
  // falls back to the strip's own key.
  expect(identityKey('ch.1/name', lookUpIn(values), (each) => each === 'in.LCL.3/name')).toBe(key)
  expect(shownName(values, 'ch.1')).toBe(shown)
})

// The cases fix an order: a mute group is told before a muted DCA, and that before a DCA that is
// down. A fader at -90 counts as down already, and groups that the strip isn't in don't matter.
test.each<[ParamValues, string | undefined]>([
  [{ 'mgrp.2/mute': true, 'dca.1/mute': 1 }, 'mgrp'],
  [{ 'mgrp.2/mute': 0, 'dca.1/mute': 1, 'dca.1/fader': -144 }, 'dca'],
  [{ 'dca.1/fader': -90, 'dca.2/fader': 0 }, 'dcaDown'],
  [{ 'mgrp.1/mute': true, 'dca.2/fader': -144 }, undefined],
])('of %o, a strip of DCA 1 and mute group 2 tells of %s', (values, silence) => {
  expect(groupSilence(values, { dca: [1], mgrp: [2] })).toBe(silence)
})

test.each<[string, ParamValues, boolean]>([
  ['another channel’s solo in place', { 'ch.2/solo': true }, true],
  ['its own solo too', { 'ch.2/solo': true, 'ch.1/solo': true }, false],
  ['solo safe', { 'ch.2/solo': true, 'ch.1/soloSafe': true }, false],
  ['a solo that only the phones hear', { 'ch.2/solo': true, 'sys/solo.mode': 'LIVE' }, false],
  ['no solo', {}, false],
])('a channel with %s is told to be out of the mains: %o', (_, change, isOut) => {
  // `change` is spread last, so the case with `LIVE` replaces the mode in place.
  expect(isSoloedOut({ 'sys/solo.mode': 'SIP', ...change }, 'ch.1')).toBe(isOut)
})

test('a volunteer’s “Mics off” stays lit through an outage, and no longer than to the next cue', () => {
  const scenes = ['Kansas', 'Tornado'].map((name, at) => ({ index: at + 1, name }))
  const cue = (activeIndex: number) => ({
    ...EMPTY_CONSOLE_LIBRARY,
    supported: true,
    showOpen: true,
    scenes,
    activeIndex,
  })
  const { setLibrary, setLastRecalled } = useSceneStore.getState()
  // The cue comes before the recall: the first cue that the store hears of counts as another scene
  // and would clear the id at once.
  setLibrary(cue(1))
  setLastRecalled('mics-off')
  // Three moments in a row. Out of reach, the store keeps Kansas as the scene loaded last, so its
  // return is no change; index 2 is one, and clears the id.
  const litAfter = [EMPTY_CONSOLE_LIBRARY, cue(1), cue(2)].map((library) => {
    setLibrary(library)
    return useSceneStore.getState().lastRecalledId
  })
  expect(litAfter).toEqual(['mics-off', 'mics-off', undefined])
})
