/*
 * Runs the renderer's services against a fake computer, with the stores between them. A test fills
 * the stores, scripts the computer's answers where it needs particular ones, calls a service, and
 * then reads the stores, the notices and the calls that reached the computer. The page is opened
 * first, then the stores are emptied, and only then is the connection set, since emptying them
 * afterwards would undo it. Time is moved on by hand, so waits and frames pass when a test says
 * so.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createDefaultProfile } from '../../../shared/defaults/profile'
import type { ConnectionState } from '../../../shared/domain/connection'
import type { ConnectionTarget, ConsoleIdentity } from '../../../shared/domain/console'
import { EMPTY_CONSOLE_LIBRARY } from '../../../shared/domain/consoleLibrary'
import type { EntityId } from '../../../shared/domain/entities'
import { type ParamKey, TALK_CHANNELS } from '../../../shared/domain/params'
import { FULL_SCENE_SCOPE, type RecallLeaves } from '../../../shared/domain/scenes'
import { UNSEEN_MS } from '../../../shared/domain/switches'
import { fail, ok } from '../../../shared/ipc/results'
import type { Capability, PermissionPolicy } from '../../../shared/permissions/permissions'
import type { Profile } from '../../../shared/schemas/profile'
import { useConnectionStore } from '../state/connectionStore'
import { getParam, useConsoleStore } from '../state/consoleStore'
import { isLeftAnywhere } from '../state/leftDesks'
import { LEFT_TALKS } from '../state/leftTalks'
import { useLinkedStore } from '../state/linkedStore'
import { reportedChanges } from '../state/reportedChanges'
import { useSessionStore } from '../state/sessionStore'
import { noteQuiet } from '../state/tabletMode'
import { useUiStore } from '../state/uiStore'
import { notePresses } from '../utils/presses'
import { connectionService } from './connectionService'
import { consoleService } from './consoleService'
import { groupService } from './groupService'
import { profileService } from './profileService'
import { sceneService } from './sceneService'
import { type FakeApi, installFakeApi } from './testing/fakeApi'
import { closeFakePage, openFakePage } from './testing/fakePage'
import { freshStores } from './testing/freshStores'

/**
 * Assigned anew before each test. Several tests compare the whole list of calls, which works only
 * while nothing from an earlier test is in it.
 */
let computer: FakeApi

beforeEach(() => {
  openFakePage()
  freshStores()
  // Most writes here need a console: a drag is refused without one, and switches that do nothing
  // are reported only once the console has been read.
  useConnectionStore.getState().setConnection({ status: 'connected' })
  computer = installFakeApi()
})
afterEach(closeFakePage)

/**
 * Severity and text in one string, in the store's order, so that a test can compare all notices at
 * once, including that there are no others.
 */
const notices = () => useUiStore.getState().notifications.map(({ severity, message }) => `${severity}: ${message}`)

const shows = (values: ReturnType<typeof useConsoleStore.getState>['values']) =>
  useConsoleStore.getState().hydrate(values, undefined, false)

/** Signs somebody in who may not mute. */
function mayNotMute() {
  const profile = createDefaultProfile('profile-1', 'Tour', 0)
  // The policy is given to each user of the profile, so it holds whichever of them is signed in.
  const policy: PermissionPolicy = { ...useSessionStore.getState().policy, deny: ['mix.mute'] }
  const users = profile.users.map((user) => ({ ...user, policy }))
  useSessionStore.getState().setProfile({ ...profile, users })
}

test('two people who mute what howls leave it muted, and one who mutes by mistake opens it again', async () => {
  shows({ 'ch.1/mute': false, 'ch.2/mute': false })
  // Somebody else's mute arrives just before the press. Toggling the reported 1 would write false
  // and open the microphone; the press was meant for the open switch that was on show, so it has
  // to end at true.
  reportedChanges.push([{ key: 'ch.1/mute', value: 1 }])
  await consoleService.toggle('ch.1/mute')
  expect(getParam('ch.1/mute')).toBe(true)
  // One's own press counts as seen at once: the second toggle takes back the first though no time
  // has passed.
  await consoleService.toggle('ch.2/mute')
  await consoleService.toggle('ch.2/mute')
  expect(getParam('ch.2/mute')).toBe(false)
  // What a scene sets just after one's own press shows later, and is as new then.
  reportedChanges.push([{ key: 'ch.2/mute', value: 1 }])
  // The report is held back behind the press before it and reaches the store by now. It shows as
  // the number 1 while a toggle writes a boolean, so the true expected below proves that the last
  // press wrote again instead of leaving the value alone.
  vi.advanceTimersByTime(350)
  expect(getParam('ch.2/mute')).toBe(1)
  await consoleService.toggle('ch.2/mute')
  expect(getParam('ch.2/mute')).toBe(true)
})

