import { expect, test } from 'vitest'
import type { ConnectionState } from '../../shared/domain/connection'
import { type ConsoleLibraryState, EMPTY_CONSOLE_LIBRARY } from '../../shared/domain/consoleLibrary'
import { FULL_SCENE_SCOPE, SCENE_SECTIONS, type SceneSummary } from '../../shared/domain/scenes'
import { fail, ok } from '../../shared/ipc/results'
import { ADMIN_POLICY, type PermissionPolicy } from '../../shared/permissions/permissions'
import { must } from '../services/testing/answers'
import { type ActionKind, type AiActions, planAction } from './actions'

/**
 * Months count from zero, so 10 is November. The date is built in local time, which lets the texts
 * expected below read 15:40 in whatever time zone the tests run.
 */
const savedAt = new Date(2026, 10, 18, 15, 40).getTime()
/**
 * Scenes made here share one updatedAt, so a test can play a later edit by returning the same id
 * with a higher number.
 */
const scene = (id: string, name: string): SceneSummary => {
  return { id, name, source: 'local', createdAt: 0, updatedAt: savedAt, scope: FULL_SCENE_SCOPE }
}
/** Holds one microphone of the other desk. */
const PASTOR: SceneSummary = {
  ...scene('d', 'Pastor'),
  scope: { sections: ['mix'], strips: ['ch.1'] },
  consoleSerial: 'M2',
}
/**
 * Two names differ only in case: asking for "Encore" by name is ambiguous, while the ids b and c
 * still tell them apart.
 */
const SCENES = [scene('a', 'Opener'), scene('b', 'Encore'), scene('c', 'encore'), PASTOR]
/**
 * Index 2 is active, which is why the cards expect "now Outro". It is also the last entry, so no
 * named scene follows it.
 */
const SHOW: ConsoleLibraryState = {
  ...EMPTY_CONSOLE_LIBRARY,
  supported: true,
  showOpen: true,
  show: 'Tour',
  scenes: [
    { index: 1, name: 'FOH WVZ' },
    { index: 2, name: 'Outro' },
  ],
  activeIndex: 2,
}

/** Services that do everything and write down what they were asked for. */
function services({ library = SHOW, linked = 'connected' as ConnectionState['status'] } = {}) {
  // Belongs to one call of services(), so a test sees only the calls made through the object it
  // holds.
  const asked: unknown[][] = []
  // Wraps the services that change something. The reading ones below don't use it, so looking
  // things up while planning leaves the record empty.
  const does =
    (name: string, value: unknown) =>
    async (...args: unknown[]) => {
      asked.push([name, ...args])
      return ok(value)
    }
  // The cast hides that only some methods exist here. If planAction starts using another one, it
  // fails when the test runs, not when types are checked.
  const actions = {
    scenes: {
      list: async () => ok(SCENES),
      save: does('save', { name: 'Opener', paramCount: 0 }),
      recall: does('recall', { changed: 12, skipped: 3 }),
      rename: does('rename', { name: 'Start' }),
      delete: does('delete', undefined),
      blank: does('blank', { changed: 900, backup: { name: 'Before blank' } }),
    },
    library: {
      getState: () => library,
      refresh: async () => library,
      recall: does('load', SHOW),
      stepAndRead: does('step', SHOW),
    },
    linked: {
      // The serial M2 is also the one on the Pastor scene, and serial() below answers A1. That
      // difference is what makes the card say "at MONS, the other desk".
      getState: () => ({
        settings: { primaryLabel: 'FOH', label: 'MONS', target: { host: '10.0.0.3', port: 1 }, autoConnect: true },
        connection: { status: linked, identity: { name: 'Rack', serial: 'M2' } },
      }),
    },
    serial: () => 'A1',
  } as unknown as AiActions
  return { actions, asked }
}

/**
 * Defaults are evaluated on each call, so leaving out the services gives a fresh set. A test that
 * inspects the record has to pass its own.
 */
const plan = (kind: ActionKind, input: object, given = services(), policy = ADMIN_POLICY, caller = 'renderer') =>
  planAction(kind, input as Record<string, unknown>, { caller, policy }, given.actions)

const everything = { sections: SCENE_SECTIONS, strips: 'all' }

