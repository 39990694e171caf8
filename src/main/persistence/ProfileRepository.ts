import { join } from 'node:path'
import { z } from 'zod'
import { PROFILE_SCHEMA_VERSION, type Profile, type ProfileSummary } from '../../shared/schemas/profile'
import { documentFile, isInPlace } from './documentFile'
import type { JsonFileStore } from './JsonFileStore'
import { pausesBetween } from './longWork'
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
    await this.#store.writeText(this.#file(profile.id), await profileText(profile))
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

/** As the store writes documents, but with room for faders between the layouts. */
async function profileText(profile: Profile): Promise<string[]> {
  const [before = '', behind = ''] = JSON.stringify({ ...profile, layouts: [] }, null, 2).split(NO_LAYOUTS)
  if (profile.layouts.length === 0) return [before, NO_LAYOUTS, behind]
  const parts: string[] = []
  const pause = pausesBetween()
  for (const layout of profile.layouts) {
    await pause()
    parts.push(`${parts.length > 0 ? ',' : ''}\n${JSON.stringify(layout, null, 2)}`.replaceAll('\n', '\n    '))
  }
  return [before, '\n  "layouts": [', ...parts, '\n  ]', behind]
}

const NO_LAYOUTS = '\n  "layouts": []'

const appStateSchema = z.object({ activeProfileId: z.string().optional() })