test('a press means what was shown when the finger came down, however late it lifts', async () => {
  const page = new EventTarget()
  notePresses(page)
  // An event's timeStamp can be neither passed to its constructor nor assigned, so it is defined
  // on the object.
  const comesDown = () =>
    page.dispatchEvent(Object.defineProperty(new Event('pointerdown'), 'timeStamp', { value: performance.now() }))
  shows({ 'ch.1/mute': true })
  // The finger comes down on a lit MUTE, and the console reports it open 50 ms later. Judged when
  // the finger lifts, the toggle would find 0 and mute; judged by the touch, it means "open" and
  // writes false.
  comesDown()
  vi.advanceTimersByTime(50)
  reportedChanges.push([{ key: 'ch.1/mute', value: 0 }])
  // By now the report is old enough to count as seen, so nothing but the time of the touch can
  // still decide.
  vi.advanceTimersByTime(UNSEEN_MS + 100)
  await consoleService.toggle('ch.1/mute')
  expect(getParam('ch.1/mute')).toBe(false)
  // The second touch comes when the switch has long been shown open, so this one mutes.
  comesDown()
  await consoleService.toggle('ch.1/mute')
  expect(getParam('ch.1/mute')).toBe(true)
})

test('whoever presses a switch that does nothing is told, once the console has been read', async () => {
  // Mute group 2 has ch.1 as a member and talkback B feeds a bus. Of the five switches pressed
  // below, that leaves mute group 1, DCA 1 and talkback A without effect.
  shows({ 'ch.1/tags': '#M2', 'sys/talk.B.bus.3': true })
  const keys = ['mgrp.1/mute', 'mgrp.2/mute', 'dca.1/mute', 'sys/talk.A.on', 'sys/talk.B.on'] as const
  const changes = keys.map((key) => ({ key, value: true }))
  // While the console is still being read, a group that looks empty may only lack its members'
  // tags, so nothing is said yet.
  useConnectionStore.getState().setConnection({ status: 'syncing' })
  await consoleService.setMany(changes)
  expect(notices()).toEqual([])
  useConnectionStore.getState().setConnection({ status: 'connected' })
  // The same values once more: the warning goes by what is pressed, not by whether it differs from
  // what the store already holds.
  await consoleService.setMany(changes)
  expect(notices()).toEqual([
    'warning: Mute group 1 has no members, so it mutes nothing.',
    'warning: DCA 1 has no members, so it mutes nothing.',
    'warning: Talkback A has no destination, so nobody hears it.',
  ])
})

test('who compares two strips solos them in turn, also where the desk lets one solo end the other', async () => {
  // The desk has ended this solo because another began. By the rule for mutes, the press would
  // mean the lit switch that was on show and write false. A solo goes by the value just reported,
  // so the press turns it on again.
  shows({ 'ch.1/solo': true })
  reportedChanges.push([{ key: 'ch.1/solo', value: 0 }])
  await consoleService.toggle('ch.1/solo')
  expect(getParam('ch.1/solo')).toBe(true)
})

test('a write leaves out what the user may not change, and is taken back when the console refuses it', async () => {
  mayNotMute()
  shows({ 'ch.1/fader': -10, 'ch.1/mute': false })
  const changes = [
    { key: 'ch.1/fader', value: 0 },
    { key: 'ch.1/mute', value: true },
    { key: 'ch.1/pan', value: 5 },
  ] as const
  computer.answer({ params: { set: async () => fail('NOT_CONNECTED', 'No console is connected.') } })

  // Not awaited yet: the fader has to show 0 while the computer's answer is still outstanding.
  const written = consoleService.setMany(changes)
  expect(getParam('ch.1/fader')).toBe(0)
  expect(await written).toBe(false)
  // What is permitted goes out in one call, in its old order. The mute between the two is left out
  // without holding them back.
  expect(computer.calls('params.set')).toEqual([[[changes[0], changes[2]]]])
  expect(useConsoleStore.getState().values).toMatchObject({ 'ch.1/fader': -10, 'ch.1/mute': false })
  expect(notices()).toEqual([
    "warning: You don't have permission to change ch.1/mute",
    'error: No console is connected.',
  ])
})

