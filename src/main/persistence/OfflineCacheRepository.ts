import { join } from 'node:path'
import { z } from 'zod'
import type { ConsoleTopology } from '../../shared/domain/console'
import type { ParamValues } from '../../shared/domain/params'
import { paramValuesSchema } from '../../shared/schemas/common'
import type { JsonFileStore } from './JsonFileStore'

/** The last known state of one console. */
export interface OfflineCache {
  serial: string
  /** Wall clock, in ms since 1970. */
  savedAt: number
  topology: ConsoleTopology
  values: ParamValues
}

/** Keeps the last known state of every console, so that the next connection shows values at once. */
export class OfflineCacheRepository {
  readonly #store: JsonFileStore
  readonly #folder: string

  constructor(store: JsonFileStore, folder: string) {
    this.#store = store
    this.#folder = folder
  }

  async load(serial: string): Promise<OfflineCache | undefined> {
    const stored = await this.#store.readOptional(this.#file(serial), offlineCacheSchema)
    if (!stored) return undefined
    const { schemaVersion: _, ...copy } = stored
    return copy
  }

  async save({ serial, savedAt, topology, values }: OfflineCache): Promise<void> {
    await this.#store.write(this.#file(serial), { schemaVersion: 1, serial, savedAt, topology, values })
  }

  /** The serial number comes from the console: it must not be able to lead out of the folder. */
  #file(serial: string): string {
    return join(this.#folder, `${serial.replaceAll(/[^A-Za-z0-9_-]/g, '_')}.json`)
  }
}

const count = z.number()

const offlineCacheSchema = z.object({
  schemaVersion: z.literal(1),
  serial: z.string(),
  savedAt: z.number(),
  topology: z.object({
    strips: z.object({ ch: count, aux: count, bus: count, main: count, mtx: count, dca: count }),
    fxSlots: count,
    muteGroups: count,
    sourceGroups: z.record(z.string(), count),
    outputGroups: z.record(z.string(), count).exactOptional(),
  }),
  values: paramValuesSchema,
})
