/*
 * Starts the renderer through bootstrapRenderer against a fake API and a fake page, then checks
 * what the window makes of it. A test plays the computer by emitting events and answering calls,
 * plays the user through the services and stores, and reads the result from the stores, the
 * notices or the recorded API calls. The stores are shared by the whole module, so they are made
 * fresh before a test and the running window is stopped after it. Time moves only when a test
 * advances it, which is why many checks depend on the exact order of emits and waits.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createDefaultProfile } from '../../../shared/defaults/profile'
import type { ConnectionState } from '../../../shared/domain/connection'
import { type ConsoleLibraryScene, EMPTY_CONSOLE_LIBRARY } from '../../../shared/domain/consoleLibrary'
import type { StripId } from '../../../shared/domain/entities'
import { DEFAULT_LINKED_DESK } from '../../../shared/domain/linkedDesk'
import type { ChangeOrigin, ParamValues } from '../../../shared/domain/params'
import { SCENE_CUT_OFF } from '../../../shared/domain/scenes'
import type { CorvaneApi } from '../../../shared/ipc/api'
import { fail, ok, type Unsubscribe } from '../../../shared/ipc/results'
import type { Profile } from '../../../shared/schemas/profile'
import { consoleService } from '../services/consoleService'
import { withdrawLost } from '../services/notices'
import { profileService } from '../services/profileService'
import { type FakeAnswers, type FakeApi, installFakeApi } from '../services/testing/fakeApi'
import { closeFakePage, type FakePage, openFakePage } from '../services/testing/fakePage'
import { freshStores } from '../services/testing/freshStores'
import { useConnectionStore } from '../state/connectionStore'
import { getParam, useConsoleStore } from '../state/consoleStore'
import { newLayoutDocument, useLayoutEditor } from '../state/layoutStore'
import { useLinkedStore } from '../state/linkedStore'
import { useLogStore } from '../state/logStore'
import { readMeter } from '../state/meterStore'
import { useOpenedMeanwhile } from '../state/openedMeanwhile'
import { reportedChanges } from '../state/reportedChanges'
import { useSceneStore } from '../state/sceneStore'
import { useSessionStore } from '../state/sessionStore'
import { useUiStore } from '../state/uiStore'
import { bootstrapRenderer } from './bootstrapRenderer'

let page: FakePage
/**
 * Undefined until bootstrapRenderer has resolved, so a test that fails earlier leaves nothing to
 * stop; hence the optional call in afterEach.
 */
let stop: Unsubscribe | undefined

beforeEach(() => {
  page = openFakePage()
  freshStores()
})
afterEach(() => {
  // The window is stopped while its fake page is still open, and the variable is cleared so that a
  // later test which doesn't get as far as starting can't call an old stop again.
  stop?.()
  stop = undefined
  closeFakePage()
})

/**
 * Puts the fake API in place before bootstrapRenderer runs, because the first reads go out during
 * the start. The final settle lets work finish that the start has left queued. The returned fake
 * is what the test uses to speak as the computer.
 */
async function startWindow(answers?: FakeAnswers): Promise<FakeApi> {
  const computer = installFakeApi(answers)
  stop = await bootstrapRenderer()
  await settle()
  return computer
}

/**
 * Advancing by 0 ms runs whatever is due now and lets pending promises continue, without using up
 * any of the waiting times that the tests measure, such as the 33 ms between fader updates.
 */
const settle = () => vi.advanceTimersByTimeAsync(0)

/**
 * The answer stays in force for later reads too: a window that connects again reads these same
 * values, until computer.answer puts others in their place.
 */
const snapshot = (values: ParamValues) => ({ params: { getSnapshot: async () => ok({ values, fromCache: false }) } })

/**
 * Emits one batch of parameter changes in the order of the object's keys. With replace set, the
 * batch stands for a complete state rather than an addition; otherwise the replace field is left
 * out altogether instead of being sent as false.
 */
const say = (computer: FakeApi, origin: ChangeOrigin, values: ParamValues, replace = false) =>
  computer.emit('params.onChanges', {
    origin,
    at: 0,
    changes: Object.entries(values).map(([key, value]) => ({ key: key as keyof ParamValues, value })),
    ...(replace && { replace }),
  })

/**
 * Gives the notices as plain text in the order in which the store holds them, so an exact
 * comparison also checks that order and that nothing else is being shown.
 */
const notices = () => useUiStore.getState().notifications.map(({ severity, message }) => `${severity}: ${message}`)

test('a computer that answers nothing leaves a window with its defaults', async () => {
  // Each read comes back as a failed result rather than a rejected promise. The start has to get
  // through all of them and still resolve, or startWindow would hang here.
  const nothing = async () => fail('INTERNAL', 'broken')
  await startWindow({
    profiles: { getActive: nothing },
    params: { getSnapshot: nothing, getDescriptors: nothing },
    connection: { getState: nothing },
    logs: { query: nothing },
    library: { get: nothing },
    app: { getInfo: nothing, getUpdateStatus: nothing },
  })
  expect(useConnectionStore.getState().connection.status).toBe('idle')
  expect(useSessionStore.getState().can({ capability: 'mix.fader' })).toBe(true)
})