test('a refused press goes back to what a cue has set meanwhile', async () => {
  shows({ 'ch.1/mute': false })
  // The cue's mute arrives while the write is under way, and then the write is refused. Going back
  // to the false from before the press would show a microphone as open that the cue has muted.
  const set = async () => {
    reportedChanges.push([{ key: 'ch.1/mute', value: true }])
    return fail('CONFLICT', 'The PC heard this too late. Nothing was changed.')
  }
  computer.answer({ params: { set } })
  await consoleService.toggle('ch.1/mute')
  expect(getParam('ch.1/mute')).toBe(true)
})

test('two quick presses that are both refused leave the switch as the console has it', async () => {
  shows({ 'ch.1/mute': false })
  computer.answer({ params: { set: async () => fail('NOT_CONNECTED', 'No console is connected.') } })
  // The first press shows true and the second false. If the second were taken back to what it
  // found, the switch would stay at a true that the console never took.
  await Promise.all([consoleService.toggle('ch.1/mute'), consoleService.toggle('ch.1/mute')])
  expect(getParam('ch.1/mute')).toBe(false)
  expect(notices()).toContain('error: CH 1 may still be open: No console is connected.')
  // Also when the tablet has noticed by the second that nobody hears it.
  const first = consoleService.toggle('ch.1/mute')
  // The tablet falls quiet between the two presses, so they may fail in different ways and must
  // still end at the console's value. It is set back afterwards, as the toggle further down is to
  // be refused by the computer again.
  noteQuiet(true)
  await Promise.all([first, consoleService.toggle('ch.1/mute')])
  noteQuiet(false)
  expect(getParam('ch.1/mute')).toBe(false)
  expect(notices().join()).not.toContain('muted')
  // Nor does one light up of which nothing has been read yet.
  await consoleService.toggle('ch.2/mute')
  // The store held nothing for this key, and the refused press leaves false there, not the true
  // that it had shown.
  expect(getParam('ch.2/mute')).toBe(false)
})

// The console reports switches as 1 and 0 and this program writes booleans, so both count. A
// switch without any value counts as off, and its first press turns it on.
test.each([
  [1, false],
  [true, false],
  [0, true],
  [undefined, true],
])('toggling a switch that holds %s writes %s', async (held, written) => {
  // For undefined the key is left out altogether, as it is before the console has reported it.
  shows(held === undefined ? {} : { 'ch.1/mute': held })
  await consoleService.toggle('ch.1/mute')
  expect(computer.calls('params.set')).toEqual([[[{ key: 'ch.1/mute', value: written }]]])
})

test('a held button is released once, also by who may no longer press it', async () => {
  // The second argument is written on the press and the third on the release, by the function that
  // comes back.
  const release = consoleService.hold('ch.1/mute', true, false)
  expect(getParam('ch.1/mute')).toBe(true)
  // The right is taken away while the button is down. Its release has to go through all the same,
  // or the channel would stay muted with nobody able to let go.
  mayNotMute()
  release()
  release()
  expect(getParam('ch.1/mute')).toBe(false)
  // A hold that begins without the right sends neither press nor release, and its release function
  // can still be called. The log therefore has one of each, from the first hold, whose second
  // release added nothing.
  consoleService.hold('ch.1/mute', true, false)()
  expect(computer.log).toEqual(['params.press', 'params.release'])

  useSessionStore.getState().setProfile(createDefaultProfile('profile-1', 'Tour', 0))
  shows({ 'ch.2/mute': true })
  computer.answer({ params: { press: async () => fail('NOT_CONNECTED', 'No console is connected.') } })
  const refused = consoleService.hold('ch.2/mute', true, false)
  // Lets the refusal arrive before the button is let go. The switch was on before the press, so a
  // release that still wrote its false would show it open although the console has heard nothing.
  await vi.advanceTimersByTimeAsync(0)
  refused()
  expect(getParam('ch.2/mute')).toBe(true)
  // Nothing that is still to be set again.
  expect(useUiStore.getState().notifications.filter(({ lost }) => lost)).toEqual([])
})

