/*
 * Runs the document store against real files, in a new temporary folder for each test. The file
 * system functions are spied on, so a test can make single calls fail and so play a disk error, a
 * lock or a virus scanner. One store serves all the tests and remembers which files it could not
 * read; the new folder gives each test paths that it has not seen. Its clock stands at 42, which
 * makes the names of set-aside files predictable.
 */
import { copyFile, mkdir, mkdtemp, open, readdir, readFile, rename, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { z } from 'zod'
import { nullLogger } from '../logging/Logger'
import { JsonFileStore } from './JsonFileStore'

// With `spy` the real functions still run and are recorded, until a test gives them another
// result.
vi.mock('node:fs/promises', { spy: true })

const failure = (code: string) => Object.assign(new Error(code), { code })
/**
 * Fails one rename only. Calls add up: two in a row refuse the next two.
 */
const refuseNextRename = (code = 'EIO') => vi.mocked(rename).mockRejectedValueOnce(failure(code))

const counterSchema = z.object({ schemaVersion: z.literal(1), count: z.number() })

let dir: string
let file: string
const reported = vi.fn()
const troubles = { onUnread: vi.fn(), onForeign: vi.fn(), onUnsaved: vi.fn() }
const store = new JsonFileStore(nullLogger, () => 42, reported, troubles)

beforeEach(async () => {
  dir = await mkdtemp(join(tmpdir(), 'corvane-store-'))
  file = join(dir, 'counter.json')
  vi.clearAllMocks()
})
afterEach(() => rm(dir, { recursive: true, force: true }))

test('a written document reads back, and nothing else lies beside it', async () => {
  const nested = join(dir, 'new', 'counter.json')
  await store.write(nested, { schemaVersion: 1, count: 7 })
  expect(await store.read(nested, counterSchema)).toEqual({ schemaVersion: 1, count: 7 })
  expect(await readdir(join(dir, 'new'))).toEqual(['counter.json'])
})

test('writes and removals of a file happen in the order asked, past a failing one', async () => {
  refuseNextRename()
  // All four are queued at once. A step starts when the one before has settled, failed or not, so
  // the refused rename hits count 1 and count 4 is written last.
  const [failing, ...others] = [1, 2, 3, 4].map((count) => store.write(file, { schemaVersion: 1, count }))
  await expect(failing).rejects.toThrow('EIO')
  await Promise.all(others)
  expect(await store.read(file, counterSchema)).toMatchObject({ count: 4 })

  await Promise.all([store.write(file, {}), store.write(file, {}), store.remove(file)])
  expect(await readdir(dir)).toEqual([])
  // Removing a file that is already gone is no error.
  await store.remove(file)
})

test.each([
  ['no JSON', '{ nope'],
  ['an empty file', ''],
  ['a broken field', '{"schemaVersion":1,"count":"many"}'],
  ['a broken document without a version', '{"count":"many"}'],
])('%s is set aside and reported', async (_, text) => {
  // The last case also fails on `schemaVersion`, but without a number there it counts as broken,
  // not as a document of another release.
  await writeFile(file, text)
  expect(await store.readOptional(file, counterSchema)).toBeUndefined()
  expect(await readFile(`${file}.corrupt-42`, 'utf8')).toBe(text)
  // The new name ends in `.corrupt-42`, so a listing of `.json` files passes it over.
  expect(await store.list(dir)).toEqual([])
  expect(reported).toHaveBeenCalledExactlyOnceWith(file, `${file}.corrupt-42`)
})

test('a broken document that can’t be moved aside is copied, or else stays where it is', async () => {
  await writeFile(file, '{ nope')
  refuseNextRename()
  vi.mocked(copyFile).mockRejectedValueOnce(failure('ENOSPC'))
  expect(await store.readOptional(file, counterSchema)).toBeUndefined()
  // Rename and copy have both failed, so the file is marked as unread, and that mark refuses the
  // write.
  await expect(store.write(file, {})).rejects.toThrow('nothing is saved over it')

  refuseNextRename()
  // The mark stops writes, not reads: this one finds the same broken text, and the copy now
  // succeeds where the rename fails.
  expect(await store.readOptional(file, counterSchema)).toBeUndefined()
  expect(await readFile(`${file}.corrupt-42`, 'utf8')).toBe('{ nope')
})

test('a write that fails leaves the old document and nothing else', async () => {
  await store.write(file, { schemaVersion: 1, count: 1 })
  refuseNextRename()
  await expect(store.write(file, { schemaVersion: 1, count: 2 })).rejects.toThrow('EIO')
  expect(await store.read(file, counterSchema)).toMatchObject({ count: 1 })
  expect(await readdir(dir)).toEqual(['counter.json'])
})

test('what a kill has left of a new document goes, but nothing that is being written', async () => {
  await writeFile(join(dir, 'killed.json.tmp'), '{"schema')
  const saving = store.write(file, { schemaVersion: 1, count: 1 })
  // Each listing queues the removal of any `.tmp` it sees behind the pending steps of its
  // document, so it can't take away a file that a write is still filling.
  while (!(await readdir(dir)).includes('counter.json')) await store.list(dir)
  await saving
  // `list` doesn't wait for the removals it queues; `flush` does.
  await store.flush()
  expect(await readdir(dir)).toEqual(['counter.json'])
})

test('a document that a virus scanner holds for a moment is saved all the same', async () => {
  refuseNextRename('EPERM')
  refuseNextRename('EBUSY')
  // The first two attempts are refused and the third goes through, so the caller never sees the
  // error.
  await store.write(file, { schemaVersion: 1, count: 2 })
  expect(await store.read(file, counterSchema)).toMatchObject({ count: 2 })
})

test('a document of another release stays where it is until one of this release takes its place', async () => {
  await writeFile(file, '{"schemaVersion":3}')
  await expect(store.read(file, counterSchema)).rejects.toMatchObject({ name: 'PersistenceError', code: 'VALIDATION' })
  // A foreign document is also marked as unread, which is why it can't be removed.
  await expect(store.remove(file)).rejects.toThrow('counter.json could not be read')
  expect(await readdir(dir)).toEqual(['counter.json'])
  // The write first moves version 3 aside, which lifts the mark, and then saves in the free place.
  await store.write(file, { schemaVersion: 1, count: 5 })
  expect(await store.read(file, counterSchema)).toMatchObject({ count: 5 })
  expect(await readFile(`${file}.version-3-42`, 'utf8')).toBe('{"schemaVersion":3}')
  expect(reported).not.toHaveBeenCalled()
  expect(troubles.onForeign).toHaveBeenCalledExactlyOnceWith(file)
  expect(troubles.onUnread).not.toHaveBeenCalled()
})

test('a document that can’t be read for a moment is read a moment later', async () => {
  await store.write(file, { schemaVersion: 1, count: 7 })
  // Two failures in a row, then the real function again: the retries must last for a third
  // attempt.
  vi.mocked(readFile).mockRejectedValueOnce(failure('EBUSY')).mockRejectedValueOnce(failure('EMFILE'))
  expect(await store.readOptional(file, counterSchema)).toMatchObject({ count: 7 })
  expect(troubles.onUnread).not.toHaveBeenCalled()
})

test('a document that can’t be read is told of once, and never written over or removed until it has been read', async () => {
  await store.write(file, { schemaVersion: 1, count: 7 })
  // Fails every read from here on, so that the retries run out as well.
  const locked = vi.mocked(readFile).mockRejectedValue(failure('EACCES'))
  expect(await store.readOptional(file, counterSchema)).toBeUndefined()
  // The file is marked by now: this read tries just once and reports nothing.
  expect(await store.readOptional(file, counterSchema)).toBeUndefined()
  expect(troubles.onUnread).toHaveBeenCalledExactlyOnceWith(file)
  await expect(store.write(file, { schemaVersion: 1, count: 0 })).rejects.toThrow('nothing is saved over it')
  await expect(store.remove(file)).rejects.toThrow('nothing is saved over it')

  // Brings the real `readFile` back. The read that follows succeeds and lifts the mark, so the
  // last write is accepted.
  locked.mockReset()
  expect(await store.read(file, counterSchema)).toMatchObject({ count: 7 })
  await store.write(file, { schemaVersion: 1, count: 8 })
})

test('a save is told as done only when a power cut can’t undo it', async () => {
  const folder = await open(dir)
  // File handles share a prototype, and a spy there also sees the handles that the store opens.
  // The folder is opened only to get at it.
  const sync = vi.spyOn(Object.getPrototypeOf(folder), 'sync')
  await folder.close()
  await store.write(file, { schemaVersion: 1, count: 7 })
  const renamed = vi.mocked(rename).mock.invocationCallOrder[0]
  expect(vi.mocked(open)).toHaveBeenLastCalledWith(dir)
  // A rename changes the folder, so the folder has to be synced after it. `NaN` fails the
  // comparison if no rename was recorded.
  expect(sync.mock.invocationCallOrder.at(-1)).toBeGreaterThan(renamed ?? Number.NaN)
  sync.mockRestore()
})

test('a document saved by hand in an editor that marks its texts is read', async () => {
  // `JSON.parse` refuses a leading byte order mark, so it has to be cut off first.
  await writeFile(file, '\uFEFF{"schemaVersion":1,"count":7}')
  expect(await store.read(file, counterSchema)).toMatchObject({ count: 7 })
})

test('a broken document that is replaced while it is read takes nothing with it', async () => {
  await writeFile(file, '{"schemaVersion":1,"count":"many"}')
  let saved: Promise<void> | undefined
  const savedMeanwhile = {
    safeParse: (value: unknown) => {
      // Queued in the middle of the read, this write runs before the broken text can be set aside.
      // The store then finds another text in the file and reads again; `??=` keeps that second
      // pass from saving once more.
      saved ??= store.write(file, { schemaVersion: 1, count: 8 })
      return counterSchema.safeParse(value)
    },
  }
  expect(await store.read(file, savedMeanwhile)).toMatchObject({ count: 8 })
  await saved
  expect(await readdir(dir)).toEqual(['counter.json'])
})

test('a quit can wait for every document', async () => {
  for (const count of [1, 2]) void store.write(file, { schemaVersion: 1, count })
  void store.write(join(dir, 'other.json'), {})
  await store.flush()
  expect(await readdir(dir)).toEqual(['counter.json', 'other.json'])
  expect(await store.read(file, counterSchema)).toMatchObject({ count: 2 })
})

test('old documents are upgraded in memory only', async () => {
  await writeFile(file, '{"seven":7}')
  // A document without a version counts as version 0. The result says 1, for which there is no
  // migration, so the upgrade ends there.
  const migrations = { 0: ({ seven }: Record<string, unknown>) => ({ schemaVersion: 1, count: seven }) }
  expect(await store.read(file, counterSchema, migrations)).toEqual({ schemaVersion: 1, count: 7 })
  expect(await readFile(file, 'utf8')).toBe('{"seven":7}')
})

test('missing and unreadable files are told apart', async () => {
  await expect(store.read(file, counterSchema)).rejects.toMatchObject({ code: 'NOT_FOUND' })
  // A folder in the file's place is there but can't be read, hence `IO` and not `NOT_FOUND`.
  await mkdir(file)
  await expect(store.read(file, counterSchema)).rejects.toMatchObject({ code: 'IO' })
  // A missing folder is simply empty and isn't reported, unlike the locked one below.
  expect(await store.list(join(dir, 'nowhere'))).toEqual([])
  expect(troubles.onUnread).toHaveBeenCalledExactlyOnceWith(file)
  const locked = vi.mocked(readdir).mockRejectedValue(failure('EACCES'))
  expect(await store.list(dir)).toEqual([])
  expect(troubles.onUnread).toHaveBeenLastCalledWith(dir)
  locked.mockReset()
})
