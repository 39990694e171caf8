import { join } from 'node:path'
import { z } from 'zod'
import { type Profile, type ProfileSummary, profileSchema } from '../../shared/schemas/profile'
import { byName } from './byName'
import { documentFile, isInPlace } from './documentFile'
import type { JsonFileStore } from './JsonFileStore'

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
    const files = await this.#store.list(this.#folder)
    const summaries = await Promise.all(files.map((file) => this.#summary(file)))
    return summaries.filter((summary) => summary !== undefined).sort(byName)
  }

  /** Fails with a `PersistenceError`. */
  async get(id: string): Promise<Profile> {
    return this.#store.read(this.#file(id), profileSchema)
  }

  async save(profile: Profile): Promise<void> {
    await this.#store.write(this.#file(profile.id), profileSchema.parse(profile))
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
    const profile = await this.#store.readOptional(file, profileSchema)
    if (!profile || !isInPlace(file, profile)) return undefined
    const { id, name, updatedAt } = profile
    return { id, name, updatedAt }
  }

  #file(id: string): string {
    return documentFile(this.#folder, 'profile', id)
  }
}

const appStateSchema = z.object({ activeProfileId: z.string().optional() })