test('a drag shows every value and sends the latest once a frame', async () => {
  const { gesture } = consoleService
  expect(gesture.begin(['ch.1/fader'])).toBe(true)
  // Eleven values within one frame: the store follows each of them, but only the last, 0, is sent.
  for (let db = -10; db <= 0; db++) gesture.update('ch.1/fader', db)
  expect(getParam('ch.1/fader')).toBe(0)
  await vi.advanceTimersByTimeAsync(50)
  gesture.update('ch.1/fader', 3)
  // The drag ends while 3 is still waiting for its frame. It must be sent nevertheless, and before
  // the touch is ended, as the order of the log shows.
  gesture.end(['ch.1/fader'])
  await vi.advanceTimersByTimeAsync(50)
  expect(computer.calls('params.setFast')).toEqual([
    [[{ key: 'ch.1/fader', value: 0 }]],
    [[{ key: 'ch.1/fader', value: 3 }]],
  ])
  expect(computer.log).toEqual(['params.beginTouch', 'params.setFast', 'params.setFast', 'params.endTouch'])
})

test('without a console nothing can be dragged', () => {
  shows({ 'ch.1/fader': -10 })
  useConnectionStore.getState().setConnection({ status: 'reconnecting' })
  expect(consoleService.gesture.begin(['ch.1/fader'])).toBe(false)
  // A caller may go on sending moves after begin has answered false. They must not shift the
  // fader, as no drag is open for it.
  consoleService.gesture.update('ch.1/fader', 0)
  expect(getParam('ch.1/fader')).toBe(-10)
  expect(notices()).toContain('error: No console connected')
})

test('a drag does not start when one of its keys may not be written', () => {
  mayNotMute()
  // All or nothing: the fader alone would be allowed, but one forbidden key keeps the whole drag
  // from starting, and the computer hears of no touch.
  expect(consoleService.gesture.begin(['ch.1/fader', 'ch.1/mute'])).toBe(false)
  expect(notices()).toEqual(["warning: You don't have permission to change 2 parameters"])
  expect(computer.log).toEqual([])
})

const DESK: ConnectionTarget = { host: '10.0.0.2', port: 2223 }

function signIn(id = 'profile-1', connections: Profile['connections'] = []) {
  useSessionStore.getState().setProfile({ ...createDefaultProfile(id, 'Tour', 0), connections })
}

const savedConsoles = () =>
  useSessionStore.getState().profile?.connections.map(({ name, host, autoConnect }) => [name, host, autoConnect])

/**
 * Both calls give the same state, so a service that asks again after connecting finds what it was
 * told.
 */
const answersConnect = (state: ConnectionState) =>
  computer.answer({ connection: { connect: async () => ok(state), getState: async () => ok(state) } })

test('a console that answers is remembered once, under the name that it was given', async () => {
  signIn()
  answersConnect({ status: 'connected', target: DESK })
  // The spaces and the missing port still lead to the same entry as the next two calls. The first
  // name given, FOH, fills it, and a later name without an identity doesn't replace it.
  await connectionService.connect(' 10.0.0.2 ')
  await connectionService.connect('10.0.0.2', 2223, 'FOH')
  await connectionService.connect('10.0.0.2', 2223, 'WING-04A2')
  expect(savedConsoles()).toEqual([['FOH', '10.0.0.2', false]])

  // Another address is another console, so it gets its own entry, with a number since the name FOH
  // is taken.
  answersConnect({ status: 'connected', target: { host: '10.0.0.3', port: 2223 } })
  await connectionService.connect('10.0.0.3', 2223, 'FOH')
  expect(savedConsoles()?.at(-1)).toEqual(['FOH (2)', '10.0.0.3', false])
})

