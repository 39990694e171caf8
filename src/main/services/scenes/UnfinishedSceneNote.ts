import { z } from 'zod'
import type { ParamChange, ParamKey, ParamValues } from '../../../shared/domain/params'
import type { SceneSummary } from '../../../shared/domain/scenes'
import { paramValuesSchema } from '../../../shared/schemas/common'
import type { JsonFileStore } from '../../persistence/JsonFileStore'
import { withinDiskLimit } from '../withinDiskLimit'

/** What a console is being set to, until it has confirmed all of it. */
export interface SceneOnItsWay {
  /** Absent when the console is being blanked. */
  scene?: Pick<SceneSummary, 'id' | 'name'> | undefined
  /** One strip, or only names: the scene before it stays the one that is on. */
  isPart?: boolean | undefined
  /** It holds some sections or strips only: what is still missing of the scene before stays missing. */
  leavesRest?: boolean
  /** When it was recalled, where that is not now. */
  at?: number | undefined
  changes: readonly ParamChange[]
}

/** Enough to find out in a later session whether the console holds all of it. */
export interface BegunScene extends SceneOnItsWay {
  /** The console's own scene that was loaded before. With another one, nothing of this is owed any more. */
  activePath?: string | undefined
  /** When the scene was recalled, or saved, that everybody saw as the one that is on then. */
  over?: number | undefined
  /** How faders, mutes, sends and patches stood then; once it is known what is missing, all that stands in its place. */
  before?: ParamValues | undefined
}

interface NotedScene extends BegunScene {
  serial: string
}

/** By then the desk has been used without us: what differs is somebody's mix. */
const KEPT_MS = 60 * 60_000

/** Notes on the disk what a console is being set to: after a crash nobody else would know that it holds half of it. */
export class UnfinishedSceneNote {
  readonly #store: Pick<JsonFileStore, 'readOptional' | 'writeText' | 'remove'>
  readonly #file: string

  constructor(store: Pick<JsonFileStore, 'readOptional' | 'writeText' | 'remove'>, file: string) {
    this.#store = store
    this.#file = file
  }

  /** What the last run has left. */
  async read(): Promise<NotedScene | undefined> {
    const noted = await this.#store.readOptional(this.#file, noteSchema)
    if (!noted || Date.now() - noted.at > KEPT_MS) return undefined
    const { values, ...scene } = noted
    const changes = Object.entries(values).map(([key, value]): ParamChange => ({ key: key as ParamKey, value }))
    return { ...scene, changes }
  }

  /** Done once it is on the disk. */
  write(scene: NotedScene): Promise<void> {
    return withinDiskLimit(this.#store.writeText(this.#file, textOf(scene)), WRITTEN_WITHIN_MS)
  }

  remove(): void {
    void this.#store.remove(this.#file).catch(() => {})
  }
}

/** A busy computer takes 200 ms for a whole console. A crash before that leaves half a scene of which nobody is told. */
const WRITTEN_WITHIN_MS = 500

const WRITTEN_AT_ONCE = 1000

/** In parts: a whole console in one go would hold up faders and meters. */
function* textOf({ changes, ...scene }: NotedScene): Generator<string> {
  const head = JSON.stringify({ schemaVersion: 1, ...scene, at: Date.now() })
  yield `${head.slice(0, -1)},"values":{`
  for (let from = 0; from < changes.length; from += WRITTEN_AT_ONCE) {
    const part = changes.slice(from, from + WRITTEN_AT_ONCE)
    const values = part.map(({ key, value }) => `${JSON.stringify(key)}:${JSON.stringify(value)}`)
    yield (from === 0 ? '' : ',') + values.join(',')
  }
  yield '}}'
}

const noteSchema = z.object({
  schemaVersion: z.literal(1),
  at: z.number(),
  serial: z.string(),
  activePath: z.string().optional(),
  over: z.number().optional(),
  before: paramValuesSchema.optional(),
  isPart: z.boolean().optional(),
  scene: z.object({ id: z.string(), name: z.string() }).optional(),
  values: paramValuesSchema,
})
