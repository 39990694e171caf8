import { expect, test } from 'vitest'
import type { ParamKey, ParamValues } from '../../shared/domain/params'
import type { AiProposal } from '../../shared/ipc/records'
import { ok } from '../../shared/ipc/results'
import { ADMIN_POLICY, type PermissionPolicy } from '../../shared/permissions/permissions'
import { must, refusal } from '../services/testing/answers'
import type { AiActions } from './actions'
import { assistantAtDesk } from './testing/assistantAtDesk'
import { calls, says } from './testing/FakeClaude'
import { valuesBefore } from './valuesBefore'

const DESK = {
  'ch.1/fader': 0,
  'ch.1/name': 'Kick',
  'ch.1/link': true,
  'ch.1/shown.name': 'Local 4',
  'in.LCL.4/name': 'Local 4',
  'ch.2/fader': 0,
  'bus.1/fader': 0,
  'sys/clock.rate': 48,
  'ch.1/input.source.group': 'LCL',
  'ch.1/input.source.index': 4,
  'ch.1/preamp.gain': 20,
  'ch.2/input.source.group': 'A',
  'ch.2/input.source.index': 9,
  'ch.2/preamp.gain': 20,
  'ch.1/insert.pre.slot': 'NONE',
  'ch.2/insert.pre.slot': 'NONE',
} as const

const MUSICIAN: PermissionPolicy = { ...ADMIN_POLICY, role: 'musician' }
const BUSES_ONLY: PermissionPolicy = { ...ADMIN_POLICY, scope: { ...ADMIN_POLICY.scope, visibleKinds: ['bus'] } }

type Desk = ReturnType<typeof assistantAtDesk>

/** What the assistant is told in return, and what the engineer is shown. */
async function propose(desk: Desk, changes: [key: string, value: string][], caller = 'renderer') {
  const entries = changes.map(([key, value]) => ({ key, value }))
  desk.claude.answers.push(calls(['propose_changes', { summary: '', changes: entries }]), says('Look.'))
  const { proposal } = must(await desk.ai.ask(caller, 'c', 'please'))
  return { proposal: proposal as AiProposal, told: desk.claude.toolResults[0]?.content as string }
}

const MANY = Array.from({ length: 30 }, (_, at): [string, string] => [`ch.9/${at}`, '1'])

test.each<[string, PermissionPolicy, [string, string][], string | RegExp]>([
  ['nothing', ADMIN_POLICY, [], 'No changes given.'],
  [
    'a key that isn’t there',
    ADMIN_POLICY,
    [
      ['ch.1/fader', '3'],
      ['ch.3/fader', '3'],
    ],
    /^Not proposed.*\nch.3\/fader: no such parameter$/,
  ],
  ['a read-only one', ADMIN_POLICY, [['sys/clock.rate', '44']], /\nsys\/clock.rate: read-only$/],
  ['a value outside its range', ADMIN_POLICY, [['ch.1/fader', '99']], /\nch.1\/fader: 99 is outside -3..60$/],
  ['a musician’s', MUSICIAN, [['ch.1/fader', '3']], /\nch.1\/fader: the signed-in user may not change this$/],
  ['one that the user doesn’t see', BUSES_ONLY, [['ch.1/fader', '3']], /\nch.1\/fader: no such parameter$/],
  [
    'an input that the new group doesn’t have',
    ADMIN_POLICY,
    [['ch.2/input.source.group', 'LCL']],
    /\nch.2\/input.source.index: 9 is outside 1..8, all that LCL has$/,
  ],
  [
    'an effect slot that isn’t there',
    ADMIN_POLICY,
    [['ch.1/insert.pre.slot', 'FX17']],
    /\nch.1\/insert.pre.slot: "FX17" is not one of NONE, FX1 to FX16$/,
  ],
  [
    'two gains for the input that two strips will play',
    ADMIN_POLICY,
    [
      ['ch.1/preamp.gain', '10'],
      ['ch.2/input.source.group', 'LCL'],
      ['ch.2/input.source.index', '4'],
      ['ch.2/preamp.gain', '45'],
    ],
    /\nch.2\/preamp.gain: ch.1\/preamp.gain sets in.LCL.4\/preamp.gain already, and there is only one$/,
  ],
  [
    'two names for one input',
    ADMIN_POLICY,
    [
      ['ch.1/name', 'Vox'],
      ['in.LCL.4/name', 'Sax'],
    ],
    /\nin.LCL.4\/name: ch.1\/name sets in.LCL.4\/name already, and there is only one$/,
  ],
  [
    'a linked strip’s name by somebody who may not name inputs',
    { ...ADMIN_POLICY, deny: ['routing.edit'] },
    [['ch.1/name', 'Vox']],
    /\nch.1\/name: the strip is linked and shows its input’s, which the signed-in user may not change$/,
  ],
  [
    'one effect on two strips',
    ADMIN_POLICY,
    [
      ['ch.1/insert.pre.slot', 'FX1'],
      ['ch.2/insert.pre.slot', 'FX1'],
    ],
    /\nch.2\/insert.pre.slot: ch.1\/insert.pre.slot sets FX1 already, and there is only one$/,
  ],
  ['30 wrong ones', ADMIN_POLICY, MANY, /\nch.9\/24: no such parameter\n… and 5 more$/],
  ['2001', ADMIN_POLICY, Array(2001).fill(['ch.1/fader', '1']), 'Too many changes (2001); at most 2000 at once.'],
])('%s: the assistant is told why, and nobody is shown anything', async (_, policy, changes, reason) => {
  const desk = Object.assign(assistantAtDesk(DESK), { policy })
  const { proposal, told } = await propose(desk, changes)
  expect(told).toEqual(typeof reason === 'string' ? reason : expect.stringMatching(reason))
  expect(proposal).toBeUndefined()
})