test('a saved console takes the name of another one that answers at its address', async () => {
  signIn()
  for (const [name, serial] of [
    ['WING FOH', 'S1'],
    ['WING Rental', 'S2'],
  ] as const) {
    // The second round has the same address but another serial number. The entry is renamed after
    // the console that answered, though the caller still passes the old name.
    const identity = { family: 'wing', model: 'ngc-full', firmware: '3.1', ip: DESK.host, name, serial } as const
    answersConnect({ status: 'connected', target: DESK, identity })
    await connectionService.connect(DESK.host, DESK.port, 'WING FOH') // as its row says
    expect(savedConsoles()).toEqual([[name, DESK.host, false]])
  }
})

// The columns are what happens before the console answers, the profile active by then, and how
// many consoles are saved in the end.
test.each([
  ['answers later', 'profile-1', async () => {}, 1],
  ['answers after another connection has failed', 'profile-1', failToConnect, 1],
  ['answers after the engineer has given it up', 'profile-1', () => connectionService.disconnect(), 0],
  ['answers under another profile', 'profile-2', async () => {}, 0],
])('a console that %s', async (_, profileNow, meanwhile, remembered) => {
  signIn()
  // The attempt isn't settled when connect returns, so nothing is saved yet; the console's answer
  // comes later, through onState.
  answersConnect({ status: 'reconnecting', target: DESK })
  await connectionService.connect(DESK.host, DESK.port, 'FOH')
  expect(savedConsoles()).toEqual([])

  await meanwhile()
  // Signing in starts with an empty list even for the same profile, so whatever is counted below
  // was saved by the answer that follows.
  signIn(profileNow)
  await connectionService.onState({ status: 'connected', target: DESK })
  expect(savedConsoles()).toHaveLength(remembered)
})

/**
 * Tries a different address, which is refused. That must not make the service forget the console
 * it is still waiting for.
 */
async function failToConnect() {
  computer.answer({ connection: { connect: async () => fail('VALIDATION', 'No such address.') } })
  await connectionService.connect('nowhere')
}

test('swapping desks moves the automatic connection along, one swap at a time, and forgets no open talkback', async () => {
  const foh = { id: 'a', name: 'FOH', autoConnect: true, ...DESK }
  const mons = { host: '10.0.0.3', port: 2223 }
  signIn('profile-1', [foh])
  answersConnect({ status: 'connected', target: DESK })
  // No second desk has been set up yet, so there is nothing to swap with.
  await connectionService.connect(DESK.host)
  expect(await connectionService.swapDesks()).toBe(false)

  const onFoh = { target: DESK, identity: { name: 'FOH desk', serial: 'FOH' } as ConsoleIdentity }
  const onMons = { target: mons, identity: { serial: 'MONS' } as ConsoleIdentity }
  useConnectionStore.getState().setConnection({ status: 'connected', ...onFoh })
  const settings = { primaryLabel: 'FOH', label: 'MONS', target: mons, autoConnect: true }
  useLinkedStore.getState().setState({ settings, connection: { status: 'connected' } })
  computer.answer({
    linked: {
      // The main connection already drops to connecting before the swap is answered, as the
      // service has to cope with that change while it waits.
      swap: async () => {
        useConnectionStore.getState().setConnection({ status: 'connecting', ...onFoh })
        return ok({ settings: { ...settings, label: 'FOH', target: DESK }, connection: { status: 'connecting' } })
      },
    },
  })
  answersConnect({ status: 'connected', ...onMons })
  // Talkback B is open on the desk that is about to be left, and A is closed.
  shows({ 'sys/talk.A.on': 0, 'sys/talk.B.on': 1 })
  // Kept as a promise so that the state during the swap can be read. A second call in that time
  // answers false, and the computer is asked only once.
  const swap = connectionService.swapDesks()
  expect(useLinkedStore.getState()).toMatchObject({ swapping: true, swapTo: 'MONS' })
  expect(await connectionService.swapDesks()).toBe(false)
  expect(await swap).toBe(true)
  expect(computer.calls('linked.swap')).toHaveLength(1)
  expect(useLinkedStore.getState()).toMatchObject({ swapping: false, swapTo: undefined })
  // The automatic connection leaves FOH and goes to the other desk. That one wasn't saved before
  // and its identity has no name, so it is added under its address.
  expect(savedConsoles()).toEqual([
    ['FOH', DESK.host, false],
    [mons.host, mons.host, true],
  ])

  const leftOpen = () => TALK_CHANNELS.filter((talk) => isLeftAnywhere(LEFT_TALKS[talk].getState()))
  const { state, setState } = useLinkedStore.getState()
  const linked = { ...state, connection: { status: 'connected' as const, ...onFoh } }
  // FOH is now the linked desk and reports B as open, so B still counts as left open. Once it
  // reports none, the note must go as well.
  setState({ ...linked, openTalks: ['B'] })
  expect(leftOpen()).toEqual(['B'])
  setState({ ...linked, openTalks: [] }) // closed at the desk
  expect(leftOpen()).toEqual([])
})

