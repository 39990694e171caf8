/*
 * Calls the reading tools through createTools, with fixed console values and hand-made actions,
 * and compares what the assistant is told. One table drives it all: tool, input, and either the
 * exact text or a pattern where the output is long. The proposals object is empty, so the two
 * propose tools can't be called here.
 */
import { expect, test } from 'vitest'
import type { LinkedDeskState } from '../../shared/domain/linkedDesk'
import type { ParamKey, ParamValues } from '../../shared/domain/params'
import { ok } from '../../shared/ipc/results'
import { ADMIN_POLICY } from '../../shared/permissions/permissions'
import { WING_DEFAULT_TOPOLOGY } from '../protocol/wing/topology'
import type { AiActions } from './actions'
import type { Asking, Proposals } from './Proposals'
import { createTools } from './tools'

/**
 * Channel 1 has quotes in its name to be escaped, channel 2 has no source, and channel 3 is linked
 * and plays its alt source: its own name, Pastor, must not show, but Guest.
 */
const VALUES: ParamValues = {
  'ch.1/name': 'Kick "in"',
  'ch.1/input.source.group': 'LCL',
  'ch.1/input.source.index': 1,
  'ch.2/input.source.group': 'OFF',
  ...{ 'ch.3/input.source.group': 'LCL', 'ch.3/input.source.index': 3, 'ch.3/input.altSource.on': 1 },
  ...{ 'ch.3/input.altSource.group': 'A', 'ch.3/input.altSource.index': 13 },
  ...{ 'ch.3/name': 'Pastor', 'ch.3/link': 1, 'ch.3/shown.name': 'Guest', 'in.LCL.3/name': 'Guest' },
}
const desk = { label: 'MONS', primaryLabel: 'FOH', autoConnect: true, target: { host: '10.0.0.3', port: 1 } }
const linked: LinkedDeskState = { settings: desk, connection: { status: 'reconnecting' } }
/**
 * Months count from 0, so 10 is November. Local time, as the formatter also uses, keeps the
 * expected text the same in every time zone.
 */
const scene = { id: 'a', name: 'Opener', updatedAt: new Date(2026, 10, 18, 15, 40).getTime(), paramCount: 12 }
/**
 * A list of 64 such lines takes 1,794 characters, so nine run past the limit of 12,000. The
 * expected pattern is 39 fixed characters and 11,961 more: exactly the limit.
 */
const lines = Array.from({ length: 64 }, () => ({ name: 'Sixteen letters.', phantom: true }))

const actions = {
  scenes: {
    // One scene from each source; only the local one may be listed.
    list: async () =>
      ok([
        { ...scene, source: 'local', notes: 'loud' },
        { ...scene, source: 'console' },
      ]),
  },
  library: {
    getState: () => ({
      supported: true,
      showOpen: true,
      show: 'Tour',
      scenes: [{ index: 1, name: 'Intro' }],
      activeIndex: 1,
    }),
  },
  patchLists: { list: async () => ok(Array.from({ length: 9 }, () => ({ name: 'Festival', lines }))) },
  linked: { getState: () => linked },
  status: () => ['Console: idle'],
} as unknown as AiActions

/**
 * With nothing but channels visible, asking for buses has to be refused.
 */
const policy = { ...ADMIN_POLICY, scope: { ...ADMIN_POLICY.scope, visibleKinds: ['ch' as const] } }
const topology = { ...WING_DEFAULT_TOPOLOGY, strips: { ...WING_DEFAULT_TOPOLOGY.strips, ch: 3 } }
const run = createTools(
  { value: (key) => VALUES[key], policy: () => policy, topology: () => topology, actions },
  {} as Proposals,
)
/**
 * One fader more than find_params lists, hence "1 more" at the end. None has a value, so they read
 * as unknown.
 */
const keys = [...Array.from({ length: 301 }, (_, at): ParamKey => `ch.${at + 1}/fader`), 'ch.3/name' as const]
const asking: Asking = {
  caller: 'renderer',
  serial: 'S1',
  scenesLoaded: 0,
  descriptors: keys.map((key) => ({ key, type: 'float', syncPriority: 0, snapshot: true })),
}

// The constructor row checks that a name inherited from Object.prototype is no tool.
test.each([
  [
    'list_strips',
    { kind: 'ch' },
    'ch.1 "Kick \\"in\\"" source LCL 1\nch.2 ""\nch.3 "Guest" source LCL 3, not heard now: it plays its alt source A 13',
  ],
  ['list_strips', { kind: 'bus' }, 'The signed-in user can’t see bus strips.'],
  [
    'find_params',
    { pattern: '*/fader' },
    /^ch\.1\/fader = \(unknown\)\n.*\nch\.300\/.*\n… 1 more: narrow the pattern$/s,
  ],
  ['find_params', { pattern: 'ch.*/name' }, 'ch.3/name = "Guest"'],
  [
    'list_scenes',
    {},
    'Scenes on this computer:\n  "Opener" (id a), saved 18 Nov 2026, 15:40, 12 settings, note: loud\nConsole show "Tour" (scenes can be loaded, not saved, from here):\n  1 "Intro" (loaded)',
  ],
  ['app_status', {}, 'Console: idle\nLinked desk "MONS" (10.0.0.3): reconnecting; this desk is labelled "FOH"'],
  ['list_patch_lists', {}, /^"Festival":\n {2}1 "Sixteen letters." 48V\n.{11961}$/s],
  ['constructor', {}, 'Unknown tool constructor'],
])('%s %o', async (name, input, told) => {
  const { text } = await run(name, input, asking)
  expect(text).toEqual(typeof told === 'string' ? told : expect.stringMatching(told))
})
