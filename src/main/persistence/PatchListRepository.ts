/*
 * Keeps patch lists as JSON documents named after their ids, and hands them out without the
 * version number stored beside their fields. `list` and `get` share one read, which holds the
 * content against the schema and the id against the file name, while `save` and `remove` go by the
 * id alone.
 */
import { z } from 'zod'
import type { PatchList } from '../../shared/domain/patchLists'
import { patchLinesSchema } from '../../shared/schemas/common'
import { byName } from './byName'
import { documentFile, isInPlace } from './documentFile'
import type { JsonFileStore } from './JsonFileStore'

/** One document a patch list. */
export class PatchListRepository {
  readonly #store: JsonFileStore
  readonly #folder: string

  constructor(store: JsonFileStore, folder: string) {
    this.#store = store
    this.#folder = folder
  }

  /** Those that can be read, by name. */
  async list(): Promise<PatchList[]> {
    const files = await this.#store.list(this.#folder)
    const lists = await Promise.all(files.map((file) => this.#read(file)))
    // What `#read` turned down arrives as undefined and has to go before the sorting, which needs
    // a name.
    return lists.filter((list) => list !== undefined).sort(byName)
  }

  async get(id: string): Promise<PatchList | undefined> {
    return this.#read(this.#file(id))
  }

  async save(list: PatchList): Promise<void> {
    await this.#store.write(this.#file(list.id), { schemaVersion: 1, ...list })
  }

  async remove(id: string): Promise<void> {
    await this.#store.remove(this.#file(id))
  }

  async #read(file: string): Promise<PatchList | undefined> {
    const stored = await this.#store.readOptional(file, patchListSchema)
    if (!stored || !isInPlace(file, stored)) return undefined
    const { schemaVersion: _, ...list } = stored
    return list
  }

  /**
   * Throws for an id with anything but letters, digits, "_" and "-", so that `get`, `save` and
   * `remove` reject before they reach the store.
   */
  #file(id: string): string {
    return documentFile(this.#folder, 'patch list', id)
  }
}

const patchListSchema = z.object({
  schemaVersion: z.literal(1),
  id: z.string().regex(/^[A-Za-z0-9_-]+$/),
  name: z.string().min(1).max(64),
  notes: z.string().max(2000).exactOptional(),
  createdAt: z.number(),
  updatedAt: z.number(),
  lines: patchLinesSchema,
})