test('a moving desk fader shows at once and then at most every 33 ms, with its latest value', async () => {
  const computer = await startWindow()
  const updates = vi.fn()
  const unsubscribe = useConsoleStore.subscribe(updates)

  // The first change after a pause isn't held back: it can be read in the same tick.
  say(computer, 'console', { 'ch.1/fader': -50 })
  expect(getParam('ch.1/fader')).toBe(-50)
  // No time passes in this loop, so its 40 batches have to collapse into one store update when the
  // 33 ms are over. That update carries the last values: -50 + 40 = -10 for the first fader and
  // -40 for the second.
  for (let step = 1; step <= 40; step++) say(computer, 'console', { 'ch.1/fader': -50 + step, 'ch.2/fader': -step })
  expect(updates).toHaveBeenCalledTimes(1)
  await vi.advanceTimersByTimeAsync(33)
  expect(updates).toHaveBeenCalledTimes(2)
  expect([getParam('ch.1/fader'), getParam('ch.2/fader')]).toEqual([-10, -40])

  // An update has only just gone out, so this one has to wait. The visibility change must bring it
  // in at once, without any timer being advanced.
  say(computer, 'console', { 'ch.1/fader': -9 })
  page.document.dispatchEvent(new Event('visibilitychange'))
  expect(getParam('ch.1/fader')).toBe(-9)

  // Leaves a batch waiting, then sends a scene change, which takes effect directly. The waiting
  // batch must go in first: in the wrong order channel 1 would end at -8 instead of -7, and if it
  // were dropped, channel 2 would not reach -8.
  say(computer, 'console', { 'ch.1/fader': -8, 'ch.2/fader': -8 })
  say(computer, 'scene', { 'ch.1/fader': -7 })
  expect([getParam('ch.1/fader'), getParam('ch.2/fader')]).toEqual([-7, -8])
  unsubscribe()
})

test.each([
  { origin: 'cache', fromCache: true, sofTarget: { kind: 'bus', strip: 'bus.1' }, scene: 's1' },
  { origin: 'console', fromCache: false, sofTarget: undefined, scene: undefined },
] as const)('a complete state of origin $origin drops everything of the state before it', async (expected) => {
  const computer = await startWindow(snapshot({ 'ch.1/name': 'Kick', 'ch.2/name': 'Snare' }))
  useUiStore.getState().setSofTarget({ kind: 'bus', strip: 'bus.1' })
  useSceneStore.getState().setLastRecalled('s1')
  // Two changes in the same tick leave the second one waiting behind the first. The complete state
  // below has to discard it; otherwise "Old console" would turn up again within the 400 ms and
  // bring back a strip that the new state doesn't contain.
  say(computer, 'console', { 'ch.2/name': 'Hat' })
  say(computer, 'console', { 'ch.2/name': 'Old console' })

  say(computer, expected.origin, { 'ch.1/name': 'Vocal' }, true)
  await vi.advanceTimersByTimeAsync(400)
  expect(useConsoleStore.getState()).toMatchObject({ values: { 'ch.1/name': 'Vocal' }, fromCache: expected.fromCache })
  expect(getParam('ch.2/name')).toBeUndefined()
  // A state from the cache leaves the sends-on-fader target and the last recalled scene alone,
  // whereas one from the console clears both.
  expect(useUiStore.getState().sofTarget).toEqual(expected.sofTarget)
  expect(useSceneStore.getState().lastRecalledId).toBe(expected.scene)
})

test('a fader moved while the link was down goes back to where the console has it', async () => {
  const computer = await startWindow(snapshot({ 'ch.1/fader': -10 }))
  computer.emit('connection.onState', { status: 'connected' })
  await settle()
  // It takes a moment until anybody knows that the link is down.
  consoleService.gesture.update('ch.1/fader', 0)
  // From here on a move is refused: the fader stays at the 0 it got just before, and the 5 doesn't
  // show even after a second.
  computer.emit('connection.onState', { status: 'reconnecting' })
  consoleService.gesture.update('ch.1/fader', 5)
  await vi.advanceTimersByTimeAsync(1000)
  expect(getParam('ch.1/fader')).toBe(0)

  // Connecting again triggers a fresh read, and the snapshot still says -10. That takes back the
  // 0, which the console never reported.
  computer.emit('connection.onState', { status: 'connected' })
  await settle()
  expect(getParam('ch.1/fader')).toBe(-10)
})

test('of the faders that were pulled, only one of which nothing was heard since counts as lost', async () => {
  const computer = await startWindow(snapshot({ 'ch.1/fader': -8, 'ch.2/fader': -8 }))
  computer.emit('connection.onState', { status: 'connected' })
  await settle()
  // Two moves for each fader, so that the value before the first one (-8) differs from the one
  // before the last (-12).
  for (const db of [-12, -30]) {
    consoleService.gesture.update('ch.1/fader', db)
    consoleService.gesture.update('ch.2/fader', db)
  }
  say(computer, 'user', { 'ch.2/fader': -30 })
  await vi.advanceTimersByTimeAsync(1000)
  // Channel 2 was heard of at -30 and is settled. Channel 1 is listed with -8, where it stood
  // before the whole pull, and not with the -12 on the way.
  expect(reportedChanges.lostMoves()).toEqual([{ key: 'ch.1/fader', value: -8 }])
})

/**
 * A toggle depends on the present state: it closes a strip whose snapshot says false and opens one
 * whose snapshot says true.
 */
const mute = () => void consoleService.toggle('ch.1/mute')
const pull = (db = -144) => consoleService.gesture.update('ch.1/fader', db)
/**
 * The tail of a notice, to be put straight after the strip's name; hence the leading space.
 */
const maybe = (state: string) => ` may still be ${state}: the console has not confirmed the change.`

