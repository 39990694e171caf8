import { join } from 'node:path'
import { z } from 'zod'
import { PROFILE_SCHEMA_VERSION, type Profile, type ProfileSummary } from '../../shared/schemas/profile'
import { documentFile, isInPlace } from './documentFile'
import type { JsonFileStore } from './JsonFileStore'
import { readHead } from './readHead'
import { readProfile } from './readProfile'

/** One document a profile, and which of them is active. */
export class ProfileRepository {
  readonly #store: JsonFileStore
  readonly #folder: string
  readonly #appStateFile: string

  constructor(store: JsonFileStore, folder: string, appStateFile: string) {
    this.#store = store
    this.#folder = folder
    this.#appStateFile = appStateFile
  }

  /** Those that can be read, by name. */
  async list(): Promise<ProfileSummary[]> {
    const summaries: ProfileSummary[] = []
    for (const file of await this.#store.list(this.#folder)) {
      const summary = await this.#summary(file)
      if (summary && isInPlace(file, summary)) summaries.push(summary)
    }
    return summaries.sort((a, b) => a.name.localeCompare(b.name))
  }

  /** Fails with a `PersistenceError`. */
  async get(id: string): Promise<Profile> {
    return this.#store.read(this.#file(id), profileDocument)
  }

  async save(profile: Profile): Promise<void> {
    await this.#store.writeText(this.#file(profile.id), profileText(profile))
  }

  async remove(id: string): Promise<void> {
    await this.#store.remove(this.#file(id))
  }

  async getActiveId(): Promise<string | undefined> {
    return (await this.#store.readOptional(this.#appStateFile, appStateSchema))?.activeProfileId
  }

  /** Which profile was active, or what is in it, could not be read: it may be there again at the next start. */
  isLastActiveUnread(id: string | undefined): boolean {
    return this.#store.isUnread(id === undefined ? this.#appStateFile : join(this.#folder, `${id}.json`))
  }

  async setActiveId(activeProfileId: string): Promise<void> {
    await this.#store.write(this.#appStateFile, { activeProfileId })
  }

  async #summary(file: string): Promise<ProfileSummary | undefined> {
    const head = summarySchema.safeParse(await readHead(file, 'connections'))
    const profile = head.success ? head.data : await this.#store.readOptional(file, profileDocument)
    return profile && { id: profile.id, name: profile.name, updatedAt: profile.updatedAt }
  }

  #file(id: string): string {
    return documentFile(this.#folder, 'profile', id)
  }
}

const profileDocument = { safeParse: (input: unknown) => readProfile(input) }

const summarySchema = z.object({
  schemaVersion: z.literal(PROFILE_SCHEMA_VERSION),
  id: z.string(),
  name: z.string().min(1).max(64),
  updatedAt: z.number(),
})

/** As the store writes documents, but layout by layout: faders get through while each of them goes to the disk. */
function* profileText(profile: Profile): Generator<string> {
  const [before = '', behind = ''] = JSON.stringify({ ...profile, layouts: [] }, null, 2).split(NO_LAYOUTS)
  yield before
  if (profile.layouts.length === 0) yield NO_LAYOUTS
  for (const [at, layout] of profile.layouts.entries()) {
    // Inside two lists it has the indentation that it gets in the file.
    yield at === 0 ? '\n  "layouts": [\n' : ',\n'
    yield JSON.stringify([[layout]], null, 2).slice('[\n  [\n'.length, -'\n  ]\n]'.length)
  }
  if (profile.layouts.length > 0) yield '\n  ]'
  yield behind
}

const NO_LAYOUTS = '\n  "layouts": []'

const appStateSchema = z.object({ activeProfileId: z.string().optional() })