test('the last value of a key counts, and a name may be emptied', async () => {
  const desk = assistantAtDesk(DESK)
  const { proposal, told } = await propose(desk, [
    ['ch.2/fader', '5'],
    ['ch.1/name', ''],
    ['ch.2/fader', '0'],
  ])
  expect(proposal).toMatchObject({ summary: '2 changes', total: 2, rows: [{ to: '' }, { from: '0', to: '0' }] })
  expect(told).toContain('(2 changes, 1 already at that value)')
})

test('a linked strip is named at its input, whose name it shows, and an undo brings that back', async () => {
  const desk = assistantAtDesk(DESK)
  const { id, rows } = (await propose(desk, [['ch.1/name', 'Vox']])).proposal
  expect(rows).toEqual([{ key: 'in.LCL.4/name', label: 'CH 1 · Local 4 · name', from: 'Local 4', to: 'Vox' }])
  must(await desk.ai.apply('renderer', id))
  expect(Object.fromEntries(desk.held)).toEqual({ ...DESK, 'in.LCL.4/name': 'Vox' })
  must(await desk.ai.undo('renderer', id))
  expect(Object.fromEntries(desk.held)).toEqual(DESK)

  const unlinked = await propose(desk, [
    ['ch.1/name', 'Vox'],
    ['ch.1/link', 'false'],
  ])
  expect(unlinked.proposal.rows).toMatchObject([{ key: 'ch.1/link' }, { key: 'ch.1/name' }])
})

const EXPIRED = 'NOT_FOUND That proposal has expired: ask again'

test('a proposal is for its caller and its desk, and only the ten newest are kept, beside those to undo', async () => {
  const desk = assistantAtDesk(DESK)
  const applied = (await propose(desk, [['ch.2/fader', '3']])).proposal.id
  must(await desk.ai.apply('renderer', applied))
  const ids: string[] = []
  for (let n = 0; n < 11; n++) ids.push((await propose(desk, [['ch.1/fader', `${n}`]])).proposal.id)
  const [oldest = '', second = '', third = ''] = ids
  expect(must(await desk.ai.ask('renderer', 'c', 'thanks')).kept).toEqual([applied, ...ids.slice(1)])
  must(await desk.ai.undo('renderer', applied))
  await propose(desk, [['ch.1/fader', '1']], 'tablet A')
  expect(refusal(await desk.ai.apply('renderer', oldest))).toBe(EXPIRED)
  expect(refusal(await desk.ai.apply('tablet A', second))).toBe(EXPIRED)
  must(await desk.ai.apply('renderer', second))

  desk.serial = 'MONITORS'
  expect(refusal(await desk.ai.apply('renderer', third))).toBe(EXPIRED)
  expect(refusal(await desk.ai.undo('renderer', second))).toBe('NOT_FOUND Nothing to undo')
  desk.serial = undefined
  expect(refusal(await desk.ai.apply('renderer', third))).toBe('NOT_CONNECTED No console connected')
  desk.serial = 'FOH'
  must(await desk.ai.undo('renderer', second))
  must(await desk.ai.apply('renderer', third))
})

