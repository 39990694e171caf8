import { accessSync, constants } from 'node:fs'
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
  /** The names of those documents since the start that could not be understood and lie beside their place now. */
  setAsideFiles(): string[]
  onSetAside(listener: (names: readonly string[]) => void): Unsubscribe
}

/** What went wrong with documents that nobody at the computer was just saving or opening. Each is told once. */
export function collectDocumentNotices(
  folder: string,
): Notices & { troubles: Required<StoreTroubles>; noteSetAside(file: string): void } {
  const notices = new Set<string>()
  const news = new Emitter<string>()
  const tell = (notice: string) => {
    if (notices.has(notice)) return
    notices.add(notice)
    news.emit(notice)
  }
  return {
    all: () => [...notices],
    onNew: (listener) => news.on(listener),
    troubles: {
      onUnread: (file) => tell(unreadNotice(file, folder)),
      onForeign: (file) =>
        tell(
          `${basename(file)} was saved by another version of Corvane. This one goes on without it and saves nothing over it.`,
        ),
      onUnsaved: (file, error) => tell(unsavedNotice(file, error, folder)),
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
  if ((error as NodeJS.ErrnoException).code === 'ENOSPC')
    return 'This computer’s disk is full. Corvane goes on, but what you change in it is lost when it quits, until you make some room.'
  // Windows refuses also a single document that another program has open.
  if (findObstacle(folder) !== undefined)
    return `Corvane can’t write to its folder ${folder}. It goes on, but settings, layouts, scenes and patch lists can’t be saved until that is mended.`
  return `${basename(file)} couldn’t be saved: ${errorText(error)}`
}

function canOpen(folder: string): boolean {
  try {
    accessSync(folder, constants.R_OK | constants.X_OK)
    return true
  } catch {
    return false
  }
}