// The wording follows what the lost change would have done to the sound. From -10, a pull to -18
// makes the strip quieter, so it may be as loud as before; a push to -5 gets the neutral sentence.
// Where a mute and a fader are lost together, the mute decides the text.
test.each([
  { what: 'MUTE', held: false, silence: mute, says: maybe('open') },
  { what: 'fader pulled all the way down', held: false, silence: pull, says: maybe('open') },
  { what: 'fader pulled down by 8 dB', held: false, silence: () => pull(-18), says: maybe('as loud as before') },
  {
    what: 'fader pulled up',
    held: false,
    silence: () => pull(-5),
    says: ': the console has not confirmed your last change.',
  },
  { what: 'strip opened with its fader down', held: true, silence: () => [mute(), pull()], says: maybe('muted') },
])('a $what that the link has swallowed is told of', async ({ held, silence, says }) => {
  const computer = await startWindow(snapshot({ 'ch.1/mute': held, 'ch.1/fader': -10, 'ch.1/name': 'Mia' }))
  computer.emit('connection.onState', { status: 'connected' })
  await settle()
  silence()
  computer.emit('connection.onState', { status: 'reconnecting' })
  // The console repeats the old state, with the mute as 0 or 1 instead of a boolean. Both forms
  // have to count as the same value, or the lost change would not be recognised.
  say(computer, 'console', { 'ch.1/mute': Number(held), 'ch.1/fader': -10 })
  expect(useUiStore.getState().notifications.map(({ message }) => message)).toEqual([`CH 1 · Mia${says}`])
})

test.each(['scene', 'user'] as const)(
  'a %s change that the link has swallowed is not put down to whoever moved the control before',
  async (origin) => {
    const [taken, lost] = ['ch.1/send.bus.1.level', 'ch.2/send.bus.1.level'] as const
    const computer = await startWindow(snapshot({ [taken]: -9, [lost]: -9 }))
    computer.emit('connection.onState', { status: 'connected' })
    await settle()
    // Both sends are moved by this window first, from -9 to -14.3, and only afterwards by somebody
    // else to -6.
    for (const key of [taken, lost]) consoleService.gesture.update(key, -14.3)
    await vi.advanceTimersByTimeAsync(400)
    say(computer, origin, { [taken]: -6, [lost]: -6 })
    computer.emit('connection.onState', { status: 'reconnecting' })
    // The first send comes back at -14.3, so this window's own move had arrived and only the later
    // -6 was lost: nothing to tell this user. The second comes back at -9, the value before the
    // own move, so that move was lost and is reported.
    say(computer, 'console', { [taken]: -14.3, [lost]: -9 })
    expect(notices()).toEqual(['error: CH 2: the console has not confirmed your last change.'])
  },
)

test('a MUTE that the link has swallowed is told of until its microphones are known to be muted', async () => {
  const open = { 'ch.1/mute': false, 'ch.2/mute': false, 'ch.3/mute': false }
  const computer = await startWindow(snapshot(open))
  computer.emit('connection.onState', { status: 'connected' })
  await settle()
  // Both mutes go out in one call, so their loss is told in one notice that names both strips.
  void consoleService.setMany([
    { key: 'ch.1/mute', value: true },
    { key: 'ch.2/mute', value: true },
  ])
  await vi.advanceTimersByTimeAsync(400)
  computer.emit('connection.onState', { status: 'reconnecting' })
  say(computer, 'console', open)
  // From here on a set fails outright. The notice for channel 3 then carries the reason from the
  // answer instead of the sentence about a missing confirmation.
  computer.answer({ params: { set: async () => fail('NOT_CONNECTED', 'No console connected') } })
  await consoleService.toggle('ch.3/mute')
  await vi.advanceTimersByTimeAsync(400)
  expect(notices()).toEqual([
    `error: CH 1, CH 2${maybe('open')}`,
    'error: CH 3 may still be open: No console connected',
  ])

  // One has arrived after all.
  computer.answer(snapshot({ ...open, 'ch.1/mute': true }))
  // The fresh read turns "may still be open" into a statement: channel 1 is muted, channels 2 and
  // 3 are open, so the two earlier notices are merged into one. The 5 also lies between the
  // loading times 4 and 9 that are used further down.
  computer.emit('connection.onState', { status: 'connected', connectedAt: 5 })
  await settle()
  const isOpen = ' still open: the console has not taken the change.'
  expect(notices()).toEqual(['success: CH 1 is muted.', `error: CH 2, CH 3 are${isOpen}`])
  await vi.advanceTimersByTimeAsync(4000)
  // A group is off again in a moment.
  say(computer, 'console', { 'ch.2/tags': '#M1', 'mgrp.1/mute': true })
  // The mute group closes channel 2 through its tag #M1, but the channel's own mute is still off,
  // so it stays in the warning. Only its own mute, reported below, takes it out.
  expect(notices()).toContain(`error: CH 2, CH 3 are${isOpen}`)
  await vi.advanceTimersByTimeAsync(400)
  say(computer, 'console', { 'ch.2/mute': true })
  expect(notices()).toEqual([`error: CH 3 is${isOpen}`])

  // Reports a library whose local scene was stored at one time and loaded at another. Only a newer
  // loading time speaks for a recall; a newer storing time alone is a save.
  const hold = (at: number, loadedAt: number) =>
    computer.emit('library.onState', {
      ...EMPTY_CONSOLE_LIBRARY,
      supported: true,
      localScene: { id: `song ${at}`, name: 'Song', at, loadedAt },
    })
  // Recalled before the outage, and saved since.
  hold(4, 4)
  hold(8, 4)
  // Holds only sends, or comes from somebody who may not mute.
  say(computer, 'scene', { 'ch.2/mute': false })
  // This scene was loaded just now, but none of its changes touched the mute of channel 3. A
  // recall by itself must not withdraw the warning.
  hold(9, 9)
  expect(notices()).toEqual([`error: CH 3 is${isOpen}`])
  // The next cue opens it on purpose.
  say(computer, 'scene', { 'ch.3/mute': false })
  expect(notices()).toEqual([])

  // Lost while the console goes on answering.
  computer.answer({ params: { set: async () => ok() } })
  // The set is answered with ok this time, and the loss shows only when the console reports the
  // old values as late. Two controls of one strip are lost, yet they give a single notice in the
  // general wording.
  void consoleService.setMany([
    { key: 'ch.3/eq.on', value: false },
    { key: 'ch.3/mute', value: true },
  ])
  await vi.advanceTimersByTimeAsync(400)
  say(computer, 'late', { 'ch.3/mute': false })
  say(computer, 'late', { 'ch.3/eq.on': true })
  // Again a recall that has said nothing about the strip, so the notice has to outlast it. It is
  // gone after the scene below has set the mute of channel 3 itself.
  hold(10, 10)
  expect(notices()).toEqual(['error: CH 3: the console has not taken your last change. Set it again.'])
  say(computer, 'scene', { 'ch.3/mute': false })
  hold(11, 11)
  expect(notices()).toEqual([])

  // Pressed on the Stream Deck.
  computer.emit('streamDeck.onRefused', { key: 'ch.3/mute', value: false })
  say(computer, 'console', { 'ch.2/mute': false })
  expect(notices()).toEqual(['error: CH 3: the console has not taken your last change. Set it again.'])
  // Once this time has passed, a change by any user to the refused control settles the notice,
  // even though it sets the opposite of what was pressed.
  await vi.advanceTimersByTimeAsync(400)
  say(computer, 'user', { 'ch.3/mute': true })
  expect(notices()).toEqual([])
})