test('a desk that is taken over while the assistant still thinks gets nothing meant for the last one', async () => {
  const desk = assistantAtDesk(DESK)
  const proposed = propose(desk, [['ch.1/fader', '3']])
  desk.serial = 'MONITORS'
  expect(refusal(await desk.ai.apply('renderer', (await proposed).proposal.id))).toBe(EXPIRED)
})

test('a proposal, and its undo, are for the scene that they were made in', async () => {
  const desk = assistantAtDesk(DESK)
  const applied = (await propose(desk, [['ch.1/fader', '3']])).proposal.id
  const waiting = (await propose(desk, [['ch.2/fader', '3']])).proposal.id
  must(await desk.ai.apply('renderer', applied))
  desk.scenesLoaded++
  expect(refusal(await desk.ai.apply('renderer', waiting))).toMatch(/^CONFLICT A scene was loaded since/)
  expect(refusal(await desk.ai.undo('renderer', applied))).toMatch(/^CONFLICT A scene was loaded since/)
  expect(desk.held.get('ch.1/fader')).toBe(3)
})

test.each([
  ['what was to get quieter would get louder', '-2', -3, -1],
  ['a microphone that somebody has closed would open again', '3', -144, -0.3],
])('refused after a hand at the desk: %s', async (_, wanted, leapt, touched) => {
  const desk = assistantAtDesk(DESK)
  const { id } = (await propose(desk, [['ch.1/fader', wanted]])).proposal
  desk.held.set('ch.1/fader', leapt)
  expect(refusal(await desk.ai.apply('renderer', id))).toMatch(/^CONFLICT Somebody has changed/)
  desk.held.set('ch.1/fader', touched)
  must(await desk.ai.apply('renderer', id))
  expect(desk.held.get('ch.1/fader')).toBe(Number(wanted))
})

test('an undo leaves alone what somebody has set since', async () => {
  const desk = assistantAtDesk({ ...DESK, 'ch.1/dyn.model': 'LA', 'ch.1/dyn.param.peak': 7 })
  const { id } = (
    await propose(desk, [
      ['ch.1/fader', '5'],
      ['ch.2/fader', '5'],
      ['ch.1/dyn.model', '76'],
    ])
  ).proposal
  must(await desk.ai.apply('renderer', id))
  const byHand: ParamValues = { 'ch.1/fader': -2, 'ch.1/dyn.model': 'SSL', 'ch.1/dyn.param.peak': 3 }
  for (const [key, value] of Object.entries(byHand)) desk.held.set(key as ParamKey, value)
  expect(must(await desk.ai.undo('renderer', id))).toEqual({ applied: 1, kept: 3 })
  expect(Object.fromEntries(desk.held)).toMatchObject({ ...byHand, 'ch.2/fader': 0 })
})

test('an undo opens no microphone that somebody has muted again, but one that only the assistant has', async () => {
  const desk = assistantAtDesk({ 'ch.1/mute': false, 'ch.2/mute': false })
  const apply = async (changes: [string, string][]) => {
    const { id } = (await propose(desk, changes)).proposal
    must(await desk.ai.apply('renderer', id))
    return id
  }
  const muted = await apply([
    ['ch.1/mute', 'on'],
    ['ch.2/mute', 'on'],
  ])
  desk.switchedAt.set('ch.1/mute', performance.now())
  must(await desk.ai.undo('renderer', await apply([['ch.2/mute', 'off']])))
  expect(must(await desk.ai.undo('renderer', muted))).toEqual({ applied: 1, kept: 1 })
  expect(Object.fromEntries(desk.held)).toEqual({ 'ch.1/mute': true, 'ch.2/mute': false })
})

test('an undo leaves out what the user may not change, for somebody who may', async () => {
  const desk = assistantAtDesk(DESK)
  const { id } = (
    await propose(desk, [
      ['ch.1/fader', '5'],
      ['ch.2/fader', '5'],
    ])
  ).proposal
  must(await desk.ai.apply('renderer', id))
  desk.policy = { ...ADMIN_POLICY, scope: { ...ADMIN_POLICY.scope, strips: ['ch.1'] } }
  expect(must(await desk.ai.undo('renderer', id))).toEqual({ applied: 1, skipped: 1 })
  expect(refusal(await desk.ai.undo('renderer', id))).toMatch(/^PERMISSION_DENIED/)
  expect([desk.held.get('ch.1/fader'), desk.held.get('ch.2/fader')]).toEqual([0, 5])
  desk.policy = ADMIN_POLICY
  expect(must(await desk.ai.undo('renderer', id))).toEqual({ applied: 1 })
  expect(desk.held.get('ch.2/fader')).toBe(0)
})

