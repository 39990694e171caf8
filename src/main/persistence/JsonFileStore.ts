import { copyFile, readdir, readFile, rm } from 'node:fs/promises'
import { basename, join } from 'node:path'
import type { CategoryLogger } from '../logging/Logger'
import { renameOnceFree, replaceFile, retried } from './replaceFile'

type PersistenceErrorCode = 'NOT_FOUND' | 'VALIDATION' | 'IO'

export class PersistenceError extends Error {
  override readonly name = 'PersistenceError'

  constructor(
    readonly code: PersistenceErrorCode,
    message: string,
    cause?: unknown,
  ) {
    super(message, { cause })
  }
}

export const isMissing = (error: unknown): boolean => error instanceof PersistenceError && error.code === 'NOT_FOUND'

/** For `catch`: absent when there is no such document. One that can't be read must not be taken for none and overwritten. */
export function absentWhenMissing(error: unknown): undefined {
  if (!isMissing(error)) throw error
}

/** For `catch`: absent also when the document can't be read. */
export function absentWhenUnreadable(error: unknown): undefined {
  if (!(error instanceof PersistenceError)) throw error
}

/** What the store needs of a schema; every Zod schema has it. */
export interface DocumentSchema<T> {
  safeParse(value: unknown, options?: { jitless: boolean }): DocumentReading<T> | Promise<DocumentReading<T>>
}

export type DocumentReading<T> =
  { success: true; data: T } | { success: false; error: { issues: readonly DocumentIssue[] } }

interface DocumentIssue {
  readonly path: readonly PropertyKey[]
  readonly message: string
}

/** Turns a document of one `schemaVersion` into the same document of a later one. */
type Migration = (document: Record<string, unknown>) => Record<string, unknown>

type Migrations = Readonly<Record<number, Migration>>

/** What the engineer has to know, since no answer to a request of his tells him. */
export interface StoreTroubles {
  /** The document is there, and nothing is written over it until it has been read. */
  onUnread?(file: string): void
  /** The same for a document of another release, which no second try will read: the next write moves it aside. */
  onForeign?(file: string): void
  onUnsaved?(file: string, error: unknown): void
}

/**
 * The documents kept between runs, a JSON file each. A write leaves the old document or the new one, whatever
 * happens meanwhile; a file that can't be understood is set aside and reported, never overwritten. Nor is one that is
 * there but can't be read: it may hold a whole show.
 */
export class JsonFileStore {
  readonly #log: CategoryLogger
  readonly #now: () => number
  readonly #onQuarantine: ((file: string, target: string) => void) | undefined
  readonly #troubles: StoreTroubles
  /** The last pending step of each file, by the path as callers write it. */
  readonly #queues = new Map<string, Promise<unknown>>()
  readonly #unread = new Set<string>()
  /** Those of another release, with their version. */
  readonly #foreign = new Map<string, number>()

  constructor(
    log: CategoryLogger,
    now = Date.now,
    onQuarantine?: (file: string, target: string) => void,
    troubles: StoreTroubles = {},
  ) {
    this.#log = log
    this.#now = now
    this.#onQuarantine = onQuarantine
    this.#troubles = troubles
  }

  /** Fails with a `PersistenceError`. A migrated document stays on the disk as it was until it is written again. */
  async read<T>(file: string, schema: DocumentSchema<T>, migrations: Migrations = {}): Promise<T> {
    const text = await this.#readText(file)
    const reading = await understand(text, schema, migrations)
    if ('foreignVersion' in reading) {
      const schemaVersion = reading.foreignVersion
      this.#noteUnread(file, 'onForeign')
      this.#foreign.set(file, schemaVersion)
      this.#log.warn('Document is for another schema version; left in place', { file, schemaVersion })
      throw new PersistenceError('VALIDATION', `Unsupported schema version ${schemaVersion} in ${file}`, reading.cause)
    }
    this.#unread.delete(file)
    this.#foreign.delete(file)
    if ('document' in reading) return reading.document
    const isSetAside = await this.#setAside(file, text)
    // A write has replaced the file meanwhile: the new document is the one to read.
    if (!isSetAside) return this.read(file, schema, migrations)
    throw new PersistenceError('VALIDATION', reading.problem(file), reading.cause)
  }

  /** Like `read`, but absent when there is no document or none that can be read. */
  async readOptional<T>(file: string, schema: DocumentSchema<T>): Promise<T | undefined> {
    try {
      return await this.read(file, schema)
    } catch (err) {
      if (!isMissing(err)) this.#log.warn('Ignoring unreadable document', { file, err })
      return undefined
    }
  }

  /** Done when the file has been replaced; fails with the file system's own error. */
  async write(file: string, data: unknown): Promise<void> {
    // Now, not when its turn comes: the caller may go on changing the data.
    return this.writeText(file, [JSON.stringify(data, null, 2)])
  }