test('a microphone that a scene should have opened and turned down isn’t to be opened as loud as it is', async () => {
  // The scene wants both strips open at 0. Channel 2 stands at -3, below that, and can simply be
  // opened; channel 1 stands at 10 and would come in 10 dB louder than the scene meant.
  const held = { 'ch.1/mute': true, 'ch.1/fader': 10, 'ch.2/mute': true, 'ch.2/fader': -3 }
  const computer = await startWindow(snapshot(held))
  computer.emit('connection.onState', { status: 'connected' })
  await settle()
  // Plays one strip through a failed recall: the scene's values, then the console's old ones, then
  // the word that the mute was not confirmed. It returns the last notice in the list, which
  // belongs to the strip just played.
  const told = (strip: string) => {
    say(computer, 'scene', { [`${strip}/mute`]: false, [`${strip}/fader`]: 0 })
    say(computer, 'console', {
      [`${strip}/mute`]: true,
      [`${strip}/fader`]: held[`${strip}/fader` as keyof typeof held],
    })
    say(computer, 'unconfirmed', { [`${strip}/mute`]: true })
    return notices().at(-1)
  }
  expect(told('ch.2')).toBe('error: CH 2 is still muted. Press MUTE to open.')
  // The pattern leaves room around the strip's name, since the other strip's trouble is still
  // unsettled at this point.
  expect(told('ch.1')).toMatch(
    /^error: .*CH 1.* still muted. Recall the scene again: opened now, .* would be too loud.$/,
  )
})

test('a microphone that a scene should have closed is named until it is closed, though the link was never down', async () => {
  const open = { 'ch.1/mute': false, 'ch.2/mute': false }
  const muted = { 'ch.1/mute': true, 'ch.2/mute': true }
  const computer = await startWindow(snapshot(open))
  computer.emit('connection.onState', { status: 'connected' })
  await settle()
  say(computer, 'scene', muted)
  // The first unconfirmed report only raises doubt, so the notice says "may still be". The second
  // one for channel 2, further down, makes it "is still open".
  say(computer, 'unconfirmed', open)
  expect(notices()).toEqual([`error: CH 1, CH 2${maybe('open')}`])
  // One has arrived after all.
  say(computer, 'console', { 'ch.1/mute': true })
  say(computer, 'unconfirmed', { 'ch.2/mute': false })
  const isOpen = 'error: CH 2 is still open: the console has not taken the change.'
  expect(notices()).toEqual([isOpen])
  // A new recall is a new attempt at the same mute, so the old verdict is withdrawn until
  // something is heard about this one.
  say(computer, 'scene', muted)
  expect(notices()).toEqual([])

  // The console's own word has come first.
  say(computer, 'console', { 'ch.2/mute': false })
  // The console has already said that the strip is open, so the very first unconfirmed report is
  // enough for the firm wording.
  say(computer, 'unconfirmed', { 'ch.2/mute': false })
  expect(notices()).toEqual([isOpen])
  await vi.advanceTimersByTimeAsync(400)
  say(computer, 'console', muted)
  expect(notices()).toEqual([])
})

test('control that comes back to a desk finds the warning about its open microphone again', async () => {
  const computer = await startWindow(snapshot({ 'ch.1/mute': false }))
  // Hands control to the desk with the given serial number. The empty complete state wipes the old
  // values first, so a warning that comes back can't rest on leftovers in the store; it has to be
  // remembered for that desk.
  const take = async (serial: string) => {
    computer.emit('connection.onState', { status: 'connecting' })
    say(computer, 'console', {}, true)
    const identity = { family: 'wing', name: '', model: '', serial, firmware: '', ip: '' } as const
    computer.emit('connection.onState', { status: 'connected', identity })
    await settle()
    // Each is at another cue, which nobody has loaded just now.
    const cue = { index: serial === 'MONS' ? 2 : 5, name: '' } as ConsoleLibraryScene
    const show = { ...EMPTY_CONSOLE_LIBRARY, supported: true, scenes: [cue], activeIndex: cue.index }
    // The active scene differs between the desks, 2 on one and 5 on the other. That jump must not
    // be taken for a recall, which could settle the warning.
    computer.emit('library.onState', show)
  }
  await take('MONS')
  mute()
  computer.emit('connection.onState', { status: 'reconnecting' })
  say(computer, 'console', { 'ch.1/mute': false })
  await vi.advanceTimersByTimeAsync(400)
  await take('FOH')
  // Channel 1 is open on this desk as well, but the lost MUTE belonged to the other one, so
  // nothing is said here.
  expect(notices()).toEqual([])
  await take('MONS')
  expect(notices()).toEqual(['error: CH 1 is still open: the console has not taken the change.'])
})

