/*
 * Checks PatchListService against real files: a service on a temporary folder saves, lists and
 * deletes, and the tests read the outcome back through the service itself. The folder and the
 * service are made anew for each test. The clock is a variable that stands at 1000 until a test
 * moves it, so time stamps can be compared exactly.
 */
import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
import type { PatchList } from '../../shared/domain/patchLists'
import { ADMIN_POLICY } from '../../shared/permissions/permissions'
import { nullLogger } from '../logging/Logger'
import { JsonFileStore } from '../persistence/JsonFileStore'
import { PatchListRepository } from '../persistence/PatchListRepository'
import { PatchListService } from './PatchListService'
import { must } from './testing/answers'

let folder: string
let now: number
let lists: PatchListService

beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), 'corvane-patch-'))
  now = 1000
  lists = serviceFor(ADMIN_POLICY)
})
afterEach(() => rm(folder, { recursive: true }))

/**
 * Services made here share the folder of the current test and differ in their policy. The clock is
 * read through a closure, so setting the variable later is enough.
 */
function serviceFor(policy: typeof ADMIN_POLICY) {
  const repository = new PatchListRepository(new JsonFileStore(nullLogger), folder)
  return new PatchListService(
    repository,
    nullLogger,
    () => policy,
    () => now,
  )
}

const all = async (): Promise<PatchList[]> => must(await lists.list())

test('a list keeps its id and its birthday when it is saved again', async () => {
  const lines = [
    { name: ' Kick In ', phantom: true },
    { name: 'Kick Out', phantom: false },
  ]
  const { id } = must(await lists.save({ name: '  Festival  ', notes: '  ', lines }))
  // Names lose the blanks around them, and notes of nothing but blanks do not come back.
  const tidied = [{ name: 'Kick In', phantom: true }, lines[1]]
  expect(await all()).toEqual([{ id, name: 'Festival', createdAt: 1000, updatedAt: 1000, lines: tidied }])

  now = 2000
  // Saving replaces the content as a whole: the two lines are gone, and only id and createdAt
  // outlive it.
  await lists.save({ id, name: 'Tour', notes: 'Two stages', lines: [] })
  expect(await all()).toEqual([{ id, name: 'Tour', notes: 'Two stages', createdAt: 1000, updatedAt: 2000, lines: [] }])
})

test('whoever edited an older list saves beside the newer one, and beside nothing when it is gone', async () => {
  const first = must(await lists.save({ name: 'Festival', lines: [] }))
  // editedFrom names the state that the editor had opened, so that a save in between can be
  // noticed.
  const edited = { id: first.id, editedFrom: first.updatedAt, name: 'Festival' }
  const evening = must(await lists.save({ ...edited, lines: [{ name: 'Evening', phantom: false }] }))
  // The clock has not moved since the first save, yet this edit must still be recognised as older
  // than the evening's.
  const tablet = must(await lists.save({ ...edited, lines: [{ name: 'Afternoon', phantom: false }] }))
  expect(tablet).toMatchObject({ name: 'Festival (2)', lines: [{ name: 'Afternoon' }] })
  expect(await all()).toEqual([evening, tablet])

  await lists.delete(first.id, true)
  // The id is gone, so the edit is kept as a new list. Its name is free again and needs no number;
  // the tablet's copy is the other of the two.
  expect(must(await lists.save({ ...edited, editedFrom: evening.updatedAt, lines: [] }))).toMatchObject({
    name: 'Festival',
  })
  expect(await all()).toHaveLength(2)
})

test('lists stand in the order of their names, numbers by value', async () => {
  // Plain text order would put Stage 10 before Stage 2, and the small o behind both.
  for (const name of ['Stage 10', 'Stage 2', 'opener']) await lists.save({ name, lines: [] })
  expect((await all()).map((list) => list.name)).toEqual(['opener', 'Stage 2', 'Stage 10'])
})

test('deleting takes a confirmation, and a second deletion is no failure', async () => {
  const { id } = must(await lists.save({ name: 'Festival', lines: [] }))
  expect(await lists.delete(id, false)).toMatchObject({ error: { code: 'VALIDATION' } })
  expect(await all()).toHaveLength(1)
  expect([(await lists.delete(id, true)).ok, (await lists.delete(id, true)).ok]).toEqual([true, true])
  expect(await all()).toEqual([])
  // Without editedFrom an unknown id is an error, unlike the edit of a deleted list above.
  expect(await lists.save({ id, name: 'Again', lines: [] })).toMatchObject({ error: { code: 'NOT_FOUND' } })
})

test('refuses what may not be done', async () => {
  const musician = serviceFor({ ...ADMIN_POLICY, role: 'musician' })
  expect(await musician.save({ name: 'Mine', lines: [] })).toMatchObject({ error: { code: 'PERMISSION_DENIED' } })
  // No such list exists, which alone would be no failure: the rights are checked first.
  expect(await musician.delete('any', true)).toMatchObject({ error: { code: 'PERMISSION_DENIED' } })
  expect(await lists.save({ name: ' ', lines: [] })).toMatchObject({ error: { code: 'VALIDATION' } })
  // An id that would lead out of the folder throws instead of giving an error result.
  await expect(lists.delete('../profiles/mine', true)).rejects.toThrow('Invalid patch list id')
})
