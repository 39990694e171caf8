/*
 * Runs the services against an emulated console whose network loses datagrams, falls silent or
 * comes back, and compares what the services answer with what the emulator holds. A test sets up
 * its desk with atDesk or desksAtWork, usually stores the scene "Song" through savedSong, moves
 * the desk away from it, sets the fault and then recalls, blanks or writes. The rows of ACTIONS go
 * through two tests, one with a lost datagram and one with a silent console. The tests run
 * concurrently and share constants alone, so whatever one of them changes has to belong to its own
 * desks. Order matters throughout: the cache has to hold a change before the next step builds on
 * it, and a fault set too early would hit the preparation.
 */
import { existsSync } from 'node:fs'
import { readFile, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { expect, type TestContext, test, vi } from 'vitest'
import type { WingEmulator } from '../../tools/wing-emulator/WingEmulator'
import { FULL_SCENE_SCOPE, type SceneScope } from '../shared/domain/scenes'
import { ADMIN_POLICY, type PermissionPolicy } from '../shared/permissions/permissions'
import type { ConsoleServices } from './consoleServices'
import { must, refusal } from './services/testing/answers'
import { addressOf, desksAtWork } from './testing/desksAtWork'

// Whoever reads "done" in a show relies on it: every action that answers with success has a row here, and those that
// only a window has in the flow of the same name.

interface Action {
  /** A part of the first datagram that matters: it gets lost. */
  loses: string
  /** Whether it says that all has arrived. */
  act(services: ConsoleServices): Promise<boolean>
  /** What has to be there before the network fails. */
  prepare?(services: ConsoleServices): Promise<unknown>
  /** What the console holds soon afterwards. */
  arrived: Record<string, ReturnType<WingEmulator['getValue']>>
}

/**
 * The key of a row becomes the title of its tests. With a lost datagram the row must answer true
 * and end with `arrived`; on a silent console the same `act` must resolve to false, and `loses`
 * and `arrived` play no part.
 */
const ACTIONS: Record<string, Action> = {
  'values that others build on': {
    loses: 'ch.1.in.conn',
    // The phantom change comes first in the list but belongs to the input that the last change
    // patches. atDesk has left channel 1 on input 8, so 48V on LCL/7 proves that it followed the
    // new patch; sent before it, it would have gone to input 8, where it is on anyway.
    act: async ({ setConfirmed }) => {
      const changes = [
        { key: 'ch.1/preamp.phantom', value: true },
        { key: 'ch.1/name', value: 'Kick' },
        { key: 'ch.1/input.source.index', value: 7 },
      ] as const
      // An answer can be a success and still list settings that did not arrive, so "done" here
      // means an empty list.
      const { missing } = must(await setConfirmed(changes))
      return missing.length === 0
    },
    arrived: { '/ch/1/name': 'Kick', '/ch/1/in/conn/in': 7, '/io/in/LCL/7/vph': 1 },
  },
  'a scene of this computer': {
    loses: 'ch.2.fdr',
    prepare: savedSong,
    // What `prepare` returns is not handed on, so the id that savedSong gives is looked up again:
    // the desk is new and the first scene in the list is taken.
    act: async ({ scenes }) => {
      const [song] = must(await scenes.list())
      return (await scenes.recall({ id: `${song?.id}`, confirmed: true })).ok
    },
    arrived: { '/ch/2/fdr': 0 },
  },
  'a scene of the console': {
    loses: '$actionidx',
    // The wait belongs in `prepare` because it has to be over before the fault is set: the recall
    // that follows needs a show that is reported as open.
    prepare: ({ library }) => vi.waitFor(() => expect(library.getState().showOpen).toBe(true), 5000),
    act: async ({ library }) => (await library.recall(4, true)).ok,
    arrived: { '/$ctl/lib/$actidx': 4 },
  },
  'blanking the console': {
    loses: 'LCL.8.vph',
    // The 0 expected afterwards proves something because atDesk has switched 48V on at LCL/8
    // before connecting.
    act: async ({ scenes }) => (await scenes.blank({ keepRouting: false, confirmed: true })).ok,
    arrived: { '/io/in/LCL/8/vph': 0 },
  },
}

/**
 * Gives a test its own console, connected and read in full, so that the cache can be compared with
 * the desk from the first line on. The returned services go with this console, and the folder is
 * where a second set of services can pick up what the first has stored.
 */
async function atDesk(running: TestContext) {
  const { desk, folder, readInFull, services, signIn } = await desksAtWork(running)
  const console = await desk('FOH')
  // Set before the connection, so that the first read brings both values. Input 8 differs from the
  // 7 that the first action patches, and its 48V gives the blank something to switch off.
  console.silentSet('/ch/1/in/conn/in', 8)
  console.silentSet('/io/in/LCL/8/vph', 1)
  await services.connection.connect(addressOf(console))
  await readInFull()
  return { console, folder, services, signIn }
}

test.concurrent.for(Object.entries(ACTIONS))(
  '%s: done although a datagram was lost',
  { timeout: 30_000 },
  async ([, { act, arrived, loses, prepare }], running) => {
    const { console, services } = await atDesk(running)
    await prepare?.(services)
    // Comes after `prepare`, whose own writes could use up the loss: savedSong sets ch.2/fader,
    // the very fader that the row with a scene of this computer is meant to lose.
    console.dropNextWrites(loses)
    expect(await act(services)).toBe(true)
    await vi.waitFor(() => {
      // Reads the same addresses that the row expects, so that a failure shows them side by side.
      // The answer may come slightly before the last value can be seen, hence the retries.
      const held = Object.keys(arrived).map((address) => [address, console.getValue(address)])
      expect(Object.fromEntries(held)).toEqual(arrived)
    }, 5000)
  },
)

test.concurrent.for(Object.entries(ACTIONS))(
  '%s: not done on a console that has fallen silent',
  { timeout: 30_000 },
  async ([, { act, prepare }], running) => {
    const { console, services } = await atDesk(running)
    await prepare?.(services)
    // The desk falls silent after the preparation, so it is the action itself that gets no answer.
    // It has to resolve to false; a rejected promise would fail the test as well.
    console.setPaused(true)
    expect(await act(services)).toBe(false)
  },
)

test.concurrent('a scene that is done stays whole when its console is left at once', async (running) => {
  const { console, services } = await atDesk(running)
  const id = await savedSong(services)
  const strips = ['/ch/1', '/ch/4', '/main/1']
  for (const strip of strips) console.surfaceSet(`${strip}/eq/lg`, 9)
  // The main strip was moved last, so its value in the cache stands for the two before it.
  await vi.waitFor(() => expect(services.cache.get('main.1/eq.band.low.gain')).toBe(9))
  must(await services.scenes.recall({ id, confirmed: true }))
  await services.connection.disconnect()
  // Read once, with no retries: after the disconnect nothing more can arrive, so whatever was
  // still queued when the recall said done would show up as a 9.
  expect(strips.map((strip) => console.getValue(`${strip}/eq/lg`))).toEqual([0, 0, 0])
}, 30_000)

/**
 * May move the fader of ch.1 and load scenes, and nothing beyond that strip. A recall under this
 * policy therefore cannot repair ch.2 by itself, which the tests with a lost ch.2 fader rely on.
 */
const DRUMMER: PermissionPolicy = {
  role: 'musician',
  grant: ['mix.fader', 'scenes.recall'],
  deny: [],
  scope: { strips: ['ch.1'], sendTargets: [], visibleKinds: 'all' },
}

test.concurrent('what a scene has lost is made good also when the drummer loads his own mix right after it', async (running) => {
  const { console, services, signIn } = await atDesk(running)
  const { cache, scenes } = services
  const id = await savedSong(services)
  console.surfaceSet('/ch/2/fdr', -20)
  await vi.waitFor(() => expect(cache.get('ch.2/fader')).toBe(-20))
  console.dropNextWrites('ch.2.fdr')
  must(await scenes.recall({ id, confirmed: true }))
  // The second recall has ch.1 alone in its reach. If ch.2 still goes from -20 to 0, the first
  // recall must have kept its repair going in spite of the new one and the change of user.
  signIn(DRUMMER)
  must(await scenes.recall({ id, confirmed: true }))
  await vi.waitFor(() => expect(console.getValue('/ch/2/fdr')).toBe(0), 5000)
}, 30_000)

test.concurrent('what a scene has lost isn’t sent into the one that somebody loads at the console right after it', async (running) => {
  const { console, services } = await atDesk(running)
  const { cache, connection, scenes } = services
  const id = await savedSong(services)
  console.surfaceSet('/ch/2/fdr', -20)
  await vi.waitFor(() => expect(cache.get('ch.2/fader')).toBe(-20))
  // Without an end to the loss, the scene's 0 cannot reach the fader before the other scene is
  // loaded, so the -20 at the end is the value from before.
  console.dropNextWrites('ch.2.fdr', Number.POSITIVE_INFINITY)
  must(await scenes.recall({ id, confirmed: true }))
  // Subscribed before the load is triggered, or the event could pass unheard. Without a driver or
  // its library the promise would stay open and the test would run into its timeout.
  const isHeard = new Promise<void>((resolve) => connection.driver?.library?.onLoaded(resolve))
  // It leaves the fader where it is, and then a console says nothing of it.
  console.surfaceSet('/$ctl/lib/$active', 'I:DEMO/Verse.snap')
  await isHeard
  // What was on its way when the scene came could change it: nobody can call that back.
  console.dropNothing()
  await vi.waitFor(() => expect(connection.getState().outdated).toBeUndefined(), 15_000)
  // Both sides are compared: a late repair would put 0 on the console, and a cache that still
  // believed in the lost write would show 0 where the desk has -20.
  expect([console.getValue('/ch/2/fdr'), cache.get('ch.2/fader')]).toEqual([-20, -20])
}, 30_000)

test.concurrent('a console that vanishes during a scene says what is missing once it is back, takes the rest, and then holds that song', async (running) => {
  const { console, services, signIn } = await atDesk(running)
  const { cache, connection, library, params, scenes } = services
  for (const strip of ['aux/1', 'bus/1']) console.surfaceSet(`/${strip}/mute`, 1)
  await vi.waitFor(() => expect([cache.get('aux.1/mute'), cache.get('bus.1/mute')]).toEqual([true, true]))
  const id = await savedSong(services)
  // Forgets which scene is on, so that the check of localScene near the end can be met by nothing
  // but a recall in this test.
  library.setLocalScene(undefined)
  for (const strip of ['aux/1', 'bus/1']) console.surfaceSet(`/${strip}/mute`, 0)
  for (const strip of ['ch/1', 'ch/2', 'ch/3']) console.surfaceSet(`/${strip}/fdr`, -20)
  console.surfaceSet('/ch/3/mute', 1)
  await vi.waitFor(() => expect(cache.get('ch.3/mute')).toBe(true))
  // Holds ch.1 at its present -20, whereas "Song" has it at -144. That is what lets a later recall
  // of "Drums" settle this fader without moving it.
  const { id: drummersMix } = must(
    await scenes.save({ name: 'Drums', scope: { ...FULL_SCENE_SCOPE, strips: ['ch.1'] } }),
  )
  console.setPaused(true)
  expect((await scenes.recall({ id, confirmed: true })).ok).toBe(false)
  // Nothing was confirmed by the silent console, so the cache must show the old level and not the
  // scene's 0.
  expect(cache.get('ch.2/fader')).toBe(-20)
  await vi.waitFor(() => expect(connection.driver).toBeUndefined(), 10_000)
  // By whoever went to the desk when the network failed: what whistled there is muted, and stays so.
  console.surfaceSet('/aux/1/fdr', -5)
  // Happens while the console cannot be heard. "Song" has ch.4 open, so after the reconnect this
  // strip is listed under `left` and is not counted as missing.
  console.surfaceSet('/ch/4/mute', 1)
  console.setPaused(false)
  // Seven settings differ from the scene: the mutes of aux.1, bus.1 and ch.3, the faders of ch.1,
  // ch.2 and ch.3, and the aux.1 fader that was moved during the outage.
  await vi.waitFor(
    () => expect(must(scenes.getUnfinished())).toMatchObject({ name: 'Song', missing: 7, left: ['ch.4'] }),
    10_000,
  )
  // Somebody else speaks there now.
  console.surfaceSet('/bus/1/fdr', -5)
  // Muted until the band is ready, a strip takes the scene's level all the same.
  console.surfaceSet('/ch/2/mute', 1)
  // Opened for a word and closed again since then.
  for (const value of [false, true]) {
    // Each value is flushed by itself. The mute is already on, so without the flush in between the
    // pair would end where it began and the opening could go unnoticed.
    must(params.set([{ key: 'ch.3/mute', value }], false))
    cache.flush()
  }
  signIn(DRUMMER)
  // His level stands there already.
  must(await scenes.recall({ id: drummersMix, confirmed: true }))
  signIn(ADMIN_POLICY)
  // Loads the config section alone, which brings neither levels nor mutes; what is still owed of
  // those must survive it.
  must(await scenes.recall({ id, scope: { sections: ['config'], strips: 'all' }, confirmed: true }))
  expect(must(scenes.getUnfinished())).not.toBeNull()
  // Of the seven, three are settled by now: the bus.1 mute, since somebody moved that fader, the
  // ch.1 fader through "Drums", and the ch.3 mute through the hand that opened and closed it. That
  // leaves the aux.1 mute and the faders of aux.1, ch.2 and ch.3.
  expect(must(await scenes.finish())).toBe(4)
  const mutes = ['aux/1', 'bus/1', 'ch/2', 'ch/3', 'ch/4'].map((strip) => console.getValue(`/${strip}/mute`))
  // bus.1 stays open for whoever speaks there, and ch.2, ch.3 and ch.4 stay muted as hands have
  // left them. The aux.1 mute comes from the scene.
  expect(mutes).toEqual([1, 0, 1, 1, 1])
  const faders = ['aux/1', 'ch/1', 'ch/2', 'ch/3'].map((strip) => console.getValue(`/${strip}/fdr`))
  expect(faders).toEqual([-144, -20, 0, -144])
  const { localScene } = library.getState()
  expect(localScene).toMatchObject({ id })
  // The load keeps a time before the present connection, so finishing later does not make it look
  // like a new load. Without a connection time the comparison with 0 fails.
  expect(localScene?.loadedAt).toBeLessThan(connection.getState().connectedAt ?? 0)
  await vi.waitFor(() => expect(must(scenes.getUnfinished())).toBeNull(), 5000)
}, 30_000)

test.concurrent('a microphone that a scene has opened, and somebody mutes at the desk during an outage, is not offered to be opened', async (running) => {
  const { desk, readInFull, services } = await desksAtWork(running)
  const { connection, scenes } = services
  const console = await desk('FOH')
  const connect = async () => {
    await connection.connect(addressOf(console))
    await readInFull()
  }
  await connect()
  const id = await savedSong(services)
  await connection.disconnect()
  // Changed while disconnected, so that the next connection simply reads it as the state of the
  // desk and the recall has a mute to open.
  console.silentSet('/ch/3/mute', 1)
  await connect()
  must(await scenes.recall({ id, confirmed: true }))
  const isThere = () => connection.driver?.hasConfirmed({ key: 'ch.3/mute', value: false })
  // The opening has to be confirmed by the console before the mute is pressed. Otherwise the
  // closed mute could just as well be a lost write of the scene, which would count as missing.
  // Polling each millisecond keeps the gap short.
  await vi.waitFor(() => expect(isThere()).toBe(true), { interval: 1, timeout: 5000 })
  console.setPaused(true)
  console.surfaceSet('/ch/3/mute', 1)
  await connection.disconnect()
  console.setPaused(false)
  const told = vi.fn()
  // Registered before connecting, so that the first report cannot be missed. It names ch.3 under
  // `left` with nothing missing: the strip is mentioned, but its mute is not offered as something
  // to set.
  scenes.onUnfinished(told)
  await connection.connect(addressOf(console))
  await vi.waitFor(() => expect(told).toHaveBeenCalledWith({ name: 'Song', missing: 0, left: ['ch.3'] }), 15_000)
}, 30_000)

test.concurrent('a scene during which the console was away for a moment is done once the console has it', async (running) => {
  const { console, services } = await atDesk(running)
  const id = await savedSong(services)
  console.surfaceSet('/ch/2/fdr', -20)
  await vi.waitFor(() => expect(services.cache.get('ch.2/fader')).toBe(-20))
  console.setPaused(true)
  // The console returns after 700 ms while the recall is still waiting. The recall must then
  // succeed, and the fader is read at once, so success may not be reported ahead of the value.
  setTimeout(() => console.setPaused(false), 700)
  must(await services.scenes.recall({ id, confirmed: true }))
  expect(console.getValue('/ch/2/fdr')).toBe(0)
}, 30_000)

test.concurrent('48V isn’t told as missing when only the console’s answers were lost', async (running) => {
  const { console, services } = await atDesk(running)
  const changes = [{ key: 'ch.2/preamp.phantom', value: true } as const]
  const written = services.setConfirmed(changes)
  // Waits for the write itself to reach the desk before silencing it, so that what gets lost from
  // here on is the confirmation. `written` is deliberately not awaited yet.
  await vi.waitFor(() => expect(console.getValue('/io/in/LCL/2/vph')).toBe(1), { interval: 1 })
  console.setPaused(true)
  setTimeout(() => console.setPaused(false), 2300)
  expect(must(await written).missing).toEqual([])
}, 30_000)

/**
 * A scene of one strip does not become the scene that is on: "Opener" has to stay in that case,
 * while the full scope replaces it with "Song".
 */
const ONE_STRIP: SceneScope = { ...FULL_SCENE_SCOPE, strips: ['ch.3'] }
test.concurrent.for([
  { back: 'after a new connection', scope: FULL_SCENE_SCOPE, isOn: 'Song' },
  { back: 'after a crash', scope: FULL_SCENE_SCOPE, isOn: 'Song' },
  { back: 'after a new connection', scope: ONE_STRIP, isOn: 'Opener' },
])(
  'a console that fell silent at the end of a scene and is back $back holds all of it but a MUTE that was pressed meanwhile, and $isOn is on',
  { timeout: 30_000 },
  async ({ back, scope, isOn }, running) => {
    const { console, folder, services } = await atDesk(running)
    const { id } = must(await services.scenes.save({ name: 'Song', scope }))
    services.library.setLocalScene({ id: 'opener', name: 'Opener' })
    console.surfaceSet('/ch/3/mute', 1)
    await vi.waitFor(() => expect(services.cache.get('ch.3/mute')).toBe(true))
    const recalled = services.scenes.recall({ id, confirmed: true })
    // The scene's opening must have landed before the mute is pressed again. Pressed earlier, it
    // would be a state that the scene had still to change.
    await vi.waitFor(() => expect(console.getValue('/ch/3/mute')).toBe(0), { interval: 1 })
    // Where the scene before has left it: nobody could tell that from a lost datagram any more.
    console.surfaceSet('/ch/3/mute', 1)
    console.setPaused(true)
    const note = join(folder, 'unfinished-scene.json')
    // The note on disk has to stop listing the opening before the connection ends, since after a
    // crash the note is what remains. If it still held the old entry, the next start could open
    // the microphone.
    await vi.waitFor(async () => expect(await readFile(note, 'utf8')).not.toContain('"ch.3/mute":false'))
    // Awaited to let the recall end; whether it reports success is left open, because the desk
    // fell silent so close to the end.
    await recalled
    await services.connection.disconnect()
    console.setPaused(false)
    // A second set of services on the same folder stands for the restart: it shares what was
    // stored on disk but nothing that the first set held in memory.
    const { library, connection, scenes } =
      back === 'after a crash' ? (await desksAtWork(running, folder)).services : services
    const told = vi.fn()
    scenes.onUnfinished(told)
    await connection.connect(addressOf(console))
    await vi.waitFor(() => expect(told).toHaveBeenCalledWith({ name: 'Song', missing: 0 }), 15_000)
    await vi.waitFor(() => expect(existsSync(note)).toBe(false))
    expect(console.getValue('/ch/3/mute')).toBe(1)
    const { localScene } = library.getState()
    expect(localScene?.name).toBe(isOn)
    // Windows would take it for a load of this moment, and for meant that a microphone is open whose MUTE was lost.
    expect(localScene?.loadedAt).toBeLessThan(connection.getState().connectedAt ?? 0)
  },
)

test.concurrent('an input that a scene patches only after several tries gets its gain too', async (running) => {
  const { console, services } = await atDesk(running)
  const id = await savedSong(services)
  console.surfaceSet('/ch/3/in/conn/grp', 'A')
  // Input LCL/3 gets another gain while the channel plays group A, and silently. The scene must
  // therefore bring its 20 once the channel is back on LCL, though the desk has announced no
  // change to 45.
  console.silentSet('/io/in/LCL/3/g', 45)
  await vi.waitFor(() => expect(services.cache.get('ch.3/input.source.group')).toBe('A'))
  // Three lost tries make the patch late, so the gain that depends on it has to wait or be sent
  // again afterwards.
  console.dropNextWrites('ch.3.in.conn.grp', 3)
  must(await services.scenes.recall({ id, confirmed: true }))
  await vi.waitFor(() => expect(console.getValue('/io/in/LCL/3/g')).toBe(20), 10_000)
}, 30_000)

test.concurrent('who opens or mutes a microphone while a scene arrives has the last word, but not whoever only coughs', async (running) => {
  const { console, services } = await atDesk(running)
  const { buttons, cache, params, scenes, setter } = services
  // Mutes by way of the services, as a window would; the surfaceSet calls of this test are hands
  // at the desk. Both have to win over the scene.
  const mute = (channel: 1 | 2 | 3 | 4, value: boolean) =>
    must(params.set([{ key: `ch.${channel}/mute`, value }], false))
  for (const channel of [1, 2] as const) mute(channel, true)
  console.surfaceSet('/aux/1/mute', 1)
  await vi.waitFor(() => expect(cache.get('aux.1/mute')).toBe(true))
  const id = await savedSong(services)
  for (const channel of [1, 2] as const) mute(channel, false)
  console.surfaceSet('/aux/1/mute', 0)
  console.surfaceSet('/ch/2/dyn/mdl', 'LA')
  await vi.waitFor(() => expect(cache.get('ch.2/dyn.model')).toBe('LA'))
  // The yes to a question compares first.
  const comparing = scenes.compare(id, FULL_SCENE_SCOPE)
  // Muted while the comparison runs, so before the recall is even asked for. Passing `comparedAt`
  // to the recall is what lets this mute count as later than the scene.
  must(params.set([{ key: 'mgrp.1/mute', value: true }], false))
  const { comparedAt } = must(await comparing)
  const recalled = scenes.recall({ id, confirmed: true, comparedAt })
  // The cough: pressed and let go again while the scene arrives. Letting go would leave aux.1
  // open, but the scene has it muted, and the scene's mute must stand.
  must(await buttons.press('aux.1/mute', true, false))
  must(buttons.release('aux.1/mute'))
  mute(4, true)
  console.surfaceSet('/main/1/fdr', -20)
  // The scene's mutes have begun to land once ch.2 reads 1. The changes below therefore come on
  // top of values already written, whereas those above came before them.
  await vi.waitFor(() => expect(console.getValue('/ch/2/mute')).toBe(1), { interval: 1 })
  mute(1, false)
  console.surfaceSet('/ch/2/mute', 0)
  mute(3, true)
  must(await recalled)
  // Waits until the setter has nothing left to do, so that a late repair that overrode a hand
  // would be seen in the checks.
  await setter.settled()
  expect([1, 2, 3, 4].map((channel) => console.getValue(`/ch/${channel}/mute`))).toEqual([0, 0, 1, 1])
  expect(['/aux/1/mute', '/mgrp/1/mute'].map((address) => console.getValue(address))).toEqual([1, 1])
  expect(console.getValue('/main/1/fdr')).toBe(-20)
}, 30_000)

test.concurrent('a scene undoes what a hand has set before it, but not what it sets afterwards, though the network loses the word of both', async (running) => {
  const { console, services } = await atDesk(running)
  const { cache, scenes, setter } = services
  console.surfaceSet('/ch/4/tags', '#M1')
  await vi.waitFor(() => expect(cache.get('ch.4/tags')).toBe('#M1'))
  // The send mode is read from the emulator, as the test needs whatever "Song" will store and not
  // a particular value.
  const inSong = { '/ch/4/tags': '#M1', '/ch/4/send/1/mode': console.getValue('/ch/4/send/1/mode'), '/ch/4/eq/lg': 0 }
  const id = await savedSong(services)
  console.surfaceSet('/ch/2/fdr', -20)
  await vi.waitFor(() => expect(cache.get('ch.2/fader')).toBe(-20))
  const before = { '/ch/4/tags': '', '/ch/4/send/1/mode': 'GRP', '/ch/4/eq/lg': 6 }
  // Set silently, so the cache still agrees with "Song" at these addresses. A recall that sent
  // just the differences it knows of would leave 'GRP' and the 6 standing.
  for (const [address, value] of Object.entries(before)) console.silentSet(address, value)
  must(await scenes.recall({ id, confirmed: true }))
  expect(console.getValue('/ch/2/fdr')).toBe(0)
  const afterwards = { '/ch/2/fdr': -5, '/bus/1/mute': 1, '/ch/3/name': 'Trio', '/ch/3/eq/lg': 6 }
  // Also silent, but after the recall is done: a repair that went on comparing the desk with the
  // scene would wrongly turn the -5 at ch.2 back to 0.
  for (const [address, value] of Object.entries(afterwards)) console.silentSet(address, value)
  await setter.settled()
  const expected = { ...inSong, ...afterwards }
  const held = Object.keys(expected).map((address) => [address, console.getValue(address)])
  expect(Object.fromEntries(held)).toEqual(expected)
}, 30_000)

test.concurrent('who mutes the band while a blank begins has the last word', async (running) => {
  const { console, services } = await atDesk(running)
  const { params, scenes, setter } = services
  const blanked = scenes.blank({ keepRouting: true, confirmed: true })
  // Both mutes come right after the blank has been started and before it is awaited, one through
  // the services and one at the desk, and neither may be cleared by it.
  must(params.set([{ key: 'main.1/mute', value: true }], false))
  console.surfaceSet('/mgrp/2/mute', 1)
  must(await blanked)
  await setter.settled()
  expect([console.getValue('/main/1/mute'), console.getValue('/mgrp/2/mute')]).toEqual([1, 1])
}, 30_000)

test.concurrent('who patches a strip or turns its gain while a scene arrives has the last word, and no other microphone gets 48V', async (running) => {
  const { console, services } = await atDesk(running)
  const { cache, params, scenes, setter } = services
  for (const channel of [3, 4]) console.surfaceSet(`/io/in/LCL/${channel}/vph`, 1)
  await vi.waitFor(() => expect(cache.get('ch.4/preamp.phantom')).toBe(true))
  const id = await savedSong(services)
  for (const channel of [3, 4]) console.surfaceSet(`/ch/${channel}/in/conn/grp`, 'A')
  await vi.waitFor(() => expect(cache.get('ch.4/input.source.group')).toBe('A'))
  const recalled = scenes.recall({ id, confirmed: true })
  must(params.set([{ key: 'ch.2/preamp.gain', value: 5 }], false))
  // The hand changes the number while the strip is still on group A. The strip is then the hand's:
  // it must end on A/6, and not on LCL/6, a mixture of the scene's group and the hand's number.
  console.surfaceSet('/ch/4/in/conn/in', 6)
  // Here the scene's group has landed already, so the number 5 set next applies to LCL and the
  // strip ends on LCL/5.
  await vi.waitFor(() => expect(console.getValue('/ch/3/in/conn/grp')).toBe('LCL'), { interval: 1 })
  must(params.set([{ key: 'ch.3/input.source.index', value: 5 }], false))
  must(await recalled)
  await setter.settled()
  expect(console.getValue('/io/in/LCL/2/g')).toBe(5)
  const inputs = [3, 4].map((channel) =>
    ['grp', 'in'].map((part) => console.getValue(`/ch/${channel}/in/conn/${part}`)),
  )
  expect(inputs).toEqual([
    ['LCL', 5],
    ['A', 6],
  ])
  // "Song" has 48V for LCL/3 and LCL/4. None of it may follow the strips to their new inputs LCL/5
  // and A/6, to A/4 where ch.4 was before, or to the mixed LCL/6.
  expect(['LCL/5', 'LCL/6', 'A/4', 'A/6'].map((input) => console.getValue(`/io/in/${input}/vph`))).toEqual([0, 0, 0, 0])
}, 30_000)

test.concurrent('a talkback is closed however often its release gets lost', async (running) => {
  const { console, services } = await atDesk(running)
  const [key, talk] = ['sys/talk.A.on', '/cfg/talk/A/$on'] as const
  must(await services.buttons.press(key, true, false))
  await vi.waitFor(() => expect(console.getValue(talk)).toBe(1))
  // Nine writes to this address get lost, so a release that gave up after a few tries would leave
  // the talkback open.
  console.dropNextWrites(talk, 9)
  services.buttons.release(key)
  await vi.waitFor(() => expect(console.getValue(talk)).toBe(0), 10_000)
}, 30_000)

test.concurrent('a talkback that was let go while its console was away is closed there once that is the linked one', async (running) => {
  const { console: foh, services } = await atDesk(running)
  const { buttons, connection, linked } = services
  // The second desk comes from a setup of its own; its services are not used, since the first set
  // links to it.
  const mons = await (await desksAtWork(running)).desk('MONS')
  must(await linked.link(addressOf(mons)))
  await vi.waitFor(() => expect(linked.getState().openTalks).toEqual([]), 15_000)
  must(await buttons.press('sys/talk.A.on', true, false))
  await vi.waitFor(() => expect(foh.getValue('/cfg/talk/A/$on')).toBe(1))
  foh.setPaused(true)
  // The release must fall into the outage, or it would simply reach the console and prove nothing
  // about the swap.
  await vi.waitFor(() => expect(connection.getState().status).toBe('reconnecting'), 10_000)
  buttons.release('sys/talk.A.on')
  // Makes FOH the linked console while it is still away, so the pending release has to change over
  // with it and be sent through the link.
  must(await linked.swap())
  foh.setPaused(false)
  await vi.waitFor(() => expect(foh.getValue('/cfg/talk/A/$on')).toBe(0), 20_000)
}, 60_000)

test.concurrent('what a crash has left of a scene is told at each connection, unless the desk has been set to something else since', async (running) => {
  const { console, folder, services } = await atDesk(running)
  const id = await savedSong(services)
  console.surfaceSet('/ch/2/fdr', -20)
  await vi.waitFor(() => expect(services.cache.get('ch.2/fader')).toBe(-20))
  // Both spellings of the address are dropped because a loss matches part of a datagram: a write
  // in the other spelling would get through and repair the fader.
  for (const fader of ['ch.2.fdr', 'ch/2/fdr']) console.dropNextWrites(fader, 9)
  must(await services.scenes.recall({ id, confirmed: true }))
  await services.connection.disconnect()

  const note = join(folder, 'unfinished-scene.json')
  // Kept so that the same note can be put back for the later cases, as the services delete it once
  // it no longer applies.
  const left = await readFile(note)
  // Another scene has been loaded at the console since, so the note must be discarded and nothing
  // told.
  console.silentSet('/$ctl/lib/$active', 'I:DEMO/Verse.snap')
  const { services: later } = await desksAtWork(running, folder)
  await later.connection.connect(addressOf(console))
  await vi.waitFor(() => expect(existsSync(note)).toBe(false), 15_000)
  expect(must(later.scenes.getUnfinished())).toBeNull()
  await later.connection.disconnect()

  await writeFile(note, left)
  console.silentSet('/$ctl/lib/$active', '')
  // Two rounds, because telling must not use the note up: the refused finish leaves it in the
  // folder for the next start.
  for (const _ of ['after the crash', 'after another one']) {
    const { services: next } = await desksAtWork(running, folder)
    await next.connection.connect(addressOf(console))
    const isTold = () => expect(must(next.scenes.getUnfinished())).toMatchObject({ name: 'Song', missing: 1 })
    await vi.waitFor(isTold, 15_000)
    expect(refusal(await next.scenes.finish())).toMatch(/One setting .* did not arrive/)
    await next.connection.disconnect()
  }

  // -5 is neither the -20 from before the recall nor the scene's 0, so somebody has set this fader
  // since and the note is dropped.
  console.silentSet('/ch/2/fdr', -5)
  const { services: last } = await desksAtWork(running, folder)
  await last.connection.connect(addressOf(console))
  await vi.waitFor(() => expect(existsSync(note)).toBe(false), 15_000)
  expect(must(last.scenes.getUnfinished())).toBeNull()
  await last.connection.disconnect()

  // Restarted, it has come back with another mix: those are no hands at the desk.
  const strips = ['ch.1', 'ch.2', 'ch.3', 'ch.4', 'bus.1']
  const faders = (db: number) => Object.fromEntries(strips.map((strip) => [`${strip}/fader`, db]))
  for (const strip of strips) console.silentSet(`/${strip.replace('.', '/')}/fdr`, -30)
  // All five faders stand at -30, while the note has -10 as the value before and 0 as the one
  // wanted. A single fader off both values counted as a hand above; five at once count as a
  // console that came back with another mix, and all five stay missing.
  await writeFile(note, JSON.stringify({ ...JSON.parse(`${left}`), before: faders(-10), values: faders(0) }))
  const { services: restarted } = await desksAtWork(running, folder)
  await restarted.connection.connect(addressOf(console))
  await vi.waitFor(() => expect(must(restarted.scenes.getUnfinished())).toMatchObject({ missing: 5 }), 15_000)
}, 60_000)

// `other` and `song` are values as the console holds them. The cache may have another form of the
// same setting, such as true for 1, so the test reads the cache for its own comparisons.
test.concurrent.for([
  { key: 'ch.2/fader', at: 'ch/2/fdr', other: -20, song: 0 },
  { key: 'ch.3/preamp.phantom', at: 'io/in/LCL/3/vph', other: 1, song: 0 },
  { key: 'ch.3/input.source.group', at: 'ch/3/in/conn/grp', other: 'A', song: 'LCL' },
  { key: 'ch.2/eq.band.low.gain', at: 'ch/2/eq/lg', other: 6, song: 0 },
  { key: 'ch.2/eq.on', at: 'ch/2/eq/on', other: 1, song: 0 },
  { key: 'ch.2/send.bus.1.on', at: 'ch/2/send/1/on', other: 1, song: 0 },
  { key: 'ch.3/preamp.gain', at: 'io/in/LCL/3/g', other: 40, song: 20 },
  { key: 'ch.2/dyn.model', at: 'ch/2/dyn/mdl', other: 'LA', song: 'COMP' },
] as const)(
  '$key that no datagram of a scene has reached is told, and set at a press',
  { timeout: 30_000 },
  async (setting, running) => {
    const { key, at, other, song } = setting
    const { console, services } = await atDesk(running)
    const { cache, scenes } = services
    const id = await savedSong(services)
    const ofSong = cache.get(key)
    console.surfaceSet(`/${at}`, other)
    await vi.waitFor(() => expect(cache.get(key)).not.toBe(ofSong))
    const held = cache.get(key)
    // 99 losses in both spellings outlast the recall's own repeats, so the setting stays missing
    // until dropNothing is called.
    for (const form of [at, at.replaceAll('/', '.')]) console.dropNextWrites(form, 99)
    must(await scenes.recall({ id, confirmed: true }))
    await vi.waitFor(() => expect(must(scenes.getUnfinished())).toMatchObject({ name: 'Song', missing: 1 }), 10_000)
    // The cache must have gone back to what the desk really holds; had it kept the scene's value,
    // the setting would look as if it had arrived.
    expect(cache.get(key)).toBe(held)
    console.dropNothing()
    expect(must(await scenes.finish())).toBeGreaterThan(0)
    expect(console.getValue(`/${at}`)).toBe(song)
  },
)

test.concurrent('what somebody has only opened since a scene got lost is still turned down to its level', async (running) => {
  const { console, services } = await atDesk(running)
  const { cache, scenes } = services
  const id = await savedSong(services)
  console.surfaceSet('/ch/2/fdr', 6)
  console.surfaceSet('/ch/2/mute', 1)
  await vi.waitFor(() => expect([cache.get('ch.2/fader'), cache.get('ch.2/mute')]).toEqual([6, true]))
  await sleep(1500) // a scene opens nothing whose fader a hand is moving
  // Matches whatever is addressed to ch.2, so the fader (6, wanted 0) and the mute (on, wanted
  // off) both stay missing.
  for (const form of ['ch/2', 'ch.2']) console.dropNextWrites(form, 999)
  must(await scenes.recall({ id, confirmed: true }))
  await vi.waitFor(() => expect(must(scenes.getUnfinished())).toMatchObject({ missing: 2 }), 10_000)
  console.dropNothing()
  // Opening the strip by hand does what the scene wanted for the mute, so the count falls from 2
  // to 1. It must not release the fader as well, or the strip would stay open at 6.
  console.surfaceSet('/ch/2/mute', 0)
  await vi.waitFor(() => expect(must(scenes.getUnfinished())).toMatchObject({ missing: 1 }))
  expect(must(await scenes.finish())).toBe(1)
  expect(console.getValue('/ch/2/fdr')).toBe(0)
}, 30_000)

test.concurrent('a full reset that was cut short tells where 48V is still on, and leaves it on nowhere once it is finished', async (running) => {
  const { console, services } = await atDesk(running)
  const { cache, scenes } = services
  const inputs = ['/io/in/B/5/vph', '/io/in/LCL/3/vph'] // what the channel plays, and what the reset gives to it
  for (const input of inputs) console.silentSet(input, 1)
  console.surfaceSet('/ch/3/in/conn/grp', 'B')
  console.surfaceSet('/ch/3/in/conn/in', 5)
  console.surfaceSet('/ch/2/fdr', 0)
  // The 48V was switched on silently, so a true here shows that the services have read the newly
  // patched input B/5.
  await vi.waitFor(() => expect([cache.get('ch.3/preamp.phantom'), cache.get('ch.2/fader')]).toEqual([true, 0]))
  const blanked = scenes.blank({ keepRouting: false, confirmed: true })
  // The first fader at the bottom tells that the reset is under way. The console is silenced at
  // that moment, so part of it is lost and the answer has to be a failure.
  await vi.waitFor(() => expect(console.getValue('/ch/2/fdr')).toBe(-144), { interval: 1, timeout: 5000 })
  console.setPaused(true)
  expect((await blanked).ok).toBe(false)
  console.setPaused(false)
  // B/5 is no longer the input of a strip once the reset has patched ch.3, so it has to be named
  // by itself or nobody would find it.
  const isTold = () => expect(must(scenes.getUnfinished())?.effects?.unpowered).toContain('in.B.5')
  await vi.waitFor(isTold, 15_000)
  must(await scenes.finish())
  expect(inputs.map((input) => console.getValue(input))).toEqual([0, 0])
}, 45_000)

test.concurrent('what one desk has lost of a scene is neither offered at the other nor forgotten there', async (running) => {
  const { desk, readInFull, services } = await desksAtWork(running)
  const { cache, connection, scenes } = services
  const [foh, mons] = [await desk('FOH'), await desk('MONS')]
  const turnTo = async (console: WingEmulator) => {
    await connection.connect(addressOf(console))
    await readInFull()
  }
  await turnTo(foh)
  const id = await savedSong(services)
  foh.surfaceSet('/ch/2/fdr', -20)
  await vi.waitFor(() => expect(cache.get('ch.2/fader')).toBe(-20))
  for (const fader of ['ch.2.fdr', 'ch/2/fdr']) foh.dropNextWrites(fader, 99)
  must(await scenes.recall({ id, confirmed: true }))
  const isTold = () => expect(must(scenes.getUnfinished())).toMatchObject({ name: 'Song', missing: 1 })
  await vi.waitFor(isTold, 10_000)

  // Gives MONS the same level that differs from the scene, so that an entry of FOH would look
  // applicable here if the desks were mixed up.
  mons.silentSet('/ch/2/fdr', -20)
  await turnTo(mons)
  expect(must(scenes.getUnfinished())).toBeNull()
  expect(refusal(await scenes.finish())).toMatch('Nothing is left')
  // The same scene succeeds at MONS. That must not settle what FOH still lacks of it.
  must(await scenes.recall({ id, confirmed: true }))

  await turnTo(foh)
  // Called without retries: once the desk has been read in full, the entry has to be there.
  isTold()
  foh.dropNothing()
  expect(must(await scenes.finish())).toBe(1)
}, 45_000)

test.concurrent('48V that a scene has lost is no longer owed once another mix is on, which says so, or once the strip has another input', async (running) => {
  const { console, services } = await atDesk(running)
  const { cache, scenes } = services
  console.surfaceSet('/io/in/LCL/3/vph', 1)
  await vi.waitFor(() => expect(cache.get('ch.3/preamp.phantom')).toBe(true))
  const id = await savedSong(services)
  console.surfaceSet('/io/in/LCL/3/vph', 0)
  await vi.waitFor(() => expect(cache.get('ch.3/preamp.phantom')).toBe(false))
  for (const phantom of ['io.in.LCL.3.vph', 'io/in/LCL/3/vph']) console.dropNextWrites(phantom, 99)
  must(await scenes.recall({ id, confirmed: true }))
  const isTold = () => expect(must(scenes.getUnfinished())).toMatchObject({ missing: 1 })
  await vi.waitFor(isTold, 10_000)
  // Loading the mix section drops the debt, and its answer hands over what never arrived, so that
  // the 48V still off at ch.3 does not go unmentioned.
  const mix = must(await scenes.recall({ id, scope: { sections: ['mix'], strips: 'all' }, confirmed: true }))
  expect(mix.neverArrived).toMatchObject({ name: 'Song', missing: 1, effects: { powered: ['ch.3'] } })
  expect(must(scenes.getUnfinished())).toBeNull()
  // Runs into the same losses, as they are still in force, and so creates the debt anew for the
  // second case.
  must(await scenes.recall({ id, confirmed: true }))
  await vi.waitFor(isTold, 10_000)
  // With input 6 on the strip, the owed 48V would go to another microphone than the scene meant,
  // so it lapses.
  console.surfaceSet('/ch/3/in/conn/in', 6)
  await vi.waitFor(() => expect(must(scenes.getUnfinished())).toBeNull())
}, 30_000)

test.concurrent('a musician hears of a setting that no datagram of his scene has brought', async (running) => {
  const { console, services, signIn } = await atDesk(running)
  const id = await savedSong(services)
  signIn({ ...DRUMMER, grant: [...DRUMMER.grant, 'mix.pan'], scope: { ...DRUMMER.scope, strips: ['ch.2'] } })
  console.surfaceSet('/ch/2/fdr', -20)
  await vi.waitFor(() => expect(services.cache.get('ch.2/fader')).toBe(-20))
  for (const fader of ['ch.2.fdr', 'ch/2/fdr']) console.dropNextWrites(fader, 99)
  // For a musician the recall itself is refused when a setting is lost, whereas the full recalls
  // above succeed and leave the loss to getUnfinished.
  expect(refusal(await services.scenes.recall({ id, confirmed: true }))).toMatch(/One setting .* did not arrive/)
  console.dropNothing()
  expect(must(await services.scenes.recall({ id, confirmed: true })).changed).toBe(1)

  // What this console never takes would be missing each time.
  console.surfaceSet('/ch/2/pan', 50)
  await vi.waitFor(() => expect(services.cache.get('ch.2/pan')).toBe(50))
  console.refuse('/ch/2/pan')
  expect(refusal(await services.scenes.recall({ id, confirmed: true }))).toBeUndefined()
}, 30_000)

test.concurrent('a musician whose MUTE was lost right before the console went isn’t told that his scene is done', async (running) => {
  const { console, services, signIn } = await atDesk(running)
  const { cache, scenes } = services
  const put = async (isMuted: boolean) => {
    console.surfaceSet('/ch/2/mute', Number(isMuted))
    await vi.waitFor(() => expect(cache.get('ch.2/mute')).toBe(isMuted))
  }
  await put(true)
  const id = await savedSong(services)
  await put(false)
  signIn({ ...DRUMMER, grant: [...DRUMMER.grant, 'mix.mute'], scope: { ...DRUMMER.scope, strips: ['ch.2'] } })
  for (const mute of ['ch.2.mute', 'ch/2/mute']) console.dropNextWrites(mute, 99)
  const told = vi.fn()
  // Subscribed before the recall, so that the batch which takes the mute back cannot slip by.
  cache.onBatch(told)
  const recalled = scenes.recall({ id, confirmed: true })
  // The cache shows the mute before the console has it; its writes are all being dropped. This is
  // the moment at which a musician could believe that he is muted.
  await vi.waitFor(() => expect(cache.get('ch.2/mute')).toBe(true), { interval: 1 })
  // The silence begins shortly after the cache has changed and before the recall has made up for
  // the loss, so the answer must be a refusal and the cache must return to false.
  setTimeout(() => console.setPaused(true), 150)
  expect(refusal(await recalled)).toMatch(/^NOT_CONNECTED/)
  const changes = [{ key: 'ch.2/mute', value: false }]
  await vi.waitFor(() => expect(told).toHaveBeenCalledWith(expect.objectContaining({ origin: 'unconfirmed', changes })))
}, 30_000)

/**
 * Stores the whole desk with ch.2 at 0, the level that the tests then move away from. The scene is
 * saved without waiting for the console, so anything else a test wants in it has to be in the
 * cache before this call.
 */
async function savedSong({ params, scenes }: ConsoleServices): Promise<string> {
  must(params.set([{ key: 'ch.2/fader', value: 0 }], false))
  return must(await scenes.save({ name: 'Song', scope: FULL_SCENE_SCOPE })).id
}
