/*
 * Runs the joined services against emulated consoles and checks the moments when several things
 * happen at once: a change of desk during a recall, a scene loaded at the console, a MUTE that got
 * lost, a new model, a full reset. Each test gets its own desks from desksAtWork, connects, and
 * awaits readInFull before it sets or saves anything through the services. What a console holds is
 * read from the emulator, what the application believes from the cache. vi.waitFor bridges the
 * time until a value has arrived.
 */
import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { expect, test, vi } from 'vitest'
import type { WingEmulator } from '../../tools/wing-emulator/WingEmulator'
import type { ParamKey } from '../shared/domain/params'
import { FULL_SCENE_SCOPE } from '../shared/domain/scenes'
import { must, refusal } from './services/testing/answers'
import { addressOf, desksAtWork } from './testing/desksAtWork'

test('scenes stay with their desk, whatever else goes on', async (test) => {
  const work = await desksAtWork(test)
  const { cache, connection, params, scenes } = work.services
  // Different faders, -10 and -20, so that a value found later shows which desk it comes from.
  const [foh, mons] = [await work.desk('FOH', -10), await work.desk('MONS', -20)]
  const faderOf = (console: WingEmulator) => console.getValue('/ch/1/fdr')
  // Deliberately not awaited: the next connect overtakes it, and the desk chosen last has to win.
  void connection.connect(addressOf(mons))
  await connection.connect(addressOf(foh))
  await work.readInFull()
  const song = must(await scenes.save({ name: 'Song', scope: FULL_SCENE_SCOPE }))

  // Blanked during a recall: the backup holds what the recall has set.
  must(params.set([{ key: 'ch.1/fader', value: 3 }], false))
  // Not awaited either, so that the blanking starts in the middle of it. The fader was just set to
  // 3 and the scene holds -10: a backup of the state before the recall would bring back 3 and fail
  // the check below.
  const recalling = scenes.recall({ id: song.id, confirmed: true })
  const { backup } = must(await scenes.blank({ keepRouting: false, confirmed: true }))
  must(await recalling)
  // None of the backup's settings may be left out, although the desk has been blanked in the
  // meantime.
  expect(must(await scenes.recall({ id: backup.id, confirmed: true })).skipped).toBe(0)
  await vi.waitFor(() => expect([faderOf(foh), foh.getValue('/fx/1/mdl')]).toEqual([-10, 'HALL']), 15_000)

  // The engineer turns to the other desk during a recall, and somebody's finger is on a fader.
  params.beginTouch(['ch.1/fader'])
  // The scene holds -10. Any remnant of it that went out after the change of desk would show on
  // MONS, which stands at -20.
  const overtaken = scenes.recall({ id: song.id, confirmed: true })
  await connection.connect(addressOf(mons))
  // The finger went down while the first desk was connected, so this 3 must not move the second
  // one's fader.
  params.set([{ key: 'ch.1/fader', value: 3 }], true)
  await overtaken
  await work.readInFull()
  expect([faderOf(mons), cache.get('ch.1/fader')]).toEqual([-20, -20])

  // The disconnect follows right on the resync; the offline copy has to hold the desk's own -20
  // all the same.
  connection.resync('as after a sleep')
  await connection.disconnect()
  const copy = JSON.parse(await readFile(join(work.folder, 'cache', 'MONS.json'), 'utf8'))
  expect(copy.values['ch.1/fader']).toBe(-20)
}, 60_000)

test('a MUTE that a silent desk never got is told of before control moves to the other one', async (test) => {
  const work = await desksAtWork(test)
  const { cache, connection, params } = work.services
  const [foh, mons] = [await work.desk('FOH'), await work.desk('MONS')]
  await connection.connect(addressOf(foh))
  await work.readInFull()
  must(params.set([{ key: 'ch.1/mute', value: true }], false))
  await vi.waitFor(() => expect(foh.getValue('/ch/1/mute')).toBe(1))
  // Leaves the first MUTE time to be dealt with before the desk falls silent, so that the second
  // is the only one lost.
  await sleep(100)
  foh.setPaused(true)
  must(params.set([{ key: 'ch.2/mute', value: true }], false))
  await sleep(100)
  const told: unknown[] = []
  // Both listeners write into one list, which makes the order between states and values part of
  // the check.
  connection.onState(({ status }) => told.push(status))
  cache.onBatch(({ origin, changes, replace }) => told.push(replace ? 'other desk' : { origin, changes }))
  await connection.connect(addressOf(mons))
  // Reported as coming from the console: channel 2 goes back to false, as the desk never took the
  // true.
  const lost = { origin: 'console', changes: [{ key: 'ch.2/mute', value: false }] }
  // The loss has to be told before 'other desk', for by then the new console's values have
  // replaced the old ones. Whatever follows the first four entries is left open.
  expect(told.slice(0, 4)).toEqual(['disconnected', lost, 'connecting', 'other desk'])
}, 30_000)

