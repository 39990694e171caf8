/*
 * Runs the offline cache against real files in a temporary folder that is made for each test and
 * deleted after it. One test saves a console's state and loads it again; the other lays files
 * there by hand to see which of them loading moves aside.
 */
import { mkdtemp, readdir, readFile, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { nullLogger } from '../logging/Logger'
import { JsonFileStore } from './JsonFileStore'
import { OfflineCacheRepository } from './OfflineCacheRepository'

let folder: string
let copies: OfflineCacheRepository

beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), 'corvane-cache-'))
  // The clock stands still at 7, which gives the ending of `broken.json.corrupt-7` below.
  copies = new OfflineCacheRepository(new JsonFileStore(nullLogger, () => 7), folder)
})
afterEach(() => rm(folder, { recursive: true }))

const copy = {
  serial: '../A 1',
  savedAt: 42,
  topology: {
    strips: { ch: 40, aux: 8, bus: 16, main: 4, mtx: 8, dca: 16 },
    fxSlots: 16,
    muteGroups: 8,
    sourceGroups: { LCL: 8, A: 48 },
  },
  values: { 'ch.1/fader': -3, 'ch.1/mute': true, 'ch.1/name': 'Kick' },
} as const

test('a console’s last state comes back, from a file inside the folder', async () => {
  await copies.save(copy)
  // Both dots, the slash and the space each turn into an underscore, so "../A 1" names a file that
  // stays in the folder.
  expect(await readdir(folder)).toEqual(['___A_1.json'])
  expect(await copies.load(copy.serial)).toEqual(copy)
  expect(await copies.load('B')).toBeUndefined()
})

test('an unreadable copy is set aside, one of a later release is left alone', async () => {
  // The version still fits but the strips lack `dca`, so the schema refuses the copy as broken and
  // not as foreign.
  const { dca: _, ...fewerStrips } = copy.topology.strips
  const stored = { schemaVersion: 1, ...copy, topology: { ...copy.topology, strips: fewerStrips } }
  await writeFile(join(folder, 'broken.json'), JSON.stringify(stored))
  await writeFile(join(folder, 'later.json'), JSON.stringify({ schemaVersion: 2, serial: 'later' }))
  expect(await copies.load('broken')).toBeUndefined()
  expect(await copies.load('later')).toBeUndefined()
  expect((await readdir(folder)).sort()).toEqual(['broken.json.corrupt-7', 'later.json'])
  expect(await readFile(join(folder, 'later.json'), 'utf8')).toContain('"schemaVersion":2')
})