test('a save that ends after a switch to another profile does not bring the old one back', async () => {
  signIn()
  computer.answer({
    profiles: {
      // The other profile becomes active while the save is under way. The update still answers
      // true, since it was saved, but its result must not replace profile-2 in the store.
      save: async (next) => {
        signIn('profile-2')
        return ok(next)
      },
    },
  })
  expect(await profileService.update((profile) => ({ ...profile, name: 'Late' }))).toBe(true)
  expect(useSessionStore.getState().profile?.id).toBe('profile-2')
})

test('two quick edits of the profile both last, even when the first is refused', async () => {
  signIn()
  // The name is built from the profile handed to the recipe, so the result shows which version
  // each edit was applied to.
  const rename = (suffix: string) =>
    profileService.update((profile) => ({ ...profile, name: `${profile.name}${suffix}` }))
  // Both are started at once. If they didn't wait for each other, both would begin with "Tour" and
  // one suffix would be lost.
  expect(await Promise.all([rename('+1'), rename('+2')])).toEqual([true, true])
  expect(useSessionStore.getState().profile?.name).toBe('Tour+1+2')

  // The name ending in "!" is refused and never reaches the store. The edit queued behind it
  // starts from "Tour+1+2" and gives "Tour+1+2+3".
  computer.answer({
    profiles: { save: async (next) => (next.name.endsWith('!') ? fail('IO', 'Disk full') : ok(next)) },
  })
  expect(await Promise.all([rename('!'), rename('+3')])).toEqual([false, true])
  expect(useSessionStore.getState().profile?.name).toBe('Tour+1+2+3')

  await profileService.update((profile) => profile)
  // Three edits that were saved and one that was refused; the recipe that returned its profile
  // unchanged made no call.
  expect(computer.calls('profiles.save')).toHaveLength(4)
})

test('an edit of the profile is made to what others have saved meanwhile', async () => {
  signIn()
  const renamed = { ...createDefaultProfile('profile-1', 'Renamed elsewhere', 0), updatedAt: 7 }
  computer.answer({
    profiles: {
      getActive: async () => ok(renamed),
      // The first attempt doesn't carry 7 and meets a conflict. The service then loads the renamed
      // profile and applies the recipe to that, so the second attempt passes with both the new
      // name and the theme.
      save: async (next) => (next.updatedAt === 7 ? ok(next) : fail('CONFLICT', 'Changed meanwhile')),
    },
  })
  expect(await profileService.update((profile) => ({ ...profile, activeThemeId: 'mine' }))).toBe(true)
  expect(useSessionStore.getState().profile).toEqual({ ...renamed, activeThemeId: 'mine' })
})

test('group edits of one strip are one write that keeps its other tags', async () => {
  // ch.2 is in DCA 3 already, so its edit changes nothing and is left out. The two edits of ch.1
  // become one string that keeps #M1.
  shows({ 'ch.1/tags': '#M1', 'ch.2/tags': '#D3' })
  await groupService.apply([
    { strip: 'ch.1', kind: 'dca', index: 3, member: true },
    { strip: 'ch.2', kind: 'dca', index: 3, member: true },
    { strip: 'ch.1', kind: 'dca', index: 4, member: true },
  ])
  expect(computer.calls('params.set')).toEqual([[[{ key: 'ch.1/tags', value: '#M1,#D3,#D4' }]]])
})

