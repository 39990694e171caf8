import { AsyncLocalStorage } from 'node:async_hooks'
import { EventEmitter, once } from 'node:events'
import { copyFile, mkdtemp, readFile, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { ConnectionState } from '../../../shared/domain/connection'
import type { ConsoleIdentity } from '../../../shared/domain/console'
import { EMPTY_CONSOLE_LIBRARY } from '../../../shared/domain/consoleLibrary'
import type { EntityId, StripId, StripKind } from '../../../shared/domain/entities'
import {
  type ParamChange,
  type ParamKey,
  type ParamValue,
  type ParamValues,
  splitParamKey,
} from '../../../shared/domain/params'
import { FULL_SCENE_SCOPE, type RecallLeaves, type SceneScope } from '../../../shared/domain/scenes'
import type { Unsubscribe } from '../../../shared/ipc/results'
import { ADMIN_POLICY, type Capability, type PermissionPolicy } from '../../../shared/permissions/permissions'
import { nullLogger } from '../../logging/Logger'
import { JsonFileStore } from '../../persistence/JsonFileStore'
import { SceneRepository } from '../../persistence/SceneRepository'
import type { ConsoleDriver, VerifyOptions } from '../../protocol/consoleDriver'
import { buildWingBindings } from '../../protocol/wing/bindings'
import { WING_DEFAULT_TOPOLOGY } from '../../protocol/wing/topology'
import { ConsoleSetter } from '../ConsoleSetter'
import { ConsoleStateCache } from '../ConsoleStateCache'
import { must, refusal } from '../testing/answers'
import { SceneService } from './SceneService'
import { inSceneScope, sceneSectionOf } from './sceneScope'
import { UnfinishedScene } from './UnfinishedScene'
import { UnfinishedSceneNote } from './UnfinishedSceneNote'

/** A console whose preamps belong to its inputs and are reached through the strips that are patched to them. */
class Desk {
  readonly held = new Map<ParamKey, ParamValue>()
  readonly inputs: Record<string, Record<string, ParamValue>> = {}
  readonly refused = new Set<ParamKey>()
  /** Their next write gets lost on the way. */
  readonly losing = new Set<ParamKey>()
  /** Strips whose 48 V was switched while they were open. */
  readonly thumps: string[] = []
  /** When it has told of it unasked. */
  readonly handledAt = new Map<ParamKey, number>()
  readonly verified: { changes: readonly ParamChange[]; options: VerifyOptions | undefined }[] = []
  reset: ParamValues = {}
  /** Parameters that appear only some time after their model has been set. */
  rebuilding: Record<ParamKey, ParamKey[]> = {}

  constructor(values: ParamValues) {
    this.write(values)
  }

  write(values: ParamValues): void {
    this.driver.write(changes(values), 'bulk')
  }

  #preamp(key: ParamKey): Record<string, ParamValue> | undefined {
    const { entity } = splitParamKey(key)
    const group = this.held.get(`${entity}/input.source.group`)
    if (!entity.startsWith('in.') && (group === undefined || group === 'OFF')) return undefined
    const input = entity.startsWith('in.')
      ? entity.slice('in.'.length)
      : `${group}.${this.held.get(`${entity}/input.source.index`)}`
    this.inputs[input] ??= {}
    return this.inputs[input]
  }

  readonly driver = {
    hasParam: (key: ParamKey) => {
      if (isPreamp(key)) return this.#preamp(key) !== undefined
      return !Object.values(this.rebuilding).flat().includes(key)
    },
    getDescriptors: () =>
      [...this.held.keys()]
        .filter((key) => !/^in\..*preamp/.test(key))
        .map((key) => ({ key, snapshot: true, readOnly: key === 'ch.1/shown.name' })),
    resetState: () => {
      const bound = [...this.held.keys()].filter((key) => /^ch.*preamp/.test(key) && this.#preamp(key))
      const preamps = bound.map((key) => [key, key.endsWith('gain') ? 0 : false] as const)
      return new Map([...preamps, ...Object.entries(this.reset)])
    },
    write: (written: readonly ParamChange[]) => {
      const skipped = written.map(({ key }) => key).filter((key) => this.refused.has(key) || !this.driver.hasParam(key))
      for (const { key, value } of written) {
        if (skipped.includes(key) || this.losing.delete(key)) continue
        const { entity, path } = splitParamKey(key)
        const isOpen = Number(this.held.get(`${entity}/fader`) ?? -144) > -144
        if (path === 'preamp.phantom' && this.held.get(key) !== value && isOpen) this.thumps.push(entity)
        if (isPreamp(key)) Object.assign(this.#preamp(key) as object, { [path]: value })
        this.held.set(key, value)
        if (this.rebuilding[key]) setTimeout(() => delete this.rebuilding[key], 40)
      }
      return { sent: written.length - skipped.length, skipped }
    },
    identify: async () => ({}),
    settled: async () => {},
    reachInputs: async (inputs: readonly EntityId[]) => {
      for (const input of inputs) {
        const preamp = Object.entries(this.inputs[input.slice('in.'.length)] ?? {})
        cache.apply(changes(Object.fromEntries(preamp.map(([path, value]) => [`${input}/${path}`, value]))), 'console')
      }
    },
    allSent: async () => {},
    handledSince: (key: ParamKey, time: number) => (this.handledAt.get(key) ?? Number.NEGATIVE_INFINITY) >= time,
    hasConfirmed: () => false,
    toldOfHandSince: (key: ParamKey, time: number) => this.driver.handledSince(key, time),
    wasSilentSince: () => false,
    tellNow: () => {},
    verifyWrites: async (changes: readonly ParamChange[], options?: VerifyOptions) => {
      this.verified.push({ changes, options })
      return changes.filter(({ key, value }) => this.held.get(key) !== value).map(({ key }) => key)
    },
  } as unknown as ConsoleDriver
}

const isPreamp = (key: ParamKey) => key.includes('/preamp.')
const changes = (values: ParamValues) => Object.entries(values).map(([key, value]) => ({ key: key as ParamKey, value }))

let folder: string
let cache: ConsoleStateCache
let connection: {
  driver: ConsoleDriver | undefined
  state: ConnectionState
  getState(): ConnectionState
  isStillThere(): Promise<boolean>
  caughtUp(): Promise<void>
  onState(): Unsubscribe
  onSession(): Unsubscribe
}
let setter: ConsoleSetter
let scenes: SceneService
const user = new AsyncLocalStorage<PermissionPolicy>()
/** What every page names as the scene that is on. */
let held: string | undefined
let heldId: string | undefined
let loads = 0
/** Anew on the same console and files. */
let start: () => SceneService
/** Of the buttons that are down. */
let comingBack: ReadonlyMap<ParamKey, ParamValue>

beforeEach(async () => {
  comingBack = new Map()
  folder = await mkdtemp(join(tmpdir(), 'scenes-'))
  cache = new ConsoleStateCache()
  connection = {
    driver: undefined,
    state: { status: 'connected' },
    getState() {
      return this.state
    },
    isStillThere: async () => true,
    caughtUp: async () => {},
    onState: () => () => {},
    onSession: () => () => {},
  }
  const store = new JsonFileStore(nullLogger)
  const repository = new SceneRepository(store, folder)
  const now = () => new Date(2026, 0, 31, 21, 5).getTime()
  setter = new ConsoleSetter(connection, cache, nullLogger)
  const policy = () => user.getStore() ?? ADMIN_POLICY
  const note = new UnfinishedSceneNote(store, join(folder, 'notes', 'unfinished-scene.json'))
  const library = { getState: () => EMPTY_CONSOLE_LIBRARY, setLocalScene: () => {} }
  const unfinished = new UnfinishedScene({ connection, cache, library, note, log: nullLogger })
  heldId = undefined
  start = () =>
    new SceneService({
      repository,
      cache,
      connection,
      setter,
      unfinished,
      comingBack: () => comingBack,
      heldSceneId: () => heldId,
      scenesLoaded: () => loads,
      onHeld: (scene) => {
        held = scene?.name
        heldId = scene?.id
      },
      onSaved: ({ name }) => {
        held = name
      },
      onRenamed: () => {},
      log: nullLogger,
      policy,
      now,
    })
  scenes = start()
})
afterEach(() => {
  vi.useRealTimers()
  return rm(folder, { recursive: true })
})

/** A desk that has been read in full. */
function connect(values: ParamValues): Desk {
  const desk = new Desk(values)
  connection.driver = desk.driver
  cache.reset()
  cache.apply(changes(values), 'console')
  return desk
}

async function saved(scope: SceneScope = FULL_SCENE_SCOPE): Promise<string> {
  return must(await scenes.save({ name: 'Song', scope })).id
}
const musician: PermissionPolicy = {
  role: 'musician',
  grant: ['mix.fader', 'scenes.recall'],
  deny: [],
  scope: { strips: ['ch.2'], sendTargets: [], visibleKinds: 'all' },
}

test.each<[ParamKey, string | undefined]>([
  ['ch.1/fader', 'mix'],
  ['mgrp.1/mute', 'mix'],
  ['ch.1/solo', undefined],
  ['ch.1/soloSafe', 'config'],
  ['ch.1/eq.listen', undefined],
  ['ch.1/preamp.gain', 'preamp'],
  ['ch.1/input.trim', 'preamp'],
  ['ch.1/input.source.group', 'routing'],
  ['ch.1/delay.on', 'routing'],
  ['in.A.1/name', 'routing'],
  ['ch.1/filter.lowCut.on', 'eq'],
  ['ch.1/send.bus.1.level', 'sends'],
  ['fx.1/mix', 'fx'],
  ['sys/rta.source', undefined],
])('%s belongs to %s', (key, section) => {
  expect(sceneSectionOf(key)).toBe(section)
})

test('whatever scenes are to hold has a section, or no scene would hold it', () => {
  const kept = buildWingBindings(WING_DEFAULT_TOPOLOGY).filter(({ descriptor }) => descriptor.snapshot)
  expect(kept.filter(({ key }) => !sceneSectionOf(key)).map(({ key }) => key)).toEqual([])
})

test('a list of strips leaves out other strips and mute groups, not what is sent to a listed mix', () => {
  const inScope = (key: ParamKey) => inSceneScope(key, { sections: ['mix', 'sends'], strips: ['bus.2'] })
  const within = ['bus.2/fader', 'bus.2/send.mtx.1.level', 'ch.1/send.bus.2.level'] as const
  const beyond = ['mgrp.1/mute', 'ch.1/fader', 'ch.1/send.bus.1.level', 'bus.2/eq.on'] as const
  expect([...within, ...beyond].filter(inScope)).toEqual(within)
})

test('a scene of one strip holds the effect that works on it, not the rack that everybody hears', async () => {
  const hosts = { 'fx.1/host.strip': 1, 'fx.2/host.strip': 2 }
  connect({ ...hosts, 'fx.1/mix': 30, 'fx.2/mix': 40, 'fx.3/mix': 50 })
  cache.apply(changes(hosts), 'console')
  const id = await saved({ sections: ['fx'], strips: ['ch.1'] })
  cache.apply(changes({ 'fx.1/mix': 5, 'fx.2/mix': 5, 'fx.3/mix': 5 }), 'console')
  expect(must(await scenes.recall({ id, confirmed: true })).changed).toBe(1)
})

test('a scene of one strip leaves its effect alone once that works on another strip, unless it takes it back', async () => {
  const desk = connect({ 'fx.1/host.strip': 1, 'fx.1/model': 'GEQ', 'fx.1/mix': 30, 'ch.1/insert.pre.slot': 'FX1' })
  const id = await saved({ sections: ['routing', 'fx'], strips: ['ch.1'] })
  const moved = { 'fx.1/host.strip': 65, 'fx.1/mix': 5, 'ch.1/insert.pre.slot': 'NONE' }
  desk.write(moved)
  cache.apply(changes(moved), 'console')
  const withoutRouting: SceneScope = { sections: ['fx'], strips: 'all' }
  expect(must(await scenes.compare(id, withoutRouting)).equalized).toEqual([])
  expect(refusal(await scenes.recall({ id, scope: withoutRouting, confirmed: true }))).toContain(
    'none of its strips now',
  )
  expect(desk.held.get('fx.1/mix')).toBe(5)
  expect(must(await scenes.compare(id, FULL_SCENE_SCOPE)).equalized).toContain('main.1')
  must(await scenes.recall({ id, confirmed: true }))
  expect(desk.held.get('fx.1/mix')).toBe(30)
})

test('a scene is saved, found, renamed and deleted', async () => {
  connect({ 'ch.1/fader': -10, 'ch.1/solo': true, 'ch.1/shown.name': 'Vox' })
  const announce = vi.fn()
  scenes.onChanged(announce)
  const id = await saved()
  expect(must(await scenes.list())).toMatchObject([{ id, name: 'Song', source: 'local', paramCount: 1 }])
  expect(refusal(await scenes.save({ id, name: 'Other', scope: FULL_SCENE_SCOPE }))).toBe(
    'CONFLICT Scene "Song" already exists',
  )
  must(await scenes.save({ id, name: ' Song 10 ', scope: FULL_SCENE_SCOPE, overwrite: true }))
  must(await scenes.save({ name: 'Song 9', scope: FULL_SCENE_SCOPE }))
  expect(must(await scenes.list()).map(({ name }) => name)).toEqual(['Song 9', 'Song 10'])
  expect(refusal(await scenes.rename(id, ' '))).toBe('VALIDATION Scene name is required')
  expect(must(await scenes.rename(id, 'Encore')).name).toBe('Encore')
  await copyFile(join(folder, `${id}.json`), join(folder, `${id} copy.json`))
  expect(must(await scenes.list())).toHaveLength(2)
  expect(refusal(await scenes.delete(id, false))).toBe('VALIDATION Scene deletion must be confirmed')
  must(await scenes.delete(id, true))
  expect(refusal(await scenes.delete(id, true))).toBe('NOT_FOUND Scene not found')
  expect(announce).toHaveBeenCalledTimes(5)
})

test.each<[string, ConnectionState, string]>([
  [
    'still being read',
    { status: 'connected', sync: { done: 10, total: 900 } },
    'CONFLICT Still reading the console; try again in a few seconds',
  ],
  [
    'never read in full',
    { status: 'connected', readIncomplete: true },
    'CONFLICT Part of the console could not be read',
  ],
])('a console %s is neither saved nor blanked', async (_, state, message) => {
  const desk = connect({ 'ch.1/fader': -10 })
  desk.reset = { 'ch.1/fader': -144 }
  connection.state = state
  expect(refusal(await scenes.save({ name: 'Song', scope: FULL_SCENE_SCOPE }))).toContain(message)
  expect(refusal(await scenes.blank({ keepRouting: true, confirmed: true }))).toContain(message)
  expect(must(await scenes.list())).toEqual([])
  expect(desk.held.get('ch.1/fader')).toBe(-10)
})

test('whoever saves a cue right after it was loaded gets all of it and nothing that hands do since, unless the next one comes first', async () => {
  const desk = connect({ 'ch.1/fader': -10, 'ch.2/mute': true, 'ch.3/fader': 0, 'ch.4/eq.on': true })
  comingBack = new Map([['ch.2/mute', false]])
  const READING: ConnectionState = { status: 'connected', outdated: true }
  const save = (name: string) => scenes.save({ name, scope: FULL_SCENE_SCOPE })
  connection.state = READING
  const song = save('Song')
  // He holds up nobody meanwhile.
  expect(refusal(await scenes.blank({ keepRouting: true, confirmed: true }))).toContain('it is being read again')
  await setter.turns.run(async () => {})
  cache.apply(changes({ 'ch.1/fader': -20, 'ch.4/eq.on': false }), 'console')
  comingBack = new Map()
  cache.apply(changes({ 'ch.1/fader': -40, 'ch.2/mute': false }), 'user')
  cache.apply(changes({ 'ch.1/fader': -144 }), 'user')
  desk.handledAt.set('ch.3/fader', performance.now())
  cache.apply(changes({ 'ch.3/fader': -144 }), 'console')
  connection.state = { status: 'connected' }
  const { id } = must(await song)
  const asLoaded = { 'ch.1/fader': -20, 'ch.2/mute': false, 'ch.3/fader': 0, 'ch.4/eq.on': false }
  expect(JSON.parse(await readFile(join(folder, `${id}.json`), 'utf8')).values).toEqual(asLoaded)

  connection.state = READING
  const overtaken = save('Next')
  await setter.turns.run(async () => {})
  loads++
  connection.state = { status: 'connected' }
  expect(refusal(await overtaken)).toContain('Another scene came')

  const at = (serial: string, state: ConnectionState): ConnectionState => ({
    ...state,
    identity: { serial } as ConsoleIdentity,
  })
  connection.state = at('FOH', READING)
  const ofFoh = save('Next')
  await setter.turns.run(async () => {})
  connection.state = at('MONS', { status: 'connected' })
  expect(refusal(await ofFoh)).toContain('Control went to another desk')
  expect(must(await scenes.list())).toHaveLength(1)
})

test('nothing is saved before the console has said that it is still there', async () => {
  connect({ 'ch.1/fader': -10 })
  connection.isStillThere = async () => {
    connection.state = { status: 'disconnected', lastError: 'Two consoles share this address.' }
    return false
  }
  expect(refusal(await scenes.save({ name: 'Song', scope: FULL_SCENE_SCOPE }))).toBe(
    'NOT_CONNECTED Two consoles share this address.',
  )
  expect(must(await scenes.list())).toEqual([])
})

test('a scene that is saved while somebody coughs holds an open microphone', async () => {
  const desk = connect({ 'ch.1/mute': true, 'ch.2/mute': true })
  comingBack = new Map([['ch.1/mute', false]])
  must(await scenes.recall({ id: await saved(), confirmed: true }))
  expect([desk.held.get('ch.1/mute'), desk.held.get('ch.2/mute')]).toEqual([false, true])
})

test.each<[string, ParamKey[]]>([
  ['', []],
  [', also when the patch got lost and models take their time', ['ch.1/input.source.index']],
])('a recall sets the preamp of the input that it patches, not of the one before%s', async (_, lost) => {
  const patch = (index: number): ParamValues => ({ 'ch.1/input.source.group': 'LCL', 'ch.1/input.source.index': index })
  const desk = connect({ 'ch.1/preamp.gain': 30, 'ch.1/preamp.phantom': true, ...patch(3), 'ch.1/eq.model': 'STD' })
  desk.write({ 'ch.1/preamp.gain': 30, 'ch.1/preamp.phantom': true })
  const id = await saved()
  desk.write({ ...patch(5), 'ch.1/preamp.gain': 10 })
  desk.write({ 'ch.1/preamp.gain': 10, 'ch.1/preamp.phantom': false })
  desk.inputs['LCL.3'] = {}
  cache.apply(changes(patch(5)), 'console')
  for (const key of lost) {
    desk.losing.add(key)
    cache.apply([{ key: 'ch.1/eq.model', value: 'PULSE' }], 'console')
  }

  expect(refusal(await scenes.recall({ id, confirmed: false }))).toBe('VALIDATION Scene recall must be confirmed')
  must(await scenes.recall({ id, confirmed: true }))
  expect(desk.inputs).toEqual({
    'LCL.3': { 'preamp.gain': 30, 'preamp.phantom': true },
    'LCL.5': { 'preamp.gain': 10, 'preamp.phantom': false },
  })
})

test('a new model is sent again when it got lost and given time to rebuild, and everything beneath it counts as changed', async () => {
  const desk = connect({
    'ch.1/eq.model': 'PULSE',
    'ch.1/eq.param.boost': 4,
    'ch.1/fader': -10,
    'ch.2/fader': -5,
    'ch.3/fader': -5,
  })
  const id = await saved()
  cache.apply(
    [
      { key: 'ch.1/eq.model', value: 'STD' },
      { key: 'ch.2/fader', value: 0 },
      { key: 'ch.3/fader', value: 0 },
    ],
    'console',
  )
  desk.held.set('ch.1/eq.model', 'STD')
  desk.losing.add('ch.1/eq.model')
  desk.rebuilding = { 'ch.1/eq.model': ['ch.1/eq.param.boost'] }
  desk.held.delete('ch.1/eq.param.boost')
  desk.refused.add('ch.3/fader')

  expect(must(await scenes.recall({ id, confirmed: true }))).toMatchObject({ changed: 3, skipped: 1 })
  expect(desk.held.get('ch.1/eq.param.boost')).toBe(4)
  expect(cache.get('ch.3/fader')).toBe(0)
  expect(desk.verified.find(({ options }) => options?.rewrite)?.options?.rewrite).toEqual([
    'ch.2/fader',
    'ch.1/eq.param.boost',
  ])
})

test('a recall while the console is being read sets the mix at once, and EQs as soon as they are known', async () => {
  const desk = connect({ 'ch.1/eq.model': 'PULSE', 'ch.1/eq.param.boost': 4, 'ch.1/fader': -10 })
  const id = await saved()
  desk.write({ 'ch.1/eq.param.boost': 0, 'ch.1/fader': 0 })
  cache.apply([{ key: 'ch.1/fader', value: 0 }], 'console')
  desk.rebuilding = { 'ch.1/not.listed': ['ch.1/eq.param.boost'] }
  connection.state = { status: 'connected', sync: { done: 0, total: 3 } }

  const recall = scenes.recall({ id, confirmed: true })
  await vi.waitFor(() => expect(desk.held.get('ch.1/fader')).toBe(-10))
  expect(desk.held.get('ch.1/eq.param.boost')).toBe(0)
  desk.rebuilding = {}
  cache.apply([{ key: 'ch.1/eq.param.boost', value: 0 }], 'console')
  connection.state = { status: 'connected' }
  expect(must(await recall)).toMatchObject({ changed: 2, skipped: 0 })
  expect(desk.held.get('ch.1/eq.param.boost')).toBe(4)
})

test.each([
  ['scene of the console', () => setter.makeWay()],
  ['second scene', async (id: string) => (await scenes.recall({ id, confirmed: true })).ok],
])('a %s takes the place of one whose EQs wait until the console has been read', async (_, next) => {
  const desk = connect({ 'ch.1/eq.model': 'PULSE', 'ch.1/eq.param.boost': 4, 'ch.1/fader': -10 })
  const id = await saved()
  desk.rebuilding = { 'ch.1/not.listed': ['ch.1/eq.param.boost'] }
  connection.state = { status: 'connected', sync: { done: 0, total: 3 } }
  const first = scenes.recall({ id, confirmed: true })
  const second = next(id)
  must(await first)
  connection.state = { status: 'connected' }
  expect(await second).toBe(true)
})

test('what can’t begin within seconds is refused, and does not come in the middle of a later song', async () => {
  const desk = connect({ 'ch.1/fader': -10 })
  const id = await saved()
  desk.write({ 'ch.1/fader': 0 })
  const console = new EventEmitter()
  const busy = setter.turns.run(() => once(console, 'free'))
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  const [recall, cue] = [scenes.recall({ id, confirmed: true }), setter.makeWay()]
  await vi.advanceTimersByTimeAsync(5000)
  vi.useRealTimers()
  expect(refusal(await recall)).toBe('CONFLICT The console was busy, so “Song” wasn’t recalled. Recall it again.')
  expect(await cue).toBe(false)
  console.emit('free')
  await busy
  await setter.settled()
  expect(desk.held.get('ch.1/fader')).toBe(0)
})

test('a queued recall keeps the rights of whoever asked for it', async () => {
  const desk = connect({ 'ch.1/eq.model': 'PULSE', 'ch.1/fader': -10, 'ch.2/fader': -10 })
  const id = await saved()
  const quiet = { 'ch.1/fader': -60, 'ch.2/fader': -60 }
  const mix: SceneScope = { sections: ['mix'], strips: 'all' }
  desk.write(quiet)
  cache.apply(changes({ ...quiet, 'ch.1/eq.model': 'STD' }), 'console')

  const first = scenes.recall({ id, scope: { sections: ['eq'], strips: 'all' }, confirmed: true })
  const second = user.run(musician, () => scenes.recall({ id, scope: mix, confirmed: true }))
  expect(must(await first).changed).toBe(1)
  expect(must(await second)).toMatchObject({ changed: 1, skipped: 2 })
  expect([desk.held.get('ch.1/fader'), desk.held.get('ch.2/fader')]).toEqual([-60, -10])
  expect(desk.verified.find(({ options }) => options?.rewrite)?.options?.signal?.aborted).toBe(true)

  const denied = 'PERMISSION_DENIED Not permitted for the current user'
  expect(refusal(await user.run(musician, () => scenes.delete(id, true)))).toBe(denied)
  expect(refusal(await user.run(musician, () => scenes.blank({ keepRouting: true, confirmed: true })))).toBe(denied)
})

test('a scene of which somebody may set only a part, only the names or one strip isn’t the one that is on', async () => {
  const desk = connect({ 'ch.1/fader': -10, 'ch.1/name': 'Host' })
  const id = await saved()
  desk.write({ 'ch.1/fader': -60 })
  cache.apply(changes({ 'ch.1/fader': -60 }), 'console')
  held = 'Panel'
  const recall = (scope?: SceneScope) => scenes.recall({ id, confirmed: true, ...(scope && { scope }) })
  const intern: PermissionPolicy = { ...ADMIN_POLICY, role: 'engineer', deny: ['mix.fader'] }
  expect(must(await user.run(intern, () => recall()))).toMatchObject({ changed: 0, withheld: 1 })
  must(await recall({ sections: ['config'], strips: 'all' }))
  expect(held).toBe('Panel')
  expect(refusal(await recall({ sections: ['gate'], strips: 'all' }))).toMatch(/^VALIDATION Nothing was recalled/)
  expect(must(await recall())).toMatchObject({ changed: 1, withheld: 0 })
  expect(held).toBe('Song')
  held = 'Panel'
  must(await recall({ ...FULL_SCENE_SCOPE, strips: ['ch.1'] }))
  expect(held).toBe('Panel')
  const volunteer: PermissionPolicy = { ...ADMIN_POLICY, role: 'engineer', scope: musician.scope }
  must(await user.run(volunteer, () => scenes.save({ name: 'Vol mix', scope: FULL_SCENE_SCOPE })))
  expect(held).toBe('Panel')
  const operator: PermissionPolicy = { ...ADMIN_POLICY, scope: { ...ADMIN_POLICY.scope, visibleKinds: ['ch', 'bus'] } }
  must(await user.run(operator, () => recall()))
  expect(held).toBe('Song')
})

test.each([
  {
    lost: ['ch.1/fader'],
    says: 'NOT_CONNECTED The console stopped answering for a moment. One setting did not arrive',
  },
  { lost: [], says: '' },
] as const)(
  'a scene that went to a console without an answer is done if all has arrived, nor does its rest follow later: $lost',
  async ({ lost, says }) => {
    const desk = connect({ 'ch.1/fader': -10 })
    const id = await saved()
    desk.write({ 'ch.1/fader': -60 })
    for (const key of lost) desk.losing.add(key)
    const isThere = [true, false]
    connection.isStillThere = async () => isThere.pop() ?? true
    expect(refusal(await scenes.recall({ id, confirmed: true })) ?? '').toContain(says)
    expect(must(scenes.getUnfinished())?.missing ?? 0).toBe(lost.length)
    expect(desk.verified.every(({ options }) => options?.rounds === 0 || options?.signal?.aborted)).toBe(true)
  },
)

test('a recall that the desk’s own next cue has cut short is told as half a scene', async () => {
  const desk = connect({ 'ch.1/fader': -10, 'ch.2/fader': -10 })
  const id = await saved()
  desk.driver.allSent = async () => {
    desk.write({ 'ch.2/fader': -60 })
    setter.cancelVerification()
  }
  const told = vi.fn()
  scenes.onUnfinished(told)
  expect(refusal(await scenes.recall({ id, confirmed: true }))).toMatch(/^CONFLICT A scene has just been loaded/)
  // Windows look there for what is still open.
  const effects = expect.objectContaining({ silenced: [] })
  await vi.waitFor(() => expect(told).toHaveBeenLastCalledWith({ name: 'Song', missing: 1, effects }))
})

test('a microphone that a scene hasn’t closed is told, also where the console says so before anybody has missed it', async () => {
  const desk = connect({ 'ch.1/mute': true })
  const id = await saved()
  const open: ParamChange[] = [{ key: 'ch.1/mute', value: false }]
  desk.write({ 'ch.1/mute': false })
  cache.apply(open, 'console')
  desk.losing.add('ch.1/mute')
  const answers = [false, true]
  connection.isStillThere = async () => {
    cache.apply(open, 'console')
    cache.flush()
    return answers.shift() ?? true
  }
  const told = vi.fn()
  cache.onBatch(told)
  expect(refusal(await scenes.recall({ id, confirmed: true }))).toMatch(/One setting did not arrive/)
  cache.flush()
  expect(told).toHaveBeenLastCalledWith(expect.objectContaining({ origin: 'unconfirmed', changes: open }))
})

test('a recall ends with the session that it was asked for', async () => {
  const desk = connect({ 'ch.1/eq.model': 'PULSE', 'ch.1/eq.param.boost': 4, 'ch.1/fader': -10 })
  const id = await saved()
  cache.apply([{ key: 'ch.1/eq.model', value: 'STD' }], 'console')
  desk.rebuilding = { 'ch.1/eq.model': ['ch.1/eq.param.boost'] }
  const recall = scenes.recall({ id, confirmed: true })
  await vi.waitFor(() => expect(cache.get('ch.1/eq.model')).toBe('PULSE'))
  const other = connect({ 'ch.1/fader': 0 })
  expect(refusal(await recall)).toMatch(/^NOT_CONNECTED/)
  expect([other.held.get('ch.1/fader'), cache.get('ch.1/fader')]).toEqual([0, 0])
})

test.each([
  { keepRouting: false, phantom: { 'LCL.1': false, 'LCL.20': false, 'LCL.2': false, 'A.13': false } },
  { keepRouting: true, phantom: { 'LCL.1': true, 'LCL.20': true, 'LCL.2': true, 'A.13': true } },
])('blanking with keepRouting $keepRouting leaves 48 V at $phantom', async ({ keepRouting, phantom }) => {
  const desk = connect({
    'ch.1/input.source.group': 'LCL',
    'ch.1/input.source.index': 1,
    'ch.9/input.source.group': 'LCL',
    'ch.9/input.source.index': 20,
    'ch.2/input.source.group': 'OFF',
    'ch.2/input.source.index': 1,
    'ch.1/fader': -10,
    ...{ 'ch.1/input.altSource.group': 'A', 'ch.1/input.altSource.index': 13, 'ch.1/input.altSource.on': true },
  })
  desk.write({ 'ch.1/preamp.phantom': true, 'ch.9/preamp.phantom': true, 'in.A.13/preamp.phantom': true })
  desk.thumps.length = 0
  desk.inputs['LCL.2'] = { 'preamp.phantom': true }
  desk.reset = {
    'ch.1/input.source.group': 'LCL',
    'ch.1/input.source.index': 1,
    'ch.2/input.source.group': 'LCL',
    'ch.2/input.source.index': 2,
    'ch.9/input.source.group': 'OFF',
    'ch.9/input.source.index': 1,
    'ch.1/fader': -144,
  }
  if (!keepRouting) desk.losing.add('ch.1/fader')
  const { backup } = must(await scenes.blank({ keepRouting, confirmed: true }))
  expect(backup.name).toBe('Before blank 2026-01-31 21:05')
  expect(desk.held.get('ch.1/fader')).toBe(-144)
  expect(
    Object.fromEntries(Object.entries(desk.inputs).map(([name, input]) => [name, input['preamp.phantom']])),
  ).toEqual(phantom)
  must(await scenes.recall({ id: backup.id, confirmed: true }))
  expect(desk.held.get('ch.1/fader')).toBe(-10)
  const again = must(await scenes.blank({ keepRouting, confirmed: true }))
  expect(desk.thumps).toEqual([])
  expect(again.backup.name).toBe('Before blank 2026-01-31 21:05 (2)')
})

test('a blank after one that was cut short leads back to what there was before both', async () => {
  const desk = connect({ 'ch.1/fader': -10, 'ch.2/fader': -10 })
  desk.reset = { 'ch.1/fader': -144, 'ch.2/fader': -144 }
  desk.losing.add('ch.1/fader')
  const isThere = [true, false]
  connection.isStillThere = async () => isThere.pop() ?? true
  const blank = () => scenes.blank({ keepRouting: true, confirmed: true })
  isThere.push(true)
  expect(refusal(await blank())).toMatch(/^NOT_CONNECTED/)
  await vi.waitFor(() => expect(must(scenes.getUnfinished())).toMatchObject({ missing: 1 }))
  desk.losing.clear()
  cache.apply([{ key: 'ch.2/fader', value: -144 }], 'console')
  cache.apply([{ key: 'ch.2/fader', value: -5 }], 'console') // the next band has begun
  const { backup, since } = must(await blank())
  must(await scenes.recall({ id: backup.id, confirmed: true }))
  expect([...desk.held.values()]).toEqual([-10, -10])
  must(await scenes.recall({ id: since?.id ?? '', confirmed: true }))
  expect([...desk.held.values()]).toEqual([-10, -5])
})

test('nothing of a scene leaves before a busy disk has noted it: a crash would leave half of it, and nobody would know', async () => {
  const desk = connect({ 'ch.1/fader': -10 })
  connection.state = { status: 'connected', identity: { serial: 'FOH' } as ConsoleIdentity }
  const id = await saved()
  desk.write({ 'ch.1/fader': -30 })
  cache.apply([{ key: 'ch.1/fader', value: -30 }], 'console')
  let whenNoted: ParamValue | undefined
  vi.spyOn(JsonFileStore.prototype, 'writeText').mockImplementationOnce(async () => {
    await sleep(250)
    whenNoted = desk.held.get('ch.1/fader')
  })
  must(await scenes.recall({ id, confirmed: true }))
  expect([whenNoted, desk.held.get('ch.1/fader')]).toEqual([-30, -10])
})

test('what a scene has lost on its way is no longer offered once that scene was saved anew without it', async () => {
  const desk = connect({ 'ch.1/fader': -10 })
  const id = await saved()
  desk.write({ 'ch.1/fader': -30 })
  cache.apply([{ key: 'ch.1/fader', value: -30 }], 'console')
  desk.losing.add('ch.1/fader')
  const isThere = [false]
  connection.isStillThere = async () => isThere.pop() ?? true
  await scenes.recall({ id, confirmed: true })
  await vi.waitFor(() => expect(must(scenes.getUnfinished())).toMatchObject({ missing: 1 }))
  must(await scenes.save({ id, name: 'Song', scope: FULL_SCENE_SCOPE, overwrite: true }))
  expect(must(scenes.getUnfinished())).toBeNull()
})

test('the question names an EQ that was set by hand, also after a scene that holds the mix alone', async () => {
  connect({ 'ch.1/eq.band.2.gain': 0, 'ch.1/fader': 0 })
  const id = await saved()
  const mix = must(await scenes.save({ name: 'Mix', scope: { sections: ['mix'], strips: 'all' } }))
  const volunteer = { ...ADMIN_POLICY, scope: { ...ADMIN_POLICY.scope, strips: ['ch.1' as const] } }
  must(await user.run(volunteer, () => scenes.recall({ id, confirmed: true })))
  cache.apply([{ key: 'ch.1/eq.band.2.gain', value: -6 }], 'console')
  must(await scenes.recall({ id: mix.id, confirmed: true }))
  expect(must(await scenes.compare(id, FULL_SCENE_SCOPE)).equalized).toEqual(['ch.1'])
})

test.each([
  ['the first scene', false],
  ['the second scene', true],
])('once the console has loaded %s, the question names what hands have set, not what that has', async (_, isSecond) => {
  vi.useFakeTimers({ toFake: ['performance'] })
  const gain = (channel: number, value: number) => ({ key: `ch.${channel}/eq.band.2.gain` as const, value })
  const after = (seconds: number, how: 'told' | 'read' | 'user', ...set: ParamChange[]) => {
    vi.advanceTimersByTime(1000 * seconds)
    if (how === 'told') for (const { key } of set) desk.handledAt.set(key, performance.now())
    cache.apply(set, how === 'user' ? 'user' : 'console')
    cache.flush()
  }
  const desk = connect(Object.fromEntries([1, 2, 3, 4, 5, 6].map((channel) => [`ch.${channel}/eq.band.2.gain`, 0])))
  const id = await saved()
  if (isSecond) must(await scenes.recall({ id, confirmed: true }))
  after(60, 'user', gain(1, -8))
  scenes.consoleLoaded()
  // The next one's first values come before its name, the last ones are only found by reading.
  after(3, 'told', gain(2, 3))
  scenes.consoleLoaded()
  after(4, 'read', gain(3, -2))
  cache.apply([gain(4, -8)], 'user')
  after(0, 'told', gain(4, -7.9)) // rounded
  after(0, 'told', gain(5, -6)) // at its surface, against feedback
  after(60, 'told', gain(6, -6))
  const { equalized } = must(await scenes.compare(id, FULL_SCENE_SCOPE))
  expect(equalized).toEqual(isSecond ? ['ch.1', 'ch.4', 'ch.5', 'ch.6'] : ['ch.4', 'ch.5', 'ch.6'])
  heldId = undefined
  scenes.consoleHadLoaded()
  expect(must(await scenes.compare(id, FULL_SCENE_SCOPE)).equalized).toEqual([])
})

test('who may not patch brings no gain and no 48 V to the microphone that plays now', async () => {
  const desk = connect({ 'ch.1/input.source.group': 'A', 'ch.1/input.source.index': 1, 'ch.1/fader': -10 })
  desk.write({ 'ch.1/preamp.phantom': true })
  cache.apply([{ key: 'ch.1/preamp.phantom', value: true }], 'console')
  const id = await saved()
  const now = { 'ch.1/input.source.group': 'LCL', 'ch.1/preamp.phantom': false, 'ch.1/fader': 0 }
  desk.write(now)
  cache.apply(changes(now), 'console')
  const guest: PermissionPolicy = { ...ADMIN_POLICY, role: 'engineer', deny: ['routing.edit'] }
  must(await user.run(guest, () => scenes.recall({ id, confirmed: true })))
  expect([desk.inputs['LCL.1'], desk.held.get('ch.1/fader')]).toEqual([{ 'preamp.phantom': false }, -10])
})

const WITHOUT_ROUTING: SceneScope = { sections: ['preamp', 'mix'], strips: 'all' }
test.each<[string, SceneScope, ParamValues, { input: string; gain: number; gains: string[] }]>([
  [
    'as the strip wants it that had it',
    FULL_SCENE_SCOPE,
    { 'ch.8/input.source.index': 1, 'ch.1/preamp.gain': 30, 'ch.8/preamp.gain': 30 },
    { input: 'LCL.1', gain: 40, gains: ['ch.1', 'ch.8'] },
  ],
  [
    'also where another strip has moved there',
    FULL_SCENE_SCOPE,
    { 'ch.1/input.source.index': 8, 'ch.1/preamp.gain': 20 },
    { input: 'LCL.8', gain: 20, gains: [] },
  ],
  [
    'not by the closed channel that had it, once a singer has moved there',
    FULL_SCENE_SCOPE,
    { 'ch.1/input.source.index': 8, 'ch.8/mute': true, 'ch.1/preamp.gain': 45, 'ch.8/preamp.gain': 45 },
    { input: 'LCL.8', gain: 45, gains: [] },
  ],
  [
    'not at all where nobody knows whose it was',
    WITHOUT_ROUTING,
    { 'ch.8/input.source.index': 1, 'ch.1/preamp.gain': 30, 'ch.8/preamp.gain': 30 },
    { input: 'LCL.1', gain: 30, gains: [] },
  ],
  [
    'for all that play it by a scene of one',
    { sections: ['preamp'], strips: ['ch.1'] },
    { 'ch.8/input.source.index': 1, 'ch.1/preamp.gain': 30, 'ch.8/preamp.gain': 30 },
    { input: 'LCL.1', gain: 40, gains: ['ch.1', 'ch.8'] },
  ],
])('an input that two strips share is set %s', async (_, scope, now, { input, gain, gains }) => {
  const desk = connect({
    ...{ 'ch.1/input.source.group': 'LCL', 'ch.1/input.source.index': 1 },
    ...{ 'ch.8/input.source.group': 'LCL', 'ch.8/input.source.index': 8 },
  })
  const put = (values: ParamValues) => {
    desk.write(values)
    cache.apply(changes(values), 'console')
  }
  put({ 'ch.1/preamp.gain': 40, 'ch.8/preamp.gain': 20 })
  const id = await saved(scope)
  put(now)
  expect(must(await scenes.compare(id, WITHOUT_ROUTING)).gains).toEqual(gains)
  const { changed } = must(await scenes.recall({ id, scope: WITHOUT_ROUTING, confirmed: true }))
  expect([desk.inputs[input]?.['preamp.gain'], changed > 0]).toEqual([gain, gains.length > 0])
})

const ALL_PREAMPS: SceneScope = { sections: ['preamp'], strips: 'all' }
const withoutRight = (denied: Capability): PermissionPolicy => ({ ...ADMIN_POLICY, role: 'engineer', deny: [denied] })
const owner = (strip: StripId): PermissionPolicy => ({
  ...ADMIN_POLICY,
  scope: { ...ADMIN_POLICY.scope, strips: [strip] },
})
const MOVED = { 'ch.2/input.altSource.index': 14 }
test.each<[string, SceneScope, PermissionPolicy, ParamValues, isBack: boolean]>([
  ['by a scene of that channel', { sections: ['preamp', 'routing'], strips: ['ch.2'] }, ADMIN_POLICY, MOVED, true],
  ['by a whole one', FULL_SCENE_SCOPE, ADMIN_POLICY, MOVED, true],
  ['by one of all preamps', ALL_PREAMPS, ADMIN_POLICY, {}, true],
  ['by whoever has that channel', FULL_SCENE_SCOPE, owner('ch.2'), {}, true],
  ['not by one of another channel', { ...FULL_SCENE_SCOPE, strips: ['ch.1'] }, ADMIN_POLICY, {}, false],
  ['not where another microphone has taken the place', ALL_PREAMPS, ADMIN_POLICY, MOVED, false],
  ['not by who may not patch it back', FULL_SCENE_SCOPE, withoutRight('routing.edit'), MOVED, false],
  ['not by who may not change preamps', FULL_SCENE_SCOPE, withoutRight('preamp.edit'), {}, false],
  ['not by whoever has another channel', FULL_SCENE_SCOPE, owner('ch.1'), {}, false],
])('an understudy on alt source gets back gain and 48 V %s', async (_, scope, policy, now, isBack) => {
  const alt = { 'ch.2/input.altSource.group': 'A', 'ch.2/input.altSource.index': 13, 'ch.2/input.altSource.on': true }
  const desk = connect({ ...alt, 'ch.1/input.source.group': 'LCL', 'ch.1/input.source.index': 1, 'ch.1/input.trim': 0 })
  const put = (values: ParamValues) => {
    desk.write(values)
    cache.apply(changes(values), 'console')
  }
  put({ 'in.A.13/preamp.gain': 30, 'in.A.13/preamp.phantom': true })
  const id = await saved(scope)
  put({ ...now, 'in.A.13/preamp.gain': 5, 'in.A.13/preamp.phantom': false })
  const { powered } = must(await user.run(policy, () => scenes.compare(id, scope)))
  must(await user.run(policy, () => scenes.recall({ id, confirmed: true })))
  expect([desk.inputs['A.13'], powered]).toEqual([
    { 'preamp.gain': isBack ? 30 : 5, 'preamp.phantom': isBack },
    isBack ? ['in.A.13'] : [],
  ])
})

test.each<[string, SceneScope, PermissionPolicy, told: EntityId[] | undefined]>([
  ['leaves the patch to the house', { ...FULL_SCENE_SCOPE, sections: ['config', 'mix'] }, ADMIN_POLICY, ['ch.2']],
  ['leaves out the names, too', { ...FULL_SCENE_SCOPE, sections: ['mix'] }, ADMIN_POLICY, undefined],
  ['may not patch', FULL_SCENE_SCOPE, withoutRight('routing.edit'), ['ch.2']],
  ['may not rename', FULL_SCENE_SCOPE, withoutRight('mix.name'), ['ch.1']],
  ['brings everything', FULL_SCENE_SCOPE, ADMIN_POLICY, undefined],
])('who %s is told which strips keep the next band’s name', async (_, scope, policy, told) => {
  const patch = { 'ch.2/link': true, 'ch.2/input.source.group': 'A', 'ch.2/input.source.index': 2 }
  const desk = connect({ ...patch, 'ch.1/name': 'Kick', 'ch.1/fader': 0, 'in.A.2/name': 'Snare' })
  const id = await saved()
  const nextBand = { 'ch.1/name': 'Kick In', 'in.A.2/name': 'Kick Out' }
  desk.write(nextBand)
  cache.apply(changes(nextBand), 'console')
  const { leaves } = must(await user.run(policy, () => scenes.compare(id, scope)))
  const recalled = must(await user.run(policy, () => scenes.recall({ id, scope, confirmed: true })))
  expect([leaves?.renamed, recalled.leaves?.renamed]).toEqual([told, told])
})

const SAME_PREAMPS = { patched: [], gains: [], powered: [], unpowered: [] }
const guestWithout = (strip: StripId, right: Capability) => ({ ...withoutRight(right), scope: owner(strip).scope })
test.each<[string, PermissionPolicy, changed: number, StripId[], StripId[], StripId[]]>([
  ['on all strips', withoutRight('mix.mute'), 2, ['ch.1'], ['ch.2'], []],
  [
    'on his own strip, and which wedges keep the others’ sends',
    guestWithout('ch.1', 'mix.mute'),
    1,
    ['ch.1'],
    [],
    ['bus.1'],
  ],
])('who may not mute is told what stays open or silent %s', async (_, policy, changed, silenced, opened, mixes) => {
  const inMains = (strip: StripId) => ({ [`${strip}/send.main.1.on`]: true, [`${strip}/send.main.1.level`]: 0 })
  const speech = { 'ch.1/mute': true, 'ch.2/mute': false, 'mgrp.3/mute': true, 'ch.2/send.bus.1.level': -12 }
  const desk = connect({ ...speech, ...inMains('ch.1'), ...inMains('ch.2'), 'ch.1/fader': 0, 'ch.2/fader': 0 })
  const id = await saved()
  const muted = { 'ch.1/mute': false, 'ch.2/mute': true, 'mgrp.3/mute': false }
  const now = { ...muted, 'ch.1/fader': -5, 'ch.2/send.bus.1.level': -40 }
  desk.write(now)
  cache.apply(changes(now), 'console')
  const leaves = {
    ...{ silenced, opened, mixes, notInMains: [], offMains: [], raised: [], lowered: [], outputs: [], renamed: [] },
    ...SAME_PREAMPS,
  }
  expect(must(await user.run(policy, () => scenes.compare(id, FULL_SCENE_SCOPE))).leaves).toEqual(leaves)
  const recalled = must(await user.run(policy, () => scenes.recall({ id, confirmed: true })))
  // None of his strips is in it.
  const groupsLeft = policy.scope.strips === 'all' ? ['mgrp.3'] : undefined
  expect(recalled).toMatchObject({ changed, leaves })
  expect(recalled.groupsLeft).toEqual(groupsLeft)
})

test('a microphone that is muted, and that the scene silences by a group, isn’t opened by who may not set the group', async () => {
  const inMains = (strip: StripId) => ({ [`${strip}/send.main.1.on`]: true, [`${strip}/send.main.1.level`]: 0 })
  const levels = { 'ch.1/fader': 0, 'ch.2/fader': 0, 'ch.1/tags': '#M1', 'ch.3/tags': '#M1' }
  const panel = { 'ch.1/mute': false, 'ch.2/mute': false, 'mgrp.1/mute': true }
  connect({ ...inMains('ch.1'), ...inMains('ch.2'), ...levels, ...panel })
  const id = await saved()
  cache.apply(changes({ 'ch.1/mute': true, 'ch.2/mute': true, 'mgrp.1/mute': false }), 'console')
  const helper = { ...ADMIN_POLICY, scope: { ...owner('ch.1').scope, strips: ['ch.1', 'ch.2'] as StripId[] } }
  expect(must(await user.run(helper, () => scenes.compare(id, FULL_SCENE_SCOPE))).opened).toEqual(['ch.2'])
  must(await user.run(helper, () => scenes.recall({ id, confirmed: true })))
  expect([cache.get('ch.1/mute'), cache.get('ch.2/mute')]).toEqual([true, false])
})

test('who may not set sends is told of the wedge that comes back with what made it whistle', async () => {
  const sent = { 'ch.1/send.bus.2.on': true, 'ch.1/send.bus.2.level': -6, 'ch.1/send.bus.3.level': -6 }
  connect({ ...sent, 'bus.2/mute': false, 'bus.2/fader': 0 })
  const id = await saved()
  cache.apply(changes({ 'ch.1/send.bus.2.level': 3, 'ch.1/send.bus.3.level': 3, 'bus.2/mute': true }), 'console')
  const { leaves } = must(await user.run(withoutRight('sends.edit'), () => scenes.compare(id, FULL_SCENE_SCOPE)))
  expect(leaves?.lowered).toEqual(['bus.2'])
})

test('a volunteer who may not patch is told that his strip stays on another input', async () => {
  connect({ 'ch.1/input.source.group': 'A', 'ch.1/input.source.index': 1, 'ch.2/input.source.index': 2 })
  const id = await saved()
  cache.apply(changes({ 'ch.1/input.source.index': 9, 'ch.2/input.source.index': 9 }), 'console')
  const compared = await user.run(guestWithout('ch.1', 'routing.edit'), () => scenes.compare(id, FULL_SCENE_SCOPE))
  expect(must(compared).leaves?.patched).toEqual(['ch.1'])
})

test.each<[string, Capability, now: ParamValues, told: Partial<RecallLeaves>]>([
  ['far too hot', 'preamp.edit', { 'ch.1/preamp.gain': 45 }, { lowered: ['ch.1'], gains: ['ch.1'] }],
  ['a bit quieter', 'preamp.edit', { 'ch.1/preamp.gain': 15 }, { gains: ['ch.1'] }],
  ['dead without 48 V', 'preamp.edit', { 'ch.1/preamp.phantom': false }, { powered: ['ch.1'] }],
  ['much louder by its fader', 'mix.fader', { 'ch.1/fader': 10 }, { lowered: ['ch.1'] }],
  ['much quieter by its fader', 'mix.fader', { 'ch.1/fader': -20 }, { raised: ['ch.1'] }],
  [
    'with another input’s gain',
    'routing.edit',
    { 'ch.1/input.source.index': 9, 'ch.1/preamp.gain': 45 },
    { patched: ['ch.1'] },
  ],
])('a volunteer is told of a microphone that his scene opens %s', async (_, right, now, told) => {
  const inMains = { 'ch.1/send.main.1.on': true, 'ch.1/send.main.1.level': 0, 'ch.1/mute': false, 'ch.1/fader': -8 }
  const desk = connect({ ...inMains, 'ch.1/input.source.group': 'A', 'ch.1/input.source.index': 1 })
  const put = (values: ParamValues) => {
    desk.write(values)
    cache.apply(changes(values), 'console')
  }
  put({ 'ch.1/preamp.gain': 20, 'ch.1/preamp.phantom': true })
  const id = await saved()
  put({ 'ch.1/mute': true, ...now })
  const policy = guestWithout('ch.1', right)
  const { leaves } = must(await user.run(policy, () => scenes.compare(id, FULL_SCENE_SCOPE)))
  expect(leaves).toMatchObject({ raised: [], lowered: [], ...SAME_PREAMPS, ...told })
  const recalled = must(await user.run(policy, () => scenes.recall({ id, confirmed: true })))
  expect([recalled.leaves, recalled.preampsLeft]).toEqual([leaves, undefined])
})

test('after a restart the question before a recall still names the EQ model that a hand has chosen since the last one', async () => {
  connect({ 'ch.1/eq.model': 'STD', 'ch.1/fader': 0 })
  const id = await saved()
  must(await scenes.recall({ id, confirmed: true }))
  cache.apply(changes({ 'ch.1/eq.model': 'SOUL' }), 'console')
  for (const run of [scenes, start()]) expect(must(await run.compare(id, FULL_SCENE_SCOPE)).equalized).toEqual(['ch.1'])
})

const STREAMED = { 'ch.1/send.bus.1.on': true, 'ch.1/send.bus.1.level': 0, 'ch.1/send.bus.1.mode': 'PRE' }
test.each<[string, now: ParamValues, told: Partial<RecallLeaves>, always?: ParamValues]>([
  ['stays silent by a DCA', { 'dca.1/mute': true }, { opened: ['ch.1'] }],
  ['stays on the stream only by a DCA', { 'dca.1/fader': -144 }, { notInMains: ['ch.1'] }, STREAMED],
  ['stays silent by the PA’s own mute', { 'main.1/mute': true }, { opened: ['ch.1'] }],
  ['stays on the stream only by the PA’s fader', { 'main.1/fader': -144 }, { notInMains: ['ch.1'] }, STREAMED],
  ['stays open past a mute group', { 'mgrp.1/mute': false }, { silenced: ['ch.2'] }],
  ['stays too low by the PA', { 'main.1/fader': -20 }, { raised: ['main.1'] }],
  ['stays too loud by a DCA', { 'dca.1/fader': 8 }, { lowered: ['dca.1'] }],
  ['stays as it is by another DCA', { 'dca.2/fader': -20 }, {}],
  ['plays on in a DCA that the scene has down', { 'ch.1/tags': '#D3', 'dca.3/fader': 0 }, {}],
])('a volunteer is told that his microphone %s, which isn’t his', async (_, now, told, always) => {
  const inMains = { 'send.main.1.on': true, 'send.main.1.level': 0, fader: 0, mute: false }
  const strip = (id: StripId, tags: string) =>
    Object.entries({ ...inMains, tags }).map(([path, value]) => [`${id}/${path}`, value])
  const speech = Object.fromEntries([...strip('ch.1', '#D1'), ...strip('ch.2', '#M1')])
  const masters = {
    'dca.1/mute': false,
    'dca.1/fader': 0,
    'dca.2/fader': 0,
    'dca.3/fader': -144,
    'main.1/mute': false,
    'main.1/fader': 0,
    'mgrp.1/mute': true,
  }
  connect({ ...speech, 'aux.1/tags': '#M1', ...masters, ...always })
  const id = await saved()
  cache.apply(changes({ 'ch.1/mute': true, ...now }), 'console')
  const volunteer = { ...ADMIN_POLICY, scope: { ...owner('ch.1').scope, strips: ['ch.1', 'ch.2'] as StripId[] } }
  const { leaves } = must(await user.run(volunteer, () => scenes.compare(id, FULL_SCENE_SCOPE)))
  const nothing = { opened: [], notInMains: [], silenced: [], offMains: [], raised: [], lowered: [] }
  expect(leaves ?? nothing).toMatchObject({ ...nothing, ...told })
})

const SILENT: EntityId[] = ['bus.1', 'ch.2']
test.each<[string, now: ParamValues, told: Partial<RecallLeaves>, saved?: ParamValues]>([
  ['muted', { 'bus.1/mute': true }, { opened: SILENT }],
  ['all the way down', { 'bus.1/fader': -144 }, { opened: SILENT }],
  ['silent by a DCA', { 'dca.1/mute': true }, { opened: SILENT }],
  ['open', { 'bus.1/mute': false }, { silenced: SILENT }, { 'bus.1/mute': true }],
  ['far too low', { 'bus.1/fader': -20 }, { raised: ['bus.1'] }],
  ['far too loud', { 'bus.1/fader': 8 }, { lowered: ['bus.1'] }, { 'bus.1/fader': -8 }],
  ['off at its output', { 'out.A.1/source.group': 'OFF' }, { outputs: ['out.A.1'] }],
  ['otherwise, but not for a few dB, nor for another mix', { 'bus.1/fader': -5, 'bus.2/mute': true }, {}],
])(
  'who has the stream’s sends, and not its fader, reads of its mix that a recall leaves it %s',
  async (_, now, told, before) => {
    const sent = (strip: StripId, mix: StripId) => ({
      [`${strip}/send.${mix}.on`]: true,
      [`${strip}/send.${mix}.level`]: 0,
    })
    // The second one is heard on the stream only.
    const speech = { 'ch.1/fader': 0, 'ch.2/fader': 0, ...sent('ch.1', 'main.1'), ...sent('ch.1', 'bus.1') }
    const others = { 'ch.3/fader': 0, ...sent('ch.3', 'bus.1'), 'bus.2/mute': false, 'dca.1/mute': false }
    const stream = { 'bus.1/mute': false, 'bus.1/fader': 0, 'bus.1/tags': '#D1', 'out.A.1/source.group': 'BUS' }
    connect({ ...speech, ...sent('ch.2', 'bus.1'), ...others, ...stream, 'out.A.1/source.index': 1, ...before })
    const id = await saved()
    cache.apply(changes({ 'ch.1/send.bus.1.level': -10, ...now }), 'console')
    const nothing = { opened: [], notInMains: [], silenced: [], offMains: [], raised: [], lowered: [], outputs: [] }
    const mixing = (strips: StripId[]): PermissionPolicy => ({
      ...musician,
      scope: { strips, sendTargets: ['bus.1'], visibleKinds: 'all' },
    })
    const leftTo = async (policy: PermissionPolicy) =>
      must(await user.run(policy, () => scenes.compare(id, FULL_SCENE_SCOPE))).leaves ?? nothing
    expect(await leftTo(mixing(['ch.1', 'ch.2']))).toMatchObject({ ...nothing, ...told })
    // Whoever has it in his ears has no strips.
    const ofMix = Object.entries(told).map(([what, items]) => [what, items.filter((item) => item !== 'ch.2')])
    expect(await leftTo(mixing([]))).toMatchObject({ ...nothing, ...Object.fromEntries(ofMix) })
  },
)

test.each<[string, ParamValues, stay: boolean]>([
  ['has them so', { 'ch.1/mute': true }, false],
  ['has one of them muted', { 'ch.8/mute': false }, true],
  ['has one of them muted, and another louder by his DCA', { 'ch.8/mute': false, 'dca.1/fader': -6 }, true],
  ['has one of them muted, and opens another by his DCA', { 'ch.8/mute': false, 'dca.1/mute': true }, false],
])('a volunteer reads that others’ microphones stay as they are where the scene %s: %j', async (_, now, stay) => {
  const inMains = { 'send.main.1.on': true, 'send.main.1.level': 0, fader: 0, mute: false }
  const strip = (id: StripId, values: object) =>
    Object.entries({ ...inMains, ...values }).map(([path, value]) => [`${id}/${path}`, value])
  const speech = [...strip('ch.1', {}), ...strip('ch.8', { mute: true }), ...strip('ch.9', { tags: '#D1' })]
  connect({ ...Object.fromEntries(speech), 'dca.1/mute': false, 'dca.1/fader': 0 })
  const id = await saved()
  cache.apply(changes(now), 'console')
  const volunteer = { ...ADMIN_POLICY, scope: { ...owner('ch.1').scope, strips: ['ch.1', 'dca.1'] as StripId[] } }
  const { leavesOthers } = must(await user.run(volunteer, () => scenes.compare(id, FULL_SCENE_SCOPE)))
  expect(leavesOthers).toBe(stay)
})

const seeing = (...visibleKinds: StripKind[]): PermissionPolicy => ({
  ...ADMIN_POLICY,
  scope: { ...ADMIN_POLICY.scope, visibleKinds },
})
test.each<[string, PermissionPolicy, played: string, told: EntityId[] | undefined]>([
  ['goes off for whoever doesn’t see the aux strips', seeing('ch', 'bus', 'main', 'mtx', 'dca'), 'OFF', undefined],
  ['plays on, and an engineer who may not patch is told', withoutRight('routing.edit'), 'BUS', ['out.A.5']],
  ['plays on, and a volunteer who patches by hand is told', owner('ch.1'), 'BUS', ['out.A.5']],
  ['plays on for a volunteer who never patches', guestWithout('ch.1', 'routing.edit'), 'BUS', undefined],
])('a headset that the scene has switched off %s', async (_, policy, played, told) => {
  const desk = connect({ 'out.A.5/source.group': 'OFF', 'out.A.5/source.index': 1, 'ch.1/fader': -10 })
  const id = await saved()
  const now = { 'out.A.5/source.group': 'BUS', 'out.A.5/source.index': 5, 'ch.1/fader': 0 }
  desk.write(now)
  cache.apply(changes(now), 'console')
  const { leaves } = must(await user.run(policy, () => scenes.compare(id, FULL_SCENE_SCOPE)))
  const recalled = must(await user.run(policy, () => scenes.recall({ id, confirmed: true })))
  expect([leaves?.outputs, recalled.leaves?.outputs]).toEqual([told, told])
  expect(desk.held.get('out.A.5/source.group')).toBe(played)
})

test('a volunteer who never patches is told that the loudspeakers of his own main stay off', async () => {
  const patch = { 'out.LCL.1/source.group': 'MAIN', 'out.LCL.1/source.index': 2, 'out.LCL.2/source.group': 'BUS' }
  connect({ ...patch, 'out.LCL.2/source.index': 1 })
  const id = await saved()
  cache.apply(changes({ 'out.LCL.1/source.group': 'OFF', 'out.LCL.2/source.group': 'OFF' }), 'console')
  const policy = guestWithout('main.1', 'routing.edit')
  const { leaves } = must(await user.run(policy, () => scenes.compare(id, FULL_SCENE_SCOPE)))
  const recalled = must(await user.run(policy, () => scenes.recall({ id, confirmed: true })))
  expect([leaves?.outputs, recalled.leaves?.outputs]).toEqual([['out.LCL.1'], ['out.LCL.1']])
})

test('a muted microphone whose fader somebody is pulling doesn’t open at his level, and whoever recalls the scene is told', async () => {
  const desk = connect({
    'ch.1/mute': false,
    'ch.1/fader': -25,
    'ch.2/mute': false,
    'ch.2/fader': -25,
    'ch.3/fader': 0,
  })
  const id = await saved()
  desk.write({ 'ch.1/mute': true, 'ch.1/fader': 5, 'ch.2/mute': true, 'ch.2/fader': 5 })
  cache.apply(changes(Object.fromEntries(desk.held)), 'console')
  // One hand is where the scene has it.
  const inHand: ParamKey[] = ['ch.1/fader', 'ch.3/fader']
  setter.isMoving = (key) => inHand.includes(key)
  const { leftToHands } = must(await scenes.recall({ id, confirmed: true }))
  expect(leftToHands?.toSorted()).toEqual(['ch.1/fader', 'ch.1/mute'])
  expect(['ch.1/mute', 'ch.1/fader', 'ch.2/mute', 'ch.2/fader'].map((key) => desk.held.get(key as ParamKey))).toEqual([
    ...[true, 5],
    ...[false, -25],
  ])
  setter.isMoving = () => false
  expect(must(await scenes.recall({ id, confirmed: true }))).not.toHaveProperty('leftToHands')
})

test('a blank by who doesn’t see the aux strips neither opens nor silences any of them by a group', async () => {
  const own = { 'ch.1/fader': -10, 'ch.1/tags': '#D1,#D2', 'dca.2/fader': 0 }
  const others = { 'mgrp.1/mute': true, 'aux.1/tags': '#M1,#D1', 'dca.1/fader': 0 }
  const desk = connect({ ...own, ...others })
  const reset = { 'ch.1/fader': -144, 'ch.1/tags': '', 'dca.2/fader': -144 }
  desk.reset = { ...reset, 'mgrp.1/mute': false, 'aux.1/tags': '', 'dca.1/fader': -144 }
  must(await user.run(seeing('ch', 'dca'), () => scenes.blank({ keepRouting: true, confirmed: true })))
  expect(Object.fromEntries(desk.held)).toEqual({ ...reset, ...others })
})

test('a guest is told whose gain his scene leaves alone, since the house plays the same input', async () => {
  const patch = { 'input.source.group': 'A', 'input.source.index': 1 }
  const desk = connect(
    Object.fromEntries(
      ['ch.1', 'ch.2'].flatMap((strip) => Object.entries(patch).map(([path, value]) => [`${strip}/${path}`, value])),
    ),
  )
  const put = (gain: ParamValues) => {
    desk.write(gain)
    cache.apply(changes(gain), 'console')
  }
  put({ 'ch.1/preamp.gain': 30 })
  const id = await saved()
  put({ 'ch.1/preamp.gain': 0 })
  const recalled = must(await user.run(owner('ch.1'), () => scenes.recall({ id, confirmed: true })))
  expect(recalled).toMatchObject({ preampsLeft: ['ch.1'] })
  const volunteer = { ...owner('ch.1'), ...withoutRight('preamp.edit'), scope: owner('ch.1').scope }
  expect(must(await user.run(volunteer, () => scenes.recall({ id, confirmed: true })))).not.toHaveProperty(
    'preampsLeft',
  )
})

test('a guest sets his own strips only, by a blank or a scene, and opens none of the house’s microphones', async () => {
  const house: ParamValues = {
    ...{ 'mgrp.1/mute': true, 'ch.2/fader': 0, 'ch.2/send.main.1.on': false },
    // The compere's name, and the PA's graphic EQ.
    ...{ 'in.A.12/name': 'Compere', 'fx.9/param.2k5': -9, 'fx.9/model': 'GEQ', 'fx.9/host.strip': 65 },
  }
  const own: ParamValues = { 'ch.1/input.source.group': 'A', 'ch.1/input.source.index': 1, 'in.A.1/name': 'Ada' }
  const show: ParamValues = {
    ...{ 'mgrp.1/mute': false, 'ch.2/fader': -144, 'ch.2/send.main.1.on': true },
    ...{ 'in.A.12/name': 'Vox', 'fx.9/param.2k5': 0, 'fx.9/model': 'GEQ', 'fx.9/host.strip': 65 },
  }
  const desk = connect({ ...own, ...show, 'ch.1/fader': -10 })
  const id = await saved()
  const now = { ...house, 'ch.1/fader': -60, 'in.A.1/name': 'Old' }
  desk.write(now)
  cache.apply(changes(now), 'console')
  const guest = { ...ADMIN_POLICY, scope: { ...ADMIN_POLICY.scope, strips: ['ch.1' as const] } }
  const isHousesOwn = () => {
    for (const [key, value] of Object.entries(house))
      expect([key, desk.held.get(key as ParamKey)]).toEqual([key, value])
  }

  must(await user.run(guest, () => scenes.recall({ id, confirmed: true })))
  expect([desk.held.get('ch.1/fader'), desk.held.get('in.A.1/name')]).toEqual([-10, 'Ada'])
  isHousesOwn()
  desk.reset = { ...show, 'ch.1/fader': -144 }
  must(await user.run(guest, () => scenes.blank({ keepRouting: false, confirmed: true })))
  expect(desk.held.get('ch.1/fader')).toBe(-144)
  isHousesOwn()
  expect(held).toBe('Song')
})

test('the backup of a blank holds what a recall before it has set', async () => {
  const desk = connect({ 'ch.1/eq.model': 'PULSE', 'ch.1/eq.param.boost': 4, 'ch.1/fader': -10 })
  const id = await saved()
  const now = { 'ch.1/eq.model': 'STD', 'ch.1/fader': 0 }
  desk.write(now)
  cache.apply(changes(now), 'console')
  desk.rebuilding = { 'ch.1/eq.model': ['ch.1/eq.param.boost'] }
  desk.reset = { 'ch.1/fader': -144 }
  const recall = scenes.recall({ id, confirmed: true })
  const { backup } = must(await scenes.blank({ keepRouting: true, confirmed: true }))
  must(await recall)
  must(await scenes.recall({ id: backup.id, confirmed: true }))
  expect(desk.held.get('ch.1/fader')).toBe(-10)
})

test('a scene that is saved while the last one still arrives holds no song but that, or is refused', async () => {
  const desk = connect({ 'ch.1/fader': -10 })
  const id = await saved()
  const arrival = new EventEmitter()
  const arrived = once(arrival, 'end').then(() => [])
  desk.driver.verifyWrites = () => arrived
  must(await scenes.recall({ id, confirmed: true }))
  // It has got lost, and the console tells what it holds of the song before.
  cache.apply([{ key: 'ch.1/fader', value: 0 }], 'console')
  expect(refusal(await scenes.save({ id, name: 'Song', scope: FULL_SCENE_SCOPE, overwrite: true }))).toBe(
    'CONFLICT The last scene is still arriving at the console; try again in a few seconds',
  )
  const saving = saved()
  cache.apply([{ key: 'ch.1/fader', value: -10 }], 'console')
  arrival.emit('end')
  expect(JSON.parse(await readFile(join(folder, `${await saving}.json`), 'utf8')).values).toEqual({ 'ch.1/fader': -10 })
})
