import { z } from 'zod'
import type { ParamKey } from '../../shared/domain/params'
import { fail, type IpcResult, NOT_PERMITTED, ok } from '../../shared/ipc/results'
import { type PermissionPolicy, writableBy } from '../../shared/permissions/permissions'
import type { JsonFileStore } from '../persistence/JsonFileStore'

const MAX_DESKS = 8
const MAX_KEYS = 400

/** The insert switches that one press turned off, by the console's serial number, least recently changed first. */
type Desks = Map<string, ParamKey[]>

/** Remembers which inserts the EXT BYPASS switch turned off, so that a second press turns the same ones on again. */
export class ExternalBypassMemory {
  readonly #store: JsonFileStore
  readonly #file: string
  readonly #serial: () => string | undefined
  readonly #isOffSince: (key: ParamKey, since: number) => boolean
  readonly #policy: () => PermissionPolicy
  #desks: Promise<Desks> | undefined
  /** When a press was noted last, by the console's serial number. */
  readonly #notedAt = new Map<string, number>()

  constructor(
    store: JsonFileStore,
    file: string,
    /** Of the console that is connected right now. */
    serial: () => string | undefined,
    /** Whether this insert switch is off on the console, and has been since then, on the clock of `performance.now()`. */
    isOffSince: (key: ParamKey, since: number) => boolean,
    policy: () => PermissionPolicy,
  ) {
    this.#store = store
    this.#file = file
    this.#serial = serial
    this.#isOffSince = isOffSince
    this.#policy = policy
  }

  async get(): Promise<ParamKey[]> {
    const serial = this.#serial()
    if (serial === undefined) return []
    return [...((await this.#load()).get(serial) ?? [])]
  }

  /** Adds what a press has just switched off. */
  async add(keys: readonly ParamKey[]): Promise<IpcResult<void>> {
    const serial = this.#serial()
    if (!keys.every(writableBy(this.#policy()))) return NOT_PERMITTED
    if (serial === undefined) return fail('NOT_CONNECTED', 'No console is connected')
    if (keys.length === 0) return ok()

    const desks = await this.#load()
    // Off again after it was on, it is off because a scene or a hand wants it to be.
    const since = this.#notedAt.get(serial) ?? Number.POSITIVE_INFINITY
    this.#notedAt.set(serial, performance.now())
    const stillOff = (desks.get(serial) ?? []).filter((key) => this.#isOffSince(key, since))
    desks.delete(serial) // so that it comes back as the most recently changed
    // A longer list would make the file unreadable, and with it the memory of every console.
    desks.set(serial, [...new Set([...stillOff, ...keys])].slice(-MAX_KEYS))
    for (const oldest of [...desks.keys()].slice(0, -MAX_DESKS)) desks.delete(oldest)
    await this.#save(desks)
    return ok()
  }

  async clear(): Promise<IpcResult<void>> {
    const serial = this.#serial()
    const mayWrite = writableBy(this.#policy())
    if (serial === undefined) return ok()
    const desks = await this.#load()
    const keys = desks.get(serial)
    if (!keys) return ok()
    if (!keys.every(mayWrite)) return NOT_PERMITTED
    desks.delete(serial)
    await this.#save(desks)
    return ok()
  }

  #load(): Promise<Desks> {
    this.#desks ??= this.#store.readOptional(this.#file, storedSchema).then((stored) => new Map(stored))
    return this.#desks
  }

  #save(desks: Desks): Promise<void> {
    if (desks.size === 0) return this.#store.remove(this.#file)
    // A list, since an object would put serial numbers such as "900" first.
    return this.#store.write(this.#file, {
      schemaVersion: 2,
      desks: Array.from(desks, ([serial, keys]) => ({ serial, keys })),
    })
  }
}

const storedKeys = z
  .array(
    z
      .string()
      .max(200)
      .transform((key) => key as ParamKey),
  )
  .max(MAX_KEYS)

/** Told apart by the version, so that a file of a later release is recognised as one and left in place. */
const storedSchema = z
  .discriminatedUnion('schemaVersion', [
    z.object({ schemaVersion: z.literal(1), serial: z.string(), keys: storedKeys }),
    z.object({
      schemaVersion: z.literal(2),
      desks: z.union([z.array(z.object({ serial: z.string(), keys: storedKeys })), z.record(z.string(), storedKeys)]),
    }),
  ])
  .transform((stored): [string, ParamKey[]][] => {
    if (stored.schemaVersion === 1) return [[stored.serial, stored.keys]]
    if (!Array.isArray(stored.desks)) return Object.entries(stored.desks)
    return stored.desks.map(({ serial, keys }) => [serial, keys])
  })