test('scenes tell the engineer how it went', async () => {
  computer.answer({
    scenes: { save: async () => fail('CONFLICT', 'Scene "Soundcheck" already exists') },
    library: { recall: async () => ok(EMPTY_CONSOLE_LIBRARY) },
  })
  expect(await sceneService.save('Soundcheck', FULL_SCENE_SCOPE)).toBe(false)
  computer.answer({ scenes: { save: async () => fail('IO', 'Disk full') } })
  expect(await sceneService.save('Soundcheck', FULL_SCENE_SCOPE)).toBe(false)
  // No scene is known at place 7, so the notice falls back on the number.
  expect(await sceneService.console.recall(7, true)).toBe(true)
  expect(notices()).toEqual([
    'warning: "Soundcheck" wasn’t saved: Scene "Soundcheck" already exists',
    'error: "Soundcheck" wasn’t saved: Disk full',
    'success: Console scene "#7" loading',
  ])
})

test('a recall that may change nothing says so', async () => {
  // Nothing changed and four settings were withheld. No scene has been recalled from this window
  // before, so there is no earlier count to fall back on, and the recall answers false.
  const recalled = { sceneId: 'song', changed: 0, skipped: 9, withheld: 4, durationMs: 9 }
  computer.answer({ scenes: { recall: async () => ok(recalled) } })
  expect(await sceneService.recall('song', true)).toBe(false)
  expect(notices()).toEqual(['warning: Nothing has changed: what is different in this scene isn’t yours to recall.'])
})

test('a second tap on a scene’s button leaves what the first one has changed on the page', async () => {
  // The second answer reports 0 changes. As it is for the same scene and no time has passed, the
  // count of 3 is told again, and the new notice takes the place of the first.
  for (const changed of [3, 0]) {
    const recalled = { sceneId: 'song', changed, skipped: 9, withheld: 4, durationMs: 9 }
    computer.answer({ scenes: { recall: async () => ok(recalled) } })
    expect(await sceneService.recall('song', true)).toBe(true)
  }
  expect(notices()).toEqual(['warning: Scene recalled (3 changes)'])
})

test('a recall names what still keeps strips silent, and groups that leave them open', async () => {
  // Groups 2 and 3 have ch.1 as a member; 1 and 4 have nobody and go unmentioned, whether on or
  // off. Of the other two, 2 is on and 3 is off, so each gets its own sentence.
  shows({ 'ch.1/tags': '#M2,#M3', 'mgrp.1/mute': 1, 'mgrp.2/mute': 1, 'ch.3/solo': 1, 'sys/solo.mode': 'SIP' })
  const recalled = { sceneId: 'song', changed: 3, skipped: 0, withheld: 2, durationMs: 9 }
  const groupsLeft: EntityId[] = ['mgrp.1', 'mgrp.2', 'mgrp.3', 'mgrp.4']
  computer.answer({ scenes: { recall: async () => ok({ ...recalled, groupsLeft, preampsLeft: ['ch.9'] }) } })
  await sceneService.recall('song', true)
  expect(notices()).toEqual([
    'warning: Scene recalled (3 changes). Mute group 2 is still on. A solo in place is still on. Mute group 3 stays off, also for your strips: others’ are in it, too. Gain and 48V stay as they are at CH 9: others’ strips play the same inputs.',
  ])
})

test('a recall names what stays as somebody was setting it by hand', async () => {
  shows({ 'ch.3/name': 'Vox', 'ch.3/mute': 1, 'ch.4/mute': 0, 'bus.2/name': 'Bass' })
  // CH 3 is muted, so it is named there and its fader isn't told separately. CH 4 was left unmuted
  // and counts as staying as it is. The two keys of the send from CH 1 to BUS 2 give one name.
  const leftToHands: ParamKey[] = [
    'ch.3/fader',
    'ch.3/mute',
    'ch.4/mute',
    'ch.1/send.bus.2.level',
    'ch.1/send.bus.2.on',
  ]
  // Nothing was withheld, so it is the note about hands alone that makes this a warning.
  const recalled = { sceneId: 'song', changed: 3, skipped: 0, withheld: 0, durationMs: 9 }
  computer.answer({ scenes: { recall: async () => ok({ ...recalled, leftToHands }) } })
  await sceneService.recall('song', true)
  expect(notices()).toEqual([
    'warning: Scene recalled (3 changes). Stays muted, being set by hand: CH 3 · Vox. Stays as it is, being set by hand: CH 4, CH 1 in BUS 2 · Bass.',
  ])
})

