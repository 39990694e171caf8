import { mkdirSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'

/** Why no file can be written to a folder; absent when one can. A missing folder is made. */
export function findObstacle(folder: string): unknown {
  const trial = join(folder, `.trial-${process.pid}`)
  try {
    mkdirSync(folder, { recursive: true, mode: 0o700 })
    writeFileSync(trial, 'Corvane') // an empty file would fit on a full disk
    return undefined
  } catch (error) {
    return error
  } finally {
    remove(trial)
  }
}

function remove(trial: string): void {
  try {
    rmSync(trial, { force: true })
  } catch {
    // Windows refuses while a virus scanner reads it. It has been written all the same.
  }
}