test('a scene of the console that is loaded right after a recall here stays as it is', async (test) => {
  const work = await desksAtWork(test)
  const { cache, connection, library, scenes } = work.services
  const foh = await work.desk('FOH', -10)
  await connection.connect(addressOf(foh))
  await work.readInFull()
  const song = must(await scenes.save({ name: 'Song', scope: FULL_SCENE_SCOPE }))
  // Moves the fader away from the saved -10, so that the recall has something to change.
  foh.surfaceSet('/ch/1/fdr', 0)
  const recalling = scenes.recall({ id: song.id, confirmed: true })
  // Steps on while the recall is still under way, so two scenes compete for the same desk, and the
  // console's own has to win.
  must(await library.step('next', true))
  must(await recalling)
  await vi.waitFor(() => expect(library.getState()).toMatchObject({ activeIndex: 1 }), 15_000)
  // The -6 belongs to the console's scene: -10 would mean that the recall came through afterwards,
  // 0 that neither did.
  expect([foh.getValue('/ch/1/fdr'), foh.getValue('/ch/1/name')]).toEqual([-6, 'Soundcheck Kick'])
  expect([cache.get('ch.1/fader'), cache.get('ch.1/name')]).toEqual([-6, 'Soundcheck Kick'])
}, 60_000)

test('a show that is opened at the desk loads nothing: what is on stays known, and that the place in the show is lost', async (test) => {
  const work = await desksAtWork(test)
  const { connection, library, scenes } = work.services
  const foh = await work.desk('FOH')
  await connection.connect(addressOf(foh))
  await work.readInFull()
  // Opens a show at the desk, waits until the library has noticed, and returns what it then knows
  // of the scene that is on.
  const open = async (show: string) => {
    await sleep(200) // right after a reading it would pass for an answer that comes twice
    foh.setShow({ name: show, scenes: ['Preset', 'Storm'] })
    await vi.waitFor(() => expect(library.getState().show).toBe(show))
    const { localScene, placeLost } = library.getState()
    return { on: localScene?.name, placeLost }
  }
  expect(await open('TOUR')).toEqual({ on: undefined, placeLost: undefined }) // before the first cue
  const song = must(await scenes.save({ name: 'Song', scope: FULL_SCENE_SCOPE }))
  must(await scenes.recall({ id: song.id, confirmed: true }))
  // The recalled scene is kept by the application and not by the show, so another show changes
  // nothing about it.
  expect(await open('HOUSE')).toEqual({ on: 'Song', placeLost: undefined })
  must(await library.recall(2, true))
  await vi.waitFor(() => expect(library.getState().activeIndex).toBe(2))
  // Now the scene that is on came from the show itself. With the show gone its place in the list
  // means nothing, and the reason is given as 'show'.
  expect(await open('TOUR')).toEqual({ on: undefined, placeLost: 'show' })
}, 60_000)

test('a scene that is saved right after another model was loaded holds the settings of the new one', async (test) => {
  const work = await desksAtWork(test)
  const { cache, connection, params, scenes } = work.services
  await connection.connect(addressOf(await work.desk('FOH')))
  await work.readInFull()
  must(params.set([{ key: 'fx.1/model', value: 'PLATE' }], false))
  // Saved without waiting for the desk to settle on the new model: that is the moment at which the
  // old model's settings could slip in.
  const { id } = must(await scenes.save({ name: 'Song', scope: { sections: ['fx'], strips: 'all' } }))
  const saved = JSON.parse(await readFile(join(work.folder, 'scenes', `${id}.json`), 'utf8')).values
  await connection.driver?.settled()
  const shown = Object.entries(cache.snapshot()).filter(([key]) => connection.driver?.hasParam(key as ParamKey))
  // Works in both directions. A saved key must have the value that is shown, and a shown parameter
  // of fx.1 must be in the file; without the second condition, one that the scene left out would
  // go unnoticed.
  expect(saved).toEqual(Object.fromEntries(shown.filter(([key]) => key in saved || key.startsWith('fx.1/param.'))))
  // A DCA has no preamp, so this choice comes to nothing and is refused instead of leaving an
  // empty scene behind.
  expect(refusal(await scenes.save({ name: 'None', scope: { sections: ['preamp'], strips: ['dca.1'] } }))).toBe(
    'VALIDATION Nothing to save: the chosen strips have none of the chosen settings',
  )
}, 20_000)

test('a full reset is undone whole, with the spare microphone that no strip played', async (test) => {
  const work = await desksAtWork(test)
  const { connection, scenes } = work.services
  const foh = await work.desk('FOH')
  const spare = () => [foh.getValue('/io/in/LCL/2/g'), foh.getValue('/io/in/LCL/2/vph')]
  // Channel 2 is moved to another input group, which leaves local input 2 without a strip. Set
  // before connecting, so the application learns of it by reading the desk.
  foh.silentSet('/ch/2/in/conn/grp', 'A')
  foh.silentSet('/io/in/LCL/2/g', 36)
  foh.silentSet('/io/in/LCL/2/vph', 1)
  await connection.connect(addressOf(foh))
  await work.readInFull()
  const { backup } = must(await scenes.blank({ keepRouting: false, confirmed: true }))
  // Gain and phantom power are both down to 0 now, so the 36 and the 1 expected at the end can
  // come from the backup alone.
  await vi.waitFor(() => expect(spare()).toEqual([0, 0]), 15_000)
  // Connects and reads again, so that the undo takes place in a session other than the one that
  // made the backup.
  await connection.connect(addressOf(foh))
  await work.readInFull()
  expect(must(await scenes.recall({ id: backup.id, confirmed: true })).skipped).toBe(0)
  await vi.waitFor(() => expect([...spare(), foh.getValue('/ch/2/in/conn/grp')]).toEqual([36, 1, 'A']), 15_000)
}, 60_000)