test('solos that the link has left on are all named, and once the console is back it is known that they are on', async () => {
  const soloed = { 'ch.1/solo': true, 'ch.2/solo': true, 'ch.3/solo': false }
  const computer = await startWindow(snapshot(soloed))
  computer.emit('connection.onState', { status: 'connected' })
  await settle()
  void consoleService.setMany([
    { key: 'ch.1/solo', value: false },
    { key: 'ch.2/solo', value: false },
    // Off already: nothing could set it anew.
    { key: 'ch.3/solo', value: false },
  ])
  await vi.advanceTimersByTimeAsync(400)
  computer.emit('connection.onState', { status: 'reconnecting' })
  // Channel 3 was off before and is off now. Its value can't show whether the change was lost, and
  // it is left out of the notice.
  say(computer, 'console', soloed)
  expect(notices()).toEqual(['error: CH 1, CH 2: the console has not confirmed your last change.'])
  computer.emit('connection.onState', { status: 'connected' })
  await settle()
  // After the new read the solos are known to be on, so the sentence changes from "not confirmed"
  // to "not taken" and asks for the change to be set again.
  expect(notices()).toEqual(['error: CH 1, CH 2: the console has not taken your last change. Set it again.'])
  await vi.advanceTimersByTimeAsync(10)
  // He leaves the first one on after all.
  void consoleService.setMany([
    { key: 'ch.1/solo', value: true },
    { key: 'ch.2/solo', value: false },
  ])
  expect(notices()).toEqual([])
})

test.each<[string, outages: ConnectionState[], ParamValues, told: StripId[]]>([
  ['power', [{ status: 'reconnecting' }], { 'ch.1/mute': false, 'mgrp.1/mute': false }, ['ch.1', 'ch.2']],
  ['cable', [{ status: 'reconnecting' }], {}, []],
  [
    'power for long',
    [
      { status: 'reconnecting' },
      { status: 'disconnected', lastError: 'Gone' },
      { status: 'disconnected' },
      { status: 'connecting' },
    ],
    { 'ch.1/mute': false },
    ['ch.1'],
  ],
  ['engineer', [{ status: 'disconnected' }], { 'ch.1/mute': false }, []],
])('a desk that has lost its %s tells which microphones are open by now', async (_, outages, since, told) => {
  // Channel 1 is closed by its own mute and channel 2 only by the mute group behind its tag #M1,
  // so releasing the group opens it. Channel 3 is open from the start and is therefore not listed
  // in any case.
  const muted = { 'ch.1/mute': true, 'ch.2/tags': '#M1', 'mgrp.1/mute': true, 'ch.3/mute': false }
  const levels = { 'ch.1/fader': 0, 'ch.2/fader': 0, 'ch.3/fader': 0 }
  const computer = await startWindow(snapshot({ ...levels, ...muted }))
  // The outage lies between two connected states. In the long one a disconnect with an error is
  // followed by a plain one and the strip is still told; a plain disconnect alone, as when the
  // engineer leaves on purpose, tells nothing.
  for (const state of [{ status: 'connected' } as const, ...outages, { status: 'connected' } as const]) {
    computer.emit('connection.onState', state)
    await vi.advanceTimersByTimeAsync(400)
  }
  // The groups are read last.
  say(computer, 'console', since)
  await vi.advanceTimersByTimeAsync(600)
  expect(useOpenedMeanwhile.getState().strips).toEqual(told)
  // Closing channel 1 takes it off the list, and opening it afterwards doesn't put it back, since
  // somebody has dealt with it by then. Channel 2 is untouched and stays where it was listed.
  for (const mute of [true, false]) {
    say(computer, 'console', { 'ch.1/mute': mute })
    await vi.advanceTimersByTimeAsync(100)
  }
  expect(useOpenedMeanwhile.getState().strips).toEqual(told.filter((strip) => strip !== 'ch.1'))
})

test('whom a desk has opened by itself is named also while a mute group closes it', async () => {
  const computer = await startWindow(
    snapshot({ 'ch.1/mute': true, 'ch.1/fader': 0, 'ch.1/tags': '#M1', 'ch.2/tags': '#D1' }),
  )
  // The DCA mute is set by a user after each connect, so it is on when the link fails and on again
  // before the final report.
  for (const status of ['connected', 'reconnecting', 'connected'] as const) {
    computer.emit('connection.onState', { status })
    // Pressed as the link failed, and taken back.
    if (status === 'reconnecting') say(computer, 'console', { 'dca.1/mute': false })
    await vi.advanceTimersByTimeAsync(400)
    if (status === 'connected') say(computer, 'user', { 'dca.1/mute': true })
  }
  // The channel's own mute goes off in the same batch in which its mute group goes on. It is
  // silent for the moment but would open with the group, so it is named. Channel 2, tied to the
  // DCA by #D1, is expected not to be.
  say(computer, 'console', { 'dca.1/mute': false, 'ch.1/mute': false, 'mgrp.1/mute': true })
  await vi.advanceTimersByTimeAsync(600)
  expect(useOpenedMeanwhile.getState().strips).toEqual(['ch.1'])
})

test('a talkback that somebody has sent to the mains is told until it no longer goes there', async () => {
  const computer = await startWindow(snapshot({ 'sys/talk.A.main.1': false, 'main.1/mute': false }))
  say(computer, 'user', { 'sys/talk.A.main.1': true })
  // Withdrawing the notices about lost changes must not take this one along: the send to the mains
  // has arrived, and that is the very thing to warn of.
  withdrawLost()
  await settle()
  expect(notices()).toEqual(['error: Somebody has sent talkback A to MAIN 1, too.'])
  say(computer, 'user', { 'sys/talk.A.main.1': false })
  expect(notices()).toEqual([])
})

