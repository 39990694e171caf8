import { accessSync, constants } from 'node:fs'
import { statfs } from 'node:fs/promises'
import { basename } from 'node:path'
import type { Unsubscribe } from '../../shared/ipc/results'
import { Emitter } from '../../shared/utils/Emitter'
import { errorText } from '../../shared/utils/errorText'
import { findObstacle } from './findObstacle'
import type { StoreTroubles } from './JsonFileStore'

export interface Notices {
  /** Those since the start. */
  all(): string[]
  onNew(listener: (notice: string) => void): Unsubscribe
  /** What one of them says is no longer so. */
  onOver(listener: (notice: string) => void): Unsubscribe
  /** The names of those documents since the start that could not be understood and lie beside their place now. */
  setAsideFiles(): string[]
  onSetAside(listener: (names: readonly string[]) => void): Unsubscribe
}

/** What went wrong with documents that nobody at the computer was just saving or opening. Each is told once. */
export function collectDocumentNotices(
  folder: string,
): Notices & { troubles: Required<StoreTroubles>; noteSetAside(file: string): void; tell(notice: string): void } {
  const notices = new Set<string>()
  const news = new Emitter<string>()
  const over = new Emitter<string>()
  const tell = (notice: string) => {
    if (notices.has(notice)) return
    notices.add(notice)
    news.emit(notice)
  }
  const tellUntilRoom = () => {
    if (notices.has(DISK_FULL)) return
    tell(DISK_FULL)
    whenRoom(folder, () => {
      notices.delete(DISK_FULL)
      over.emit(DISK_FULL)
    })
  }
  return {
    tell,
    all: () => [...notices],
    onNew: (listener) => news.on(listener),
    onOver: (listener) => over.on(listener),
    troubles: {
      onUnread: (file) => tell(unreadNotice(file, folder)),
      onForeign: (file) =>
        tell(
          `${basename(file)} was saved by another version of Corvane. This one goes on without it, and keeps it in its folder.`,
        ),
      onUnsaved: (file, error) =>
        (error as NodeJS.ErrnoException).code === 'ENOSPC' ? tellUntilRoom() : tell(unsavedNotice(file, error, folder)),
    },
    ...gatherSetAside(),
  }
}

/** A list of scenes is read one by one, and what is broken in it is one piece of news. */
const GATHER_MS = 500

function gatherSetAside() {
  const names: string[] = []
  const news = new Emitter<readonly string[]>()
  let toldOf = 0
  const tell = () => {
    const untold = names.slice(toldOf)
    toldOf = names.length
    news.emit(untold)
  }
  return {
    setAsideFiles: () => [...names],
    onSetAside: (listener: (names: readonly string[]) => void) => news.on(listener),
    noteSetAside(file: string) {
      if (names.length === toldOf) setTimeout(tell, GATHER_MS)
      names.push(basename(file))
    },
  }
}

const unreadNotice = (file: string, folder: string): string =>
  canOpen(folder)
    ? `A saved file couldn’t be read: ${basename(file)}. Corvane goes on without it and saves nothing over it. Start Corvane again to try once more.`
    : `Corvane isn’t allowed to open its folder ${folder}. It goes on without your settings, layouts, scenes and patch lists, and leaves them as they are.`

function unsavedNotice(file: string, error: unknown, folder: string): string {
  // Windows refuses also a single document that another program has open.
  if (findObstacle(folder) !== undefined)
    return `Corvane can’t write to its folder ${folder}. It goes on, but settings, layouts, scenes and patch lists can’t be saved until that is mended.`
  return `${basename(file)} couldn’t be saved: ${errorText(error)}`
}

const DISK_FULL =
  'This computer’s disk is full. Corvane goes on, but what you change in it is lost when it quits, until you make some room.'

const ROOM_BYTES = 10 * 1024 * 1024
const ROOM_LOOK_MS = 5000

/** Somebody makes room while Corvane runs, and no document may be due for hours. */
function whenRoom(folder: string, act: () => void): void {
  const look = async () => {
    const { bavail, bsize } = await statfs(folder)
    if (bavail * bsize < ROOM_BYTES) return
    clearInterval(looking)
    act()
  }
  const looking = setInterval(() => void look().catch(() => {}), ROOM_LOOK_MS).unref()
}

function canOpen(folder: string): boolean {
  try {
    accessSync(folder, constants.R_OK | constants.X_OK)
    return true
  } catch {
    return false
  }
}
