import { basename, join } from 'node:path'

/** Where a document lies. Its id may come from an imported file, and must not lead out of the folder. */
export function documentFile(folder: string, kind: string, id: string): string {
  if (!/^[A-Za-z0-9_-]+$/.test(id)) throw new Error(`Invalid ${kind} id: ${id}`)
  return join(folder, `${id}.json`)
}

/**
 * Whether a document lies where its id leads. A copy made by hand, such as "song copy.json", holds the id of its original:
 * in a list, it would open and delete that one.
 */
export const isInPlace = (file: string, { id }: { id: string }): boolean => basename(file) === `${id}.json`