test('who may not mute reads which microphones a recall has left open', async () => {
  const profile = createDefaultProfile('profile-1', 'Tour', 0)
  const users = profile.users.map((user) => ({ ...user, policy: { ...user.policy, deny: ['mix.mute' as const] } }))
  useSessionStore.getState().setProfile({ ...profile, users })
  shows({ 'ch.1/tags': '#M1,#M2', 'mgrp.1/mute': 1, 'ch.12/name': 'Laptop L' })
  const nothing = { offMains: [], opened: [], notInMains: [], patched: [], powered: [], unpowered: [] }
  // The mute group is dropped from "Stays open" because it has its own sentence, and ch.9 from the
  // gains because the note on shared inputs names it. The empty lists give no text.
  const leaves: RecallLeaves = {
    ...{ ...nothing, silenced: ['mgrp.2', 'ch.12'], lowered: ['ch.14'], gains: ['ch.9', 'ch.14'] },
    ...{ raised: ['bus.2'], renamed: ['ch.3'], outputs: ['out.LCL.5'], mixes: ['bus.1'] },
  }
  const recalled = { sceneId: 'speech', changed: 7, skipped: 3, withheld: 3, durationMs: 9 }
  // The scene has the first one on, too.
  computer.answer({
    scenes: { recall: async () => ok({ ...recalled, groupsLeft: ['mgrp.2'], preampsLeft: ['ch.9'], leaves }) },
  })
  await sceneService.recall('speech', true)
  expect(notices()).toEqual([
    'warning: Scene recalled (7 changes) on what you may set only. Mute group 2 stays off. Stays open: CH 12 · Laptop L. Stays louder: CH 14. Stays quieter: BUS 2. Stays under another name: CH 3. Stays at another gain: CH 14. Stays as it is: Output LCL 5. Keeps others’ sends to: BUS 1. Gain and 48V stay as they are at CH 9: others’ strips play the same inputs.',
  ])
})

// The columns are who it is, what differs in his scope, the number of changes, the notice and,
// where there are any, the capabilities he is denied. The volunteer, for example, lacks
// preamp.edit, which adds "and only on what you may change there", and fx.edit, which takes the
// effects out of the sentence.
test.each<[string, Partial<PermissionPolicy['scope']>, number, string, Capability[]?]>([
  ['an engineer', {}, 1, 'Scene recalled (1 change)'],
  [
    'who has two strips',
    { strips: ['ch.1', 'ch.2'], sendTargets: [] },
    3,
    'Scene recalled (3 changes) on the effects and your own strips, not on others’',
  ],
  [
    'who may not patch',
    {},
    2,
    'Scene recalled (2 changes) on all but the patch and the inputs’ names',
    ['routing.edit'],
  ],
  [
    'who sees no masters',
    { visibleKinds: ['ch'] },
    6,
    'Scene recalled (6 changes) on all strips that you see, not on others',
    ['fx.edit'],
  ],
  [
    'a musician',
    { strips: [], sendTargets: ['bus.1'] },
    2,
    'Scene recalled (2 changes) in your own mix only',
    ['fx.edit'],
  ],
  [
    'a volunteer',
    { strips: ['ch.1'], sendTargets: [] },
    2,
    'Scene recalled (2 changes) on your own strips, and only on what you may change there',
    ['preamp.edit', 'fx.edit'],
  ],
])('a recall tells %s how far it went', async (_, scope, changed, notice, deny = []) => {
  const profile = createDefaultProfile('profile-1', 'Tour', 0)
  const users = profile.users.map((user) => {
    const { policy } = user
    // The row's scope is laid over the default one, so an empty one leaves the user all strips.
    return { ...user, policy: { ...policy, deny, scope: { ...policy.scope, ...scope } } }
  })
  useSessionStore.getState().setProfile({ ...profile, users })
  // With nothing withheld or left, each notice is a success, and how far the recall went is told
  // from the rights alone. The scene isn't in the store's list, so it counts as holding every
  // section, the effects included.
  const recalled = { sceneId: 'song', changed, skipped: 0, withheld: 0, durationMs: 9 }
  computer.answer({ scenes: { recall: async () => ok(recalled) } })
  await sceneService.recall('song', true)
  expect(notices()).toEqual([`success: ${notice}`])
})