test('the card says from which strip an effect is taken, and an undo puts it back there', async () => {
  const values = { 'ch.2/insert.pre.slot': 'NONE', 'ch.3/insert.pre.slot': 'FX1', 'ch.3/insert.pre.on': true } as const
  // Somebody has taken it from CH 4 at the desk, which goes on naming it there.
  const left = { 'fx.1/host.strip': 3, 'ch.4/insert.pre.slot': 'FX1', 'ch.4/insert.pre.on': false } as const
  const desk = assistantAtDesk({ ...values, ...left })
  const { id, rows } = (await propose(desk, [['ch.2/insert.pre.slot', 'FX1']])).proposal
  expect(rows).toContainEqual(expect.objectContaining({ key: 'ch.3/insert.pre.slot', from: 'FX1', to: 'NONE' }))
  must(await desk.ai.apply('renderer', id))
  must(await desk.ai.undo('renderer', id))
  expect(Object.fromEntries(desk.held)).toEqual({ ...values, ...left, 'ch.4/insert.pre.slot': 'NONE' })
})

test('rights are those of the moment, and what was never read can’t come back', async () => {
  const desk = assistantAtDesk({ 'ch.1/fader': 0 })
  desk.unread = ['ch.2/fader', 'ch.3/fader']
  const { proposal } = await propose(desk, [
    ['ch.1/fader', '3'],
    ['ch.2/fader', '3'],
  ])
  desk.policy = MUSICIAN
  expect(refusal(await desk.ai.apply('renderer', proposal.id))).toBe(
    'PERMISSION_DENIED The signed-in user may not make these changes',
  )
  desk.policy = { ...ADMIN_POLICY, scope: { ...ADMIN_POLICY.scope, strips: ['ch.2'] } }
  expect(must(await desk.ai.apply('renderer', proposal.id))).toEqual({ applied: 1, skipped: 1, notRestorable: 1 })
  expect(refusal(await desk.ai.undo('renderer', proposal.id))).toMatch(/^NOT_FOUND The previous values weren’t known/)
})

test('a pressed action runs once, and can be pressed again when it has failed', async () => {
  const answers: (() => Promise<unknown>)[] = []
  const scenes = { list: async () => ok([]), save: () => answers.shift()?.() } as unknown as AiActions['scenes']
  const desk = assistantAtDesk(DESK, { scenes })
  desk.claude.answers.push(calls(['propose_action', { action: 'save_scene', name: 'Encore' }]), says('Press it.'))
  const id = must(await desk.ai.ask('renderer', 'c', 'save it')).proposal?.id ?? ''
  const press = () => desk.ai.apply('renderer', id)

  answers.push(() => Promise.reject(new Error('The disk is full')))
  await expect(press()).rejects.toThrow('The disk is full')
  answers.push(async () => ok({ name: 'Encore', paramCount: 12 }))
  const [done, again] = await Promise.all([press(), press()])
  expect(must(done)).toEqual({ applied: 1, message: 'Saved “Encore” on this computer (12 settings).' })
  expect(refusal(again)).toBe('CONFLICT Already applied')
})

test('undo: a model comes back with its settings', () => {
  const desk: ParamValues = { 'ch.1/dyn.model': 'LA', 'ch.1/dyn.on': true, 'ch.1/dyn.param.peak': 7 }
  const keys = Object.keys(desk) as ParamKey[]
  const { previous, unknown } = valuesBefore(
    [{ key: 'ch.1/dyn.model', value: 1 }],
    (key) => desk[key],
    () => keys.map((key) => ({ key, type: 'float', syncPriority: 1, snapshot: true })),
  )
  expect(Object.fromEntries(previous.map(({ key, value }) => [key, value]))).toEqual({
    'ch.1/dyn.model': 'LA',
    'ch.1/dyn.param.peak': 7,
  })
  expect(unknown).toBe(0)
})
