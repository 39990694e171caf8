import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { nullLogger } from '../../src/main/logging/Logger'
import { JsonFileStore } from '../../src/main/persistence/JsonFileStore'
import { ProfileRepository } from '../../src/main/persistence/ProfileRepository'
import { SceneRepository } from '../../src/main/persistence/SceneRepository'
import { ProfileService } from '../../src/main/services/ProfileService'
import { createDefaultProfile } from '../../src/shared/defaults/profile'
import { FULL_SCENE_SCOPE } from '../../src/shared/domain/scenes'
import type { LayoutDocument } from '../../src/shared/schemas/layout'
import { atMost, type BenchRow } from './figures'

const SCENES = 200
const VALUES = 17_000
const LAYOUTS = 500

/** What somebody with many documents waits for, and how long everybody's faders stand still meanwhile. */
export async function bench(): Promise<BenchRow[]> {
  const folder = await mkdtemp(join(tmpdir(), 'corvane-documents-'))
  try {
    return [await listScenes(join(folder, 'scenes')), await saveProfile(folder)]
  } finally {
    await rm(folder, { recursive: true })
  }
}

async function listScenes(folder: string): Promise<BenchRow> {
  const values = Object.fromEntries(Array.from({ length: VALUES }, (_, at) => [`ch.1/eq.band.${at}.gain`, at / 7]))
  const scene = { name: 'Song', source: 'local', createdAt: 1, updatedAt: 1, scope: FULL_SCENE_SCOPE, values } as const
  const store = new JsonFileStore(nullLogger)
  for (let at = 0; at < SCENES; at++) {
    await store.write(join(folder, `${at}.json`), { schemaVersion: 1, id: `${at}`, ...scene })
  }
  const startedAt = performance.now()
  await new SceneRepository(store, folder).list()
  return atMost(`first list of ${SCENES} full scenes`, performance.now() - startedAt, 'ms', 1000)
}

async function saveProfile(folder: string): Promise<BenchRow> {
  const repository = new ProfileRepository(
    new JsonFileStore(nullLogger),
    join(folder, 'profiles'),
    join(folder, 'app-state.json'),
  )
  await repository.save({ ...createDefaultProfile('p', 'Tour', 1), layouts: Array.from({ length: LAYOUTS }, layout) })
  await repository.setActiveId('p')
  const profiles = new ProfileService(repository, { openJson: never, saveJson: never }, nullLogger, '')
  await profiles.init()
  // The shortest of three: a busy computer stands still by itself.
  const standstills = [
    await standstillOfSave(profiles),
    await standstillOfSave(profiles),
    await standstillOfSave(profiles),
  ]
  const name = `longest standstill while a profile of ${LAYOUTS} layouts is saved`
  return atMost(name, Math.min(...standstills), 'ms', 20)
}

async function standstillOfSave(profiles: ProfileService): Promise<number> {
  const { preferences, ...profile } = structuredClone(profiles.getActive())
  let longest = 0
  let last = performance.now()
  let next = setImmediate(function look() {
    longest = Math.max(longest, performance.now() - last)
    last = performance.now()
    next = setImmediate(look)
  })
  await profiles.save({ ...profile, preferences: { ...preferences, stripWidth: preferences.stripWidth + 1 } })
  clearImmediate(next)
  return longest
}

const never = async () => undefined

const layout = (_: unknown, at: number): LayoutDocument => ({
  schemaVersion: 1,
  id: `layout-${at}`,
  name: `Layout ${at}`,
  createdAt: 1,
  updatedAt: 1,
  pages: [{ id: 'page', name: 'Page', columns: 48, rows: 27, widgets: Array.from({ length: 70 }, fader) }],
})

const fader = (_: unknown, at: number): LayoutDocument['pages'][number]['widgets'][number] => ({
  id: `fader-${at}`,
  type: 'fader',
  binding: 'ch.1/fader',
  rect: { x: at % 48, y: Math.floor(at / 48), w: 1, h: 1 },
  z: 0,
  locked: false,
  hidden: false,
  style: { background: '#112233' },
  orientation: 'vertical',
  showScale: true,
  showLabel: true,
})
