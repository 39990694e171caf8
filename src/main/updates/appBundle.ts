import { access, constants, rm } from 'node:fs/promises'
import { basename, dirname, join } from 'node:path'

/** The application that a program on a Mac belongs to; empty when it belongs to none. */
export const macAppBundle = (program: string): string => /^.*?\.app(?=\/|$)/s.exec(program)?.[0] ?? ''

/** Where an update waits: beside the application, so that installing it is a mere change of names. */
export const stagedPath = (appPath: string): string =>
  appPath && join(dirname(appPath), `.${basename(appPath, '.app')}.update.app`)

/** An update that was staged but not installed is old by now. */
export async function clearStaleStaged(appPath: string): Promise<void> {
  if (!appPath) return
  await rm(stagedPath(appPath), { recursive: true, force: true }).catch(() => {}) // the next update replaces it
}

/** Why this copy cannot replace itself, for the engineer to read. */
export async function selfUpdateBlocker(appPath: string): Promise<string | undefined> {
  if (!appPath) return 'Corvane is not running from an app bundle'
  if (appPath.includes('/AppTranslocation/')) {
    return 'Corvane is running from a quarantined location: move it to Applications first'
  }
  if (appPath.startsWith('/Volumes/')) {
    return 'Corvane is running from the disk image: copy it to Applications first'
  }
  const folder = dirname(appPath)
  if (!(await isWritable(folder))) return `This Mac account can't write to ${folder}`
  if (!(await isWritable(appPath))) return `This Mac account can't replace ${appPath}`
  return undefined
}

const isWritable = (path: string): Promise<boolean> =>
  access(path, constants.W_OK).then(
    () => true,
    () => false,
  )