// The button column ends in "!" when the plan is destructive. Several rows pin lenient reading:
// "opener" finds "Opener" and overwrites id a, an empty section list means everything, the unknown
// section "x" is dropped, and "yes" for keep_routing counts as false.
test.each<[ActionKind, object, shown: string, button: string, asked: unknown[], told: string]>([
  [
    'save_scene',
    { name: 'opener', sections: [] },
    'replaces the one saved 18 Nov 2026, 15:40 → opener',
    'Replace scene!',
    ['save', { name: 'opener', scope: everything, id: 'a', overwrite: true }],
    'Saved “Opener” on this computer.',
  ],
  [
    'save_scene',
    { name: 'New', notes: ' loud ', sections: ['routing', 'mix', 'x'] },
    'new → New',
    'Save scene',
    ['save', { name: 'New', notes: 'loud', scope: { sections: ['routing', 'mix'], strips: 'all' } }],
    'Saved “Opener” on this computer.',
  ],
  [
    'save_scene',
    { name: 'pastor' },
    'replaces the one saved 18 Nov 2026, 15:40 at MONS, the other desk → pastor',
    'Replace scene!',
    ['save', { name: 'pastor', scope: { ...everything, strips: ['ch.1'] }, id: 'd', overwrite: true }],
    'Saved “Opener” on this computer.',
  ],
  [
    'recall_scene',
    { scene: 'OPENER' },
    'the console as it is now → Opener',
    'Recall scene!',
    ['recall', { id: 'a', confirmed: true }],
    'Recalled “Opener”: 12 settings changed, 3 left alone.',
  ],
  [
    'recall_scene',
    { scene: 'b', sections: ['eq'] },
    'the console as it is now → Encore',
    'Recall scene!',
    ['recall', { id: 'b', confirmed: true, scope: { sections: ['eq'], strips: 'all' } }],
    'Recalled “Encore”: 12 settings changed, 3 left alone.',
  ],
  [
    'rename_scene',
    { scene: 'a', name: 'Start' },
    'Opener → Start',
    'Rename scene',
    ['rename', 'a', 'Start'],
    '“Opener” is now “Start”.',
  ],
  [
    'delete_scene',
    { scene: 'a' },
    'Opener → deleted for good',
    'Delete scene!',
    ['delete', 'a', true],
    'Deleted “Opener”.',
  ],
  [
    'load_console_scene',
    { scene: 'foh wvz' },
    'now Outro → 1 FOH WVZ',
    'Load scene!',
    ['load', 1, true, 'FOH WVZ', 'Tour'],
    'Loaded “FOH WVZ” on the console.',
  ],
  [
    'console_next_scene',
    {},
    'now Outro → the next scene',
    'Next scene!',
    ['step', 'next', true],
    'The console is on “Outro”.',
  ],
  [
    'blank_console',
    { keep_routing: 'yes' },
    'the console as it is now → defaults, routing included',
    'Blank console!',
    ['blank', { keepRouting: false, confirmed: true }],
    'Console blanked (900 settings). How it was is saved as the scene “Before blank”: recall that to go back.',
  ],
])('%s %o', async (kind, input, shown, button, asked, told) => {
  const given = services()
  const planned = await plan(kind, input, given)
  if (typeof planned === 'string') throw new Error(planned)
  const [row] = planned.rows
  expect(`${row?.from} → ${row?.to}`).toBe(shown)
  expect(planned.button + (planned.isDestructive ? '!' : '')).toBe(button)
  // Planning alone must change nothing; the service is called only once run is.
  expect(given.asked).toEqual([])
  expect(must(await planned.run())).toMatchObject({ message: told })
  // The extra brackets demand exactly one recorded call, with exactly these arguments.
  expect(given.asked).toEqual([asked])
})

test.each([
  ['4', '5 4'],
  ['4. 3', '4 3'],
  ['2', '2 Duel'],
  ['duel', 'more than one console scene is called "duel": use its number and name, as in "2. Duel"'],
  ['3. duel', '3 Duel'],
])('asked for "%s" of a show with an inserted cue, the assistant offers %s', async (scene, offered) => {
  // Indexes start at 1, so the scene named "3" sits at 4 and the one named "4" at 5. Asking for
  // "4" therefore gives "5 4", the name winning over the number, while "2" matches no name and
  // falls back to index 2.
  const scenes = ['1', 'Duel', 'Duel', '3', '4'].map((name, at) => ({ index: at + 1, name }))
  const planned = await plan('load_console_scene', { scene }, services({ library: { ...SHOW, scenes } }))
  expect(typeof planned === 'string' ? planned : planned.rows[0]?.to).toBe(offered)
})

test('a card for the next scene names it, and the song of this computer that it replaces', async () => {
  // With index 1 active, index 2 "Outro" comes next and can be named in a second row. The local
  // scene adds the third.
  const localScene = { id: 'a', name: 'Opener', at: 1 }
  const planned = await plan('console_next_scene', {}, services({ library: { ...SHOW, activeIndex: 1, localScene } }))
  if (typeof planned === 'string') throw new Error(planned)
  expect(planned.rows.map(({ to }) => to)).toEqual(['the next scene', '2 Outro', 'Opener, a scene of this computer'])
})