test('a lost MUTE is read before a lost fader, also when the desk was just being read again', async () => {
  const held = { 'ch.1/mute': false, 'ch.2/fader': -10 }
  const computer = await startWindow(snapshot(held))
  // The sync field says that a read is still running although the status is already connected, so
  // both changes are made in the middle of it.
  computer.emit('connection.onState', { status: 'connected', sync: { done: 1, total: 9 } })
  await settle()
  mute()
  consoleService.gesture.update('ch.2/fader', -18)
  await vi.advanceTimersByTimeAsync(400)
  computer.emit('connection.onState', { status: 'reconnecting' })
  await settle()
  say(computer, 'console', held)
  // The fader was lost together with the mute, but the mute's notice has to be last in the list,
  // which is the place that is read first.
  expect(notices()).toEqual([`error: CH 2${maybe('as loud as before')}`, `error: CH 1${maybe('open')}`])
})

test('fast steps of a wheel are not undone by their own echoes', async () => {
  const computer = await startWindow(snapshot({ 'ch.1/fader': -70 }))
  computer.answer({
    params: {
      // Echoes come 40 ms after the set while the wheel turns every 16 ms, so an echo is two steps
      // old when it arrives. A step starts from the value shown; if echoes were applied, steps
      // would be lost and 60 of them would not lead from -70 to -10.
      set: async (changes) => {
        setTimeout(() => computer.emit('params.onChanges', { origin: 'user', changes, at: 0 }), 40)
        return ok()
      },
    },
  })
  for (let step = 0; step < 60; step++) {
    void consoleService.set('ch.1/fader', Number(getParam('ch.1/fader')) + 1)
    await vi.advanceTimersByTimeAsync(16)
  }
  expect(getParam('ch.1/fader')).toBe(-10)

  // The console has the last word, once the hand is off.
  await vi.advanceTimersByTimeAsync(50)
  // The last echo is in by now, but the hand has left only moments ago, so the console's -12 is
  // held back. It must be kept rather than dropped, because it has to show once the 400 ms are
  // over.
  say(computer, 'console', { 'ch.1/fader': -12 })
  expect(getParam('ch.1/fader')).toBe(-10)
  await vi.advanceTimersByTimeAsync(400)
  expect(getParam('ch.1/fader')).toBe(-12)
})

test('of two hands on one fader each goes on from where the other has put it', async () => {
  const computer = await startWindow(snapshot({ 'ch.1/fader': -10 }))
  computer.emit('connection.onState', { status: 'connected' })
  await settle()
  consoleService.gesture.update('ch.1/fader', -9)
  consoleService.gesture.update('ch.1/fader', -8)
  // This is the echo of the first own move. It is recognised as such and doesn't pull the fader
  // back from -8.
  say(computer, 'user', { 'ch.1/fader': -9 })
  expect(getParam('ch.1/fader')).toBe(-8)
  // This window never sent -30, so it comes from the other hand and is taken at once, without
  // waiting for the own move to be over.
  say(computer, 'user', { 'ch.1/fader': -30 })
  expect(getParam('ch.1/fader')).toBe(-30)
})

test('a read of the whole console does not pull a fader out of the hand', async () => {
  const computer = await startWindow(snapshot({ 'ch.1/fader': -10, 'ch.2/fader': -10 }))
  computer.emit('connection.onState', { status: 'syncing' })
  consoleService.gesture.update('ch.1/fader', -3)
  // The read that follows the connect still has the old -10 for the fader in the hand, while
  // channel 2 has really changed. Only channel 2 may follow it.
  computer.answer(snapshot({ 'ch.1/fader': -10, 'ch.2/fader': -20 }))
  computer.emit('connection.onState', { status: 'connected' })
  await settle()
  expect([getParam('ch.1/fader'), getParam('ch.2/fader')]).toEqual([-3, -20])
  say(computer, 'user', { 'ch.1/fader': -3 })
  // Waits long enough to show that the -10 was not merely put off: it must not come in once the
  // hand is off.
  await vi.advanceTimersByTimeAsync(400)
  expect(getParam('ch.1/fader')).toBe(-3)
})

test('a change that arrives while the window is still reading is kept', async () => {
  // Replaced by the real resolver when the library is asked for. The settle below lets the start
  // get that far; called any earlier, this would do nothing and the start would wait forever.
  let answerLibrary = () => {}
  const library: CorvaneApi['library']['get'] = () =>
    new Promise((resolve) => {
      answerLibrary = () => resolve(fail('TIMEOUT', 'late'))
    })
  const computer = installFakeApi({ ...snapshot({ 'ch.1/fader': -10 }), library: { get: library } })
  const starting = bootstrapRenderer()
  await settle()
  // Arrives while the start is still held up by the library. The snapshot's -10 must not overwrite
  // it afterwards.
  say(computer, 'console', { 'ch.1/fader': -5 })
  answerLibrary()
  stop = await starting
  expect(getParam('ch.1/fader')).toBe(-5)
})

test('a profile that changes while the window is still reading is the one it shows', async () => {
  const computer = installFakeApi()
  const starting = bootstrapRenderer()
  // Gives way for a single microtask turn, so the start is under way but not finished. It has to
  // be listening by then, and the answer to its own profile read must not replace the newer
  // profile from the event.
  await Promise.resolve()
  computer.emit('profiles.onChanged', createDefaultProfile('profile-2', 'Festival', 0))
  stop = await starting
  expect(useSessionStore.getState().profile?.name).toBe('Festival')
})

