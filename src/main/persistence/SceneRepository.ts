/*
 * Stores each scene as a JSON document named after its id, and lists scenes without parsing their
 * values where it can. Listing tries the head of a file first and falls back on the whole
 * document; `get` and `exists` always read it whole. Whatever is written has passed the same
 * schema that reading applies.
 */
import { z } from 'zod'
import type { LocalScene, SceneSummary } from '../../shared/domain/scenes'
import { paramValuesSchema, sceneScopeSchema } from '../../shared/schemas/common'
import { byName } from './byName'
import { documentFile, isInPlace } from './documentFile'
import type { JsonFileStore } from './JsonFileStore'
import { readHead } from './readHead'

/** One document a scene. */
export class SceneRepository {
  readonly #store: JsonFileStore
  readonly #folder: string

  constructor(store: JsonFileStore, folder: string) {
    this.#store = store
    this.#folder = folder
  }

  /** Those that can be read, by name; of one name the newest first, which holds what was mended. */
  async list(): Promise<SceneSummary[]> {
    const summaries: SceneSummary[] = []
    // One file after another, so that no more than one scene is being read for the list at a time.
    for (const file of await this.#store.list(this.#folder)) {
      const summary = await this.#summary(file)
      if (summary && isInPlace(file, summary)) summaries.push(summary)
    }
    // The dates count only when the names compare as equal: of two called "Opener", the one
    // updated at 3 comes before the one updated at 2.
    return summaries.sort((a, b) => byName(a, b) || b.updatedAt - a.updatedAt)
  }

  /** Fails with a `PersistenceError`. */
  async get(id: string): Promise<LocalScene> {
    const { schemaVersion: _, ...scene } = await this.#store.read(this.#file(id), sceneSchema)
    return scene
  }

  /**
   * A file that is there but doesn't fit the schema counts as no scene.
   */
  async exists(id: string): Promise<boolean> {
    return (await this.#store.readOptional(this.#file(id), sceneSchema)) !== undefined
  }

  /** Fails for a scene that could not be read again. */
  async save(scene: LocalScene): Promise<void> {
    // Parsing comes before writing: a name of 65 characters throws here, and the document stored
    // earlier stays untouched.
    await this.#store.write(this.#file(scene.id), sceneSchema.parse({ schemaVersion: 1, ...scene }))
  }

  async remove(id: string): Promise<void> {
    await this.#store.remove(this.#file(id))
  }

  async #summary(file: string): Promise<SceneSummary | undefined> {
    const head = headSchema.safeParse(await readHead(file, 'values'))
    // The empty values only complete the shape that `summaryOf` takes, which drops them again. A
    // head that is absent or doesn't fit leads to the full read.
    const scene = head.success ? { ...head.data, values: {} } : await this.#store.readOptional(file, sceneSchema)
    return scene && summaryOf(scene)
  }

  #file(id: string): string {
    return documentFile(this.#folder, 'scene', id)
  }
}

/** The scene without what it holds. */
export function summaryOf(scene: LocalScene & { schemaVersion?: number }): SceneSummary {
  const { schemaVersion: _, values: _values, ...summary } = scene
  return summary
}

const sceneSchema = z.object({
  schemaVersion: z.literal(1),
  id: z.string().min(1),
  name: z.string().min(1).max(64),
  source: z.literal('local'),
  notes: z.string().max(2000).exactOptional(),
  createdAt: z.number(),
  updatedAt: z.number(),
  consoleSerial: z.string().exactOptional(),
  paramCount: z.number().exactOptional(),
  scope: sceneScopeSchema,
  values: paramValuesSchema,
})

/**
 * Derived from the full schema, so that a head has to keep the same limits as the document it
 * stands for.
 */
const headSchema = sceneSchema.omit({ values: true })