test('a card for the next scene does nothing once the desk has opened another show', async () => {
  const given = services()
  const planned = await plan('console_next_scene', {}, given)
  if (typeof planned === 'string') throw new Error(planned)
  // Replaced only after planning. getState still answers with the old show, so the conflict can be
  // noticed only if run refreshes the library first.
  given.actions.library.refresh = async () => ({ ...SHOW, show: 'Gala' })
  expect(await planned.run()).toMatchObject({ error: { code: 'CONFLICT' } })
  expect(given.asked).toEqual([])
})

test.each<[ActionKind, object]>([
  ['save_scene', { name: 'Opener' }],
  ['delete_scene', { scene: 'Opener' }],
  ['recall_scene', { scene: 'Opener' }],
  ['rename_scene', { scene: 'Opener', name: 'Start' }],
])('a card for %s does nothing once somebody has changed the scene', async (kind, input) => {
  const given = services()
  const planned = await plan(kind, input, given)
  if (typeof planned === 'string') throw new Error(planned)
  // Id and name stay the same and only updatedAt is one millisecond later, so comparing names
  // would not be enough to stop the run.
  given.actions.scenes.list = async () => ok([{ ...scene('a', 'Opener'), updatedAt: savedAt + 1 }])
  expect(await planned.run()).toMatchObject({ error: { code: 'CONFLICT' } })
  expect(given.asked).toEqual([])
})

test.each(['delete_scene', 'recall_scene'] as const)(
  'a card for %s says which of two scenes with one name it means',
  async (kind) => {
    const told = async (id: string) => {
      const planned = await plan(kind, { scene: id })
      // A refused plan gives false here, which matches neither expected value, so it can't pass
      // for a missing row.
      return typeof planned !== 'string' && planned.rows.find(({ key }) => key === 'which')?.to
    }
    // "Encore" has a namesake and gets the extra row; "Opener" has none, so undefined is expected.
    expect([await told('b'), await told('a')]).toEqual(['changed 18 Nov 2026, 15:40', undefined])
  },
)

test('the window switches the desks itself', async () => {
  const planned = await plan('switch_desks', {})
  if (typeof planned === 'string') throw new Error(planned)
  expect(planned.rows).toMatchObject([{ from: 'FOH', to: 'MONS (Rack)' }])
  expect(must(await planned.run())).toEqual({ message: 'Switching control to MONS.', client: 'swapDesks' })
})

const noShow = services({ library: { ...SHOW, showOpen: false } })
const lostDesk = services({ linked: 'reconnecting' })
const MUSICIAN: PermissionPolicy = { ...ADMIN_POLICY, role: 'musician' }
const NO_SAVING: PermissionPolicy = { ...ADMIN_POLICY, deny: ['scenes.manage'] }

// Trailing columns may be left out, and plan then uses its defaults. In the tablet row the other
// desk is unreachable too, so it also pins that the caller is checked before the connection. The
// name of 65 characters is one over the limit.
test.each<[ActionKind, object, reason: string, ReturnType<typeof services>?, PermissionPolicy?, string?]>([
  ['save_scene', {}, 'a scene needs a name'],
  ['save_scene', { name: 'x'.repeat(65) }, 'a scene name is at most 64 characters'],
  ['save_scene', { name: 'New' }, 'the signed-in user may not save scenes', services(), MUSICIAN],
  ['recall_scene', {}, 'say which scene'],
  ['recall_scene', { scene: 'Encore' }, 'more than one scene is called "Encore": use its id (see list_scenes)'],
  ['delete_scene', { scene: 'Third' }, 'no scene called "Third" is saved on this computer (see list_scenes)'],
  ['rename_scene', { scene: 'a' }, 'give the new name (at most 64 characters)'],
  ['load_console_scene', { scene: '3' }, 'the console’s show has no scene "3" (see list_scenes)'],
  ['console_next_scene', {}, 'no show is open on the console', noShow],
  ['switch_desks', {}, 'MONS isn’t connected, so control can’t move to it', lostDesk],
  [
    'switch_desks',
    {},
    'switching desks is done on the computer running Corvane, not from a tablet',
    lostDesk,
    MUSICIAN,
    'tablet A',
  ],
  ['blank_console', {}, 'the signed-in user may not blank the console', services(), NO_SAVING],
])('%s %o is refused: %s', async (kind, input, reason, given, policy, caller) => {
  expect(await plan(kind, input, given, policy, caller)).toBe(reason)
})

test('a scene list that can’t be read stops the plan', async () => {
  const { actions } = services()
  actions.scenes.list = async () => fail('IO', 'The disk is gone')
  // The service's own message comes back unchanged as the reason for refusing.
  expect(await plan('save_scene', { name: 'New' }, { actions, asked: [] })).toBe('The disk is gone')
})
