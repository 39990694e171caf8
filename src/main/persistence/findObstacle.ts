import { mkdirSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'

/** Why no file can be written to a folder; absent when one can. A missing folder is made. */
export function findObstacle(folder: string): unknown {
  try {
    mkdirSync(folder, { recursive: true, mode: 0o700 })
    const trial = join(folder, `.trial-${process.pid}`)
    try {
      writeFileSync(trial, 'Corvane') // an empty file would fit on a full disk
    } finally {
      rmSync(trial, { force: true })
    }
    return undefined
  } catch (error) {
    return error
  }
}
