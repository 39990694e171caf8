import { mkdir, open, rename, rm, writeFile } from 'node:fs/promises'
import { dirname } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'

/** Leaves the old file or the new one, whatever happens meanwhile. A private one is for the computer's user alone. */
export async function replaceFile(
  file: string,
  data: string | Buffer | Iterable<string>,
  { isPrivate = false } = {},
): Promise<void> {
  const folder = dirname(file)
  await mkdir(folder, { recursive: true })
  const temporary = `${file}.tmp`
  try {
    // What a crash has left there would keep its rights.
    if (isPrivate) await rm(temporary, { force: true })
    // Unflushed, a power cut may leave the rename on the disk without the text.
    await writeFile(temporary, data, { flush: true, mode: isPrivate ? 0o600 : 0o666 })
    await renameOnceFree(temporary, file)
  } catch (error) {
    await rm(temporary, { force: true }).catch(() => {}) // it would take room on a disk that is full already
    throw error
  }
  await flushFolder(folder)
}

/** Windows may refuse while something has one of the files open: a virus scanner, or a read of our own. */
export const renameOnceFree = (from: string, to: string): Promise<void> =>
  retried(
    () => rename(from, to),
    (code) => IN_USE.has(code),
  )

/** For a second at most. */
export async function retried<T>(step: () => Promise<T>, mayPass: (code: string | undefined) => boolean): Promise<T> {
  for (const pauseMs of [10, 30, 100, 300, 500]) {
    try {
      return await step()
    } catch (error) {
      if (!mayPass((error as NodeJS.ErrnoException).code)) throw error
      await sleep(pauseMs)
    }
  }
  return step()
}

const IN_USE: ReadonlySet<string | undefined> = new Set(['EPERM', 'EACCES', 'EBUSY'])

/** A power cut may otherwise undo the rename. Windows and some network drives offer no such thing. */
async function flushFolder(folder: string): Promise<void> {
  const handle = await open(folder).catch(() => undefined)
  await handle?.sync().catch(() => {})
  await handle?.close()
}
