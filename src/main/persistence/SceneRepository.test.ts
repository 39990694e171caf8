/*
 * Checks the scene list against real files in a temporary folder: three scenes saved by the
 * repository, one of which is then cut short, and a fourth written as JSON on a single line.
 */
import { mkdtemp, readdir, readFile, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { FULL_SCENE_SCOPE, type LocalScene } from '../../shared/domain/scenes'
import { nullLogger } from '../logging/Logger'
import { JsonFileStore } from './JsonFileStore'
import { SceneRepository } from './SceneRepository'

test('the list tells scenes by their first lines, also those written by hand, and sets aside what is cut off', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'corvane-scenes-'))
  onTestFinished(() => rm(folder, { recursive: true }))
  const scenes = new SceneRepository(new JsonFileStore(nullLogger, () => 42), folder)
  // The notes imitate the line where a head ends. JSON escapes their line break, so the search for
  // that line passes them over.
  const scene = (id: string, name: string, updatedAt = 2): LocalScene => ({
    id,
    name,
    source: 'local',
    notes: 'As in the script:\n  "values": {',
    createdAt: 1,
    updatedAt,
    scope: FULL_SCENE_SCOPE,
    values: { 'ch.1/fader': -10 },
  })
  await scenes.save(scene('a', 'Opener'))
  await scenes.save(scene('c', 'Cut off'))
  await scenes.save(scene('d', 'Opener', 3))
  // Without indentation `readHead` finds no such line, and the whole document is read instead.
  await writeFile(join(folder, 'b.json'), JSON.stringify({ schemaVersion: 1, ...scene('b', 'By hand') }))
  const text = await readFile(join(folder, 'c.json'), 'utf8')
  // The head is still complete, but the closing brace on its own line is gone. That leads to the
  // full read, which sets the file aside.
  await writeFile(join(folder, 'c.json'), text.slice(0, -20))

  const { values: _, ...opener } = scene('a', 'Opener')
  expect(await scenes.list()).toEqual([
    { ...opener, id: 'b', name: 'By hand' },
    { ...opener, id: 'd', updatedAt: 3 },
    opener,
  ])
  expect(await readdir(folder)).toEqual(['a.json', 'b.json', 'c.json.corrupt-42', 'd.json'])
})
