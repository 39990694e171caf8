import { createHash } from 'node:crypto'
import { cpSync, existsSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join, resolve } from 'node:path'
import type { App } from 'electron'
import { findObstacle } from './persistence/findObstacle'

export interface Folders {
  documents: string
  /** Why nothing can be saved among the documents, if so. */
  obstacle: unknown
  logs: string
}

/**
 * Where this copy keeps its files. Absent when another copy works on the same documents: only those with a data directory
 * of their own run side by side. Where the usual folders can't be written to, what every run has to write goes elsewhere,
 * since a show can go on without saving.
 */
export function claimFolders(
  app: Pick<App, 'getName' | 'getPath' | 'setPath' | 'requestSingleInstanceLock'>,
): Folders | undefined {
  const own = process.env.CORVANE_USER_DATA
  const documents = own ? resolve(own) : join(app.getPath('appData'), app.getName())
  const spare = join(tmpdir(), `corvane-${createHash('sha256').update(documents).digest('hex').slice(0, 16)}`)

  const obstacle = findObstacle(documents)
  const userData = obstacle !== undefined && findObstacle(spare) === undefined ? spare : documents
  if (!existsSync(userData)) throw new Error(`Corvane can write neither to ${documents} nor to ${spare}.`)
  app.setPath('userData', userData)
  // Where names know no capitals, the browser's "Cache" would be the folder of our offline copies, "cache".
  const browserData = join(userData, 'browser')
  findObstacle(browserData) // makes it, where that can be done
  if (existsSync(browserData)) app.setPath('sessionData', browserData)
  if (!own && !app.requestSingleInstanceLock()) return undefined
  if (existsSync(browserData)) bringBrowserData(userData, browserData)

  const usualLogs = () => (own ? join(userData, 'logs') : app.getPath('logs'))
  return { documents, obstacle, logs: writable(usualLogs) ?? join(spare, 'logs') }
}

/**
 * Earlier releases let the browser write among the documents. What pages remember lies there, and on a PC the key without
 * which the assistant's stored key can't be read. They stay there too, for whoever goes back to such a release.
 */
function bringBrowserData(from: string, to: string): void {
  for (const name of ['Local State', 'Local Storage']) {
    try {
      if (existsSync(join(from, name)) && !existsSync(join(to, name)))
        cpSync(join(from, name), join(to, name), { recursive: true })
    } catch {
      // On a full disk a show can go on without them.
    }
  }
}

function writable(find: () => string): string | undefined {
  try {
    const folder = find() // the system makes it, and fails where it can't
    return findObstacle(folder) === undefined ? folder : undefined
  } catch {
    return undefined
  }
}