test('the parameter list is read again when a console is connected and when a read ends, not each second', async () => {
  const computer = await startWindow()
  const reads = () => computer.calls('params.getDescriptors').length
  // Each state comes with the number of reads it should cause: one when the status becomes
  // connected, one when the sync field goes away, and none for progress or a new latency.
  const states: [ConnectionState, number][] = [
    [{ status: 'syncing', sync: { done: 0, total: 9 } }, 0],
    [{ status: 'connected', sync: { done: 5, total: 9 } }, 1],
    [{ status: 'connected', sync: { done: 6, total: 9 } }, 0],
    [{ status: 'connected' }, 1],
    [{ status: 'connected', latencyMs: 7 }, 0],
  ]
  for (const [state, expected] of states) {
    const before = reads()
    computer.emit('connection.onState', state)
    // Counted right after the emit without waiting, so the read has to be started by the handler
    // itself.
    expect(reads() - before, JSON.stringify(state)).toBe(expected)
  }
})

test('another user finds neither the last one’s fader modes, scene nor log', async () => {
  const computer = await startWindow({
    logs: { query: async () => ok([{ seq: 1, ts: 0, level: 'info', category: 'app', message: 'Started' }]) },
  })
  const profile = useSessionStore.getState().profile as Profile
  useUiStore.getState().setSpill({ kind: 'dca', index: 1 })
  useUiStore.getState().setFineMode(true)
  useSceneStore.getState().setLastRecalled('closes his own strips')

  // Same profile and same user, only another name: nothing that belongs to the person may be
  // reset.
  computer.emit('profiles.onChanged', { ...profile, name: 'Renamed' })
  await settle()
  expect(useUiStore.getState()).toMatchObject({ spill: { kind: 'dca' }, fineMode: true })
  expect(useSceneStore.getState().lastRecalledId).toBeDefined()
  expect(useLogStore.getState().entries).toHaveLength(1)

  // The new user may not read the log. The refusal has to leave an empty list, not the entries the
  // previous user was allowed to see.
  computer.answer({ logs: { query: async () => fail('PERMISSION_DENIED', 'no') } })
  computer.emit('profiles.onChanged', { ...profile, activeUserId: 'musician' })
  await settle()
  expect(useUiStore.getState()).toMatchObject({ spill: undefined, fineMode: false })
  expect(useSceneStore.getState().lastRecalledId).toBeUndefined()
  expect(useLogStore.getState().entries).toHaveLength(0)

  // A guest's profile, whose user has the same id.
  useUiStore.getState().setFineMode(true)
  // The user id is the same as before and only the profile id differs, so both have to be
  // compared. There is no settle here: the reset must be done when the emit returns.
  computer.emit('profiles.onChanged', { ...profile, id: 'guest', activeUserId: 'musician' })
  expect(useUiStore.getState().fineMode).toBe(false)

  // On a tablet nothing but the answer tells of it.
  useUiStore.getState().setSpill({ kind: 'dca', index: 1 })
  computer.answer({ profiles: { switchUser: async () => ok({ ...profile, activeUserId: 'engineer' }) } })
  await profileService.switchUser('engineer')
  expect(useUiStore.getState().spill).toBeUndefined()
})

test('meter frames reach the meters, as often as the profile says', async () => {
  const computer = await startWindow()
  const slot = { strip: 'ch.1', signal: 'level', channel: 0 } as const
  // The layout has to come first: a frame holds bare numbers, and its position in the layout of
  // the same version tells which strip and signal a number belongs to.
  computer.sendMeters({ type: 'layout', layout: { version: 2, slots: [slot] }, supported: true })
  computer.sendMeters({ type: 'frame', layoutVersion: 2, seq: 1, values: new Float32Array([-6]) })
  expect(readMeter('ch.1', 'level')).toBe(-6)

  const profile = createDefaultProfile('profile-1', 'Tour', 0)
  computer.emit('profiles.onChanged', { ...profile, name: 'Renamed' })
  computer.emit('profiles.onChanged', { ...profile, preferences: { ...profile.preferences, meterFps: 24 } })
  // The renamed profile keeps the rate and causes no further call, so 30 appears once and is
  // followed only by the changed 24.
  expect(computer.calls('meters.setRate')).toEqual([[30], [24]])
})

test('the selected strip is shared with the other windows, but never sent back', async () => {
  const computer = await startWindow()
  computer.emit('window.onSelectedStrip', 'ch.7')
  expect(useUiStore.getState().selectedStrip).toBe('ch.7')
  useUiStore.getState().selectStrip('ch.8')
  useUiStore.getState().setFineMode(true)
  // Neither the strip that came in from another window nor the change of fine mode in the same
  // store may lead to a call. Sending ch.7 back would set the windows answering each other.
  expect(computer.calls('window.selectStrip')).toEqual([['ch.8']])
})

test('a window with an unsaved layout does not just close', async () => {
  await startWindow()
  // dispatchEvent returns false once a listener has called preventDefault on a cancelable event.
  // So true means that the window may close, and false that the browser is asked to hold it.
  const closes = () => page.window.dispatchEvent(new Event('beforeunload', { cancelable: true }))
  useLayoutEditor.getState().load(newLayoutDocument('layout-1', 'Monitors', 'page-1'))
  expect(closes()).toBe(true)
  useLayoutEditor.getState().renameLayout('Front of house')
  expect(closes()).toBe(false)
})

test.each([
  [['a.json'], "A saved file couldn't be read and was set aside, not deleted: a.json."],
  [['a.json', 'b.json'], "2 saved files couldn't be read and were set aside, not deleted: a.json, b.json."],
])('documents set aside are announced: %j', async (setAsideFiles, text) => {
  const info = { name: 'Corvane', version: '1', platform: 'darwin', runtime: '', userDataPath: '' }
  const computer = await startWindow({ app: { getInfo: async () => ok({ ...info, setAsideFiles }) } })
  const announced = [`warning: ${text} They are in the app's data folder (Settings → About).`]
  expect(notices()).toEqual(announced)

  // Told while the window was starting too.
  computer.emit('app.onSetAside', setAsideFiles)
  expect(notices()).toEqual(announced)
  // A scene is read when somebody opens the list.
  computer.emit('app.onSetAside', ['song.json'])
  expect(notices()).toHaveLength(2)
})

