import { join } from 'node:path'
import { z } from 'zod'
import type { WorkKind } from '../../shared/ipc/records'
import type { JsonFileStore } from '../persistence/JsonFileStore'

export type KeptWork = ReturnType<typeof keptWorkIn>

/** What somebody is working on, on the disk: a power cut takes the pages and all that they keep. */
export const keptWorkIn = (folder: string, store: JsonFileStore) => {
  const fileOf = (kind: WorkKind) => join(folder, `unsaved-${kind}.json`)
  return {
    read: (kind: WorkKind) => store.readOptional(fileOf(kind), keptSchema),
    /** As its page has written it out: for a layout full of pictures, doing that here would hold up faders and meters. */
    write: (kind: WorkKind, json: string) => store.writeText(fileOf(kind), [json]),
    forget: (kind: WorkKind) => store.remove(fileOf(kind)),
  }
}

const keptSchema = z.object({ owner: z.string(), work: z.unknown() })