  /** The same for a document that is written out part by part, once it is its turn: nobody may change it meanwhile. */
  async writeText(file: string, text: Iterable<string>): Promise<void> {
    await this.#enqueue(file, async () => {
      await this.#moveForeign(file)
      this.#refuseUnread(file)
      try {
        await replaceFile(file, text)
      } catch (error) {
        this.#troubles.onUnsaved?.(file, error)
        throw error
      }
    })
  }

  async remove(file: string): Promise<void> {
    await this.#enqueue(file, () => {
      this.#refuseUnread(file)
      return rm(file, { force: true })
    })
  }

  /** The document is there, but could not be read when it was last asked for. */
  isUnread(file: string): boolean {
    return this.#unread.has(file)
  }

  /** Done when nothing is left to be written. */
  async flush(): Promise<void> {
    while (this.#queues.size > 0) await Promise.all(this.#queues.values())
  }

  /** The files of a directory, unsorted; none when it can't be listed, which is told like a document that can't be read. */
  async list(dir: string, ext = '.json'): Promise<string[]> {
    const names = await retried(() => readdir(dir), isThere).catch((error) => {
      if (isThere(error.code)) this.#noteUnread(dir)
      return []
    })
    // What a kill has left of a new document: no later write would take its place.
    for (const left of names.filter((name) => name.endsWith(`${ext}.tmp`)))
      void this.#enqueue(join(dir, left.slice(0, -'.tmp'.length)), () => rm(join(dir, left), { force: true }))
    return names.filter((name) => name.endsWith(ext)).map((name) => join(dir, name))
  }

  async #readText(file: string): Promise<string> {
    const read = () => readFile(file, 'utf8')
    try {
      // Whoever has it open for a moment, such as a virus scanner, must not cost the engineer his show.
      return await (this.isUnread(file) ? read() : retried(read, isThere))
    } catch (cause) {
      if (!isThere((cause as NodeJS.ErrnoException).code)) {
        this.#unread.delete(file)
        throw new PersistenceError('NOT_FOUND', `Not found: ${file}`, cause)
      }
      this.#noteUnread(file)
      throw new PersistenceError('IO', `Cannot read ${file}`, cause)
    }
  }

  #noteUnread(file: string, trouble: 'onUnread' | 'onForeign' = 'onUnread'): void {
    if (this.isUnread(file)) return
    this.#unread.add(file)
    this.#troubles[trouble]?.(file)
  }

  /** Its own release still understands it; this one must be able to keep its settings. */
  async #moveForeign(file: string): Promise<void> {
    const version = this.#foreign.get(file)
    if (version === undefined) return
    const target = `${file}.version-${version}-${Math.floor(this.#now())}`
    await renameOnceFree(file, target).catch((error: NodeJS.ErrnoException) => {
      if (isThere(error.code)) throw error // else somebody has deleted it by hand
    })
    this.#foreign.delete(file)
    this.#unread.delete(file)
    this.#log.warn('Kept a document of another version beside the new one', { file, target })
  }

  #refuseUnread(file: string): void {
    if (!this.isUnread(file)) return
    throw new PersistenceError('IO', `${basename(file)} could not be read, so nothing is saved over it.`)
  }

  /** False when the file no longer holds the text that could not be understood. */
  #setAside(file: string, text: string): Promise<boolean> {
    return this.#enqueue(file, async () => {
      const current = await readFile(file, 'utf8').catch(() => undefined)
      if (current !== text) return false
      const target = `${file}.corrupt-${Math.floor(this.#now())}`
      const err = await renameOnceFree(file, target)
        .catch(() => copyFile(file, target))
        .catch((failure: unknown) => failure)
      if (err !== undefined) this.#unread.add(file) // it still lies in its place, where the next write would replace it
      this.#log.error('Quarantined invalid document', { file, target, ...(err !== undefined && { err }) })
      this.#onQuarantine?.(file, target)
      return true
    })
  }

  #enqueue<T>(file: string, step: () => Promise<T>): Promise<T> {
    const result = (this.#queues.get(file) ?? Promise.resolve()).then(step)
    const settled = result
      .catch(() => {})
      .then(() => {
        if (this.#queues.get(file) === settled) this.#queues.delete(file)
      })
    this.#queues.set(file, settled)
    return result
  }
}

/** Editors on Windows put a mark before the text. */
export const parseJson = (text: string): unknown => JSON.parse(text.replace(/^\uFEFF/, ''))

type Reading<T> =
  { document: T } | { foreignVersion: number; cause: unknown } | { problem: (file: string) => string; cause: unknown }

async function understand<T>(text: string, schema: DocumentSchema<T>, migrations: Migrations): Promise<Reading<T>> {
  let stored: unknown
  try {
    stored = parseJson(text)
  } catch (cause) {
    return { problem: (file) => `Corrupt JSON in ${file}`, cause }
  }
  let upgraded: unknown
  try {
    upgraded = upgrade(stored, migrations)
  } catch (cause) {
    return { problem: (file) => `Invalid document ${file}: ${String(cause)}`, cause }
  }
  // A schema compiled for speed takes longer than to read these few documents without, most of it during the start.
  const result = await schema.safeParse(upgraded, { jitless: true })
  if (result.success) return { document: result.data }
  const { issues } = result.error
  // Written by a newer or older release: that one still understands it.
  if (issues.some(({ path }) => path[0] === 'schemaVersion')) {
    const version = isRecord(upgraded) ? upgraded.schemaVersion : undefined
    if (typeof version === 'number') return { foreignVersion: version, cause: result.error }
  }
  return { problem: (file) => `Invalid document ${file}: ${issuesText(issues)}`, cause: result.error }
}

function upgrade(document: unknown, migrations: Migrations): unknown {
  if (!isRecord(document)) return document
  const version = typeof document.schemaVersion === 'number' ? document.schemaVersion : 0
  const migrate = migrations[version]
  return migrate ? upgrade(migrate(document), migrations) : document
}

const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value)

export const issuesText = (issues: readonly DocumentIssue[]): string =>
  issues
    .map(({ path, message }) => (path.length > 0 ? `${path.map(String).join('.')}: ${message}` : message))
    .join('; ')

/** Below a file that stands where a folder should be there is nothing either. */
const isThere = (code: string | undefined) => code !== 'ENOENT' && code !== 'ENOTDIR'