test('a linked desk that was given up on, or read in part, is announced once', async () => {
  const computer = await startWindow()
  const lastError = 'The console stopped answering.'
  const linked = (connection: ConnectionState) =>
    computer.emit('linked.onState', { settings: { ...DEFAULT_LINKED_DESK, label: '' }, connection })

  // Going straight from connected to disconnected gives no notice, even with an error. Only after
  // reconnecting, as below, does it count as given up on.
  linked({ status: 'connected' })
  linked({ status: 'disconnected', lastError })
  expect(notices()).toEqual([])
  linked({ status: 'reconnecting' })
  linked({ status: 'disconnected', lastError })
  linked({ status: 'connected', readIncomplete: true })
  // Only the latency is new here, so the incomplete read must not be announced a second time.
  linked({ status: 'connected', readIncomplete: true, latencyMs: 4 })
  expect(notices()).toEqual([
    `warning: ${lastError}`,
    'warning: Part of the linked desk could not be read, so what is sent to it may rest on out-of-date values. Unlink it and link it again (Connect → Linked desk) to read it in full.',
  ])
})

test('the desk in control, linked under another address, is not just gone again', async () => {
  const computer = await startWindow()
  const identity = { family: 'wing', name: 'FOH', model: '', serial: 'S1', firmware: '', ip: '10.0.0.2' } as const
  const linked = (autoConnect: boolean, serial: string) =>
    computer.emit('linked.onState', {
      settings: { ...DEFAULT_LINKED_DESK, target: { host: 'foh.local', port: 2223 }, autoConnect },
      connection: { status: 'connected', identity: { ...identity, serial } },
    })
  computer.emit('connection.onState', { status: 'connected', target: { host: '10.0.0.2', port: 2223 }, identity })
  linked(true, 'S2')
  linked(false, 'S2')
  expect(notices()).toEqual([])
  // The warning comes when autoConnect goes from true to false while both connections report the
  // same serial. The identical step with S2 above stays silent.
  linked(true, 'S1')
  linked(false, 'S1')
  expect(notices()).toEqual(['warning: That is the desk the app is connected to: link the other one'])
})

test('who is moved to the other desk reads its name once its page can be used, and whoever switches needn’t', async () => {
  const computer = await startWindow()
  const label = (primaryLabel: string) =>
    computer.emit('linked.onState', {
      settings: { ...DEFAULT_LINKED_DESK, primaryLabel, target: { host: '10.0.0.3', port: 2223 }, autoConnect: true },
      connection: { status: 'connected' },
    })
  const control = (serial: string, sync?: { done: number; total: number }) => {
    const identity = { family: 'wing', name: '', model: '', serial, firmware: '', ip: '' } as const
    computer.emit('connection.onState', { status: 'connected', identity, firstRead: true, ...(sync && { sync }) })
  }
  label('FOH')
  control('S1')
  label('MONS')
  // The page has come under another desk, but its first read is still running, so the news waits
  // until the sync field is gone. The repeated state after that must not announce it again.
  control('S2', { done: 1, total: 9 })
  expect(notices()).toEqual([])
  control('S2')
  control('S2')
  // This window is now doing the switch itself, so the change back to S1 adds no notice.
  useLinkedStore.getState().setSwapping(true, 'FOH')
  control('S1')
  expect(notices()).toEqual(['warning: This page now controls MONS.'])
})

test('an error on the page ends up in the log', async () => {
  const computer = await startWindow()
  // Plain events are given the fields that the handlers read. An error is logged with its source
  // and line; a rejection has neither, and its reason is turned into text and cut at 2000
  // characters.
  page.window.dispatchEvent(Object.assign(new Event('error'), { message: 'Oops', filename: 'page.js', lineno: 7 }))
  page.window.dispatchEvent(Object.assign(new Event('unhandledrejection'), { reason: new Error('Nobody cared') }))
  page.window.dispatchEvent(Object.assign(new Event('unhandledrejection'), { reason: 'x'.repeat(9999) }))
  expect(computer.calls('logs.write')).toEqual([
    [{ level: 'error', category: 'renderer', message: 'Oops', data: { source: 'page.js', line: 7 } }],
    [{ level: 'error', category: 'renderer', message: 'Error: Nobody cared' }],
    [{ level: 'error', category: 'renderer', message: 'x'.repeat(2000) }],
  ])
})

test('“Scene recalled” doesn’t come up again behind the news that settings are missing', async () => {
  const computer = await startWindow()
  useUiStore.getState().notify('success', 'Scene recalled (9 changes)')
  // The success message claims more than is true once a setting is outstanding, so it is
  // withdrawn. The news itself doesn't go through the notices, which is why the list ends up
  // empty.
  computer.emit('scenes.onUnfinished', { name: 'Song', missing: 1 })
  expect(notices()).toEqual([])
})

test('who was told that the console had gone during a scene hears that all of it has arrived', async () => {
  const computer = await startWindow()
  useUiStore.getState().notify('error', SCENE_CUT_OFF)
  // A count of 0 means that nothing is outstanding any more. The earlier error is replaced by the
  // good news, and no unfinished scene is kept in the store.
  computer.emit('scenes.onUnfinished', { name: 'Song', missing: 0 })
  expect(notices()).toEqual(['success: All of “Song” has arrived.'])
  expect(useSceneStore.getState().unfinished).toBeNull()
})
