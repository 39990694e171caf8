import { z } from 'zod'
import type { ParamChange, ParamKey } from '../../shared/domain/params'
import { memoize } from '../../shared/utils/memoize'
import type { JsonFileStore } from '../persistence/JsonFileStore'
import { withinDiskLimit } from './withinDiskLimit'

/** What lets go of a button that is down at a console. */
export interface NotedRelease {
  serial: string
  change: ParamChange
}

/** Whoever talks presses again soon, and then finds the note still there. */
const KEPT_MS = 5000
const MAX_BUTTONS = 50

/** Notes on the disk which buttons are down: after a crash nobody else would know of an open microphone. */
export class HeldButtonsNote {
  readonly #store: Pick<JsonFileStore, 'readOptional' | 'write' | 'remove'>
  readonly #file: string
  /** By console and key, oldest first. */
  readonly #noted = memoize(async () => {
    const stored = await this.#store.readOptional(this.#file, noteSchema)
    return new Map(stored?.buttons.map((release) => [idOf(release), release]))
  })
  readonly #removals = new Map<string, NodeJS.Timeout>()

  constructor(store: Pick<JsonFileStore, 'readOptional' | 'write' | 'remove'>, file: string) {
    this.#store = store
    this.#file = file
  }

  /** What is still to be let go at this console. */
  async of(serial: string): Promise<ParamChange[]> {
    return [...(await this.#noted()).values()].filter((each) => each.serial === serial).map(({ change }) => change)
  }

  /** Done once it is on the disk. */
  async add({ serial, change }: NotedRelease): Promise<void> {
    const release = { serial, change }
    const id = idOf(release)
    clearTimeout(this.#removals.get(id))
    const noting = async () => {
      const noted = await this.#noted()
      if (noted.get(id)?.change.value === release.change.value) return
      noted.set(id, release)
      for (const oldest of [...noted.keys()].slice(0, -MAX_BUTTONS)) noted.delete(oldest)
      await this.#save()
    }
    await withinDiskLimit(noting())
  }

  /** The console has taken the release. `afterMs` is 0 when nobody will press again. */
  remove(release: NotedRelease, afterMs = KEPT_MS): void {
    const id = idOf(release)
    clearTimeout(this.#removals.get(id))
    const remove = async () => {
      this.#removals.delete(id)
      if ((await this.#noted()).delete(id)) await this.#save().catch(() => {})
    }
    if (afterMs > 0) this.#removals.set(id, setTimeout(remove, afterMs).unref())
    else void remove()
  }

  async #save(): Promise<void> {
    const buttons = [...(await this.#noted()).values()]
    await (buttons.length > 0
      ? this.#store.write(this.#file, { schemaVersion: 1, buttons })
      : this.#store.remove(this.#file))
  }
}

/** The talkback of one console is not that of another. */
const idOf = ({ serial, change }: NotedRelease) => `${serial} ${change.key}`

const noteSchema = z.object({
  schemaVersion: z.literal(1),
  buttons: z.array(
    z.object({
      serial: z.string(),
      change: z.object({
        key: z.string().transform((key) => key as ParamKey),
        value: z.union([z.number(), z.boolean(), z.string()]),
      }),
    }),
  ),
})
