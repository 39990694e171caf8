import { basename } from 'node:path'
import type { Unsubscribe } from '../../shared/ipc/results'
import { Emitter } from '../../shared/utils/Emitter'
import { errorText } from '../../shared/utils/errorText'
import type { StoreTroubles } from './JsonFileStore'

export interface Notices {
  /** Those since the start. */
  all(): string[]
  onNew(listener: (notice: string) => void): Unsubscribe
}

/** What went wrong with documents that nobody at the computer was just saving or opening. Each is told once. */
export function collectDocumentNotices(): Notices & { troubles: StoreTroubles } {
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
      onUnread: (file) =>
        tell(
          `A saved file couldn’t be read: ${basename(file)}. Corvane goes on without it and saves nothing over it. Start Corvane again to try once more.`,
        ),
      onUnsaved: (file, error) =>
        tell(
          (error as NodeJS.ErrnoException).code === 'ENOSPC'
            ? 'This computer’s disk is full. Corvane goes on, but what you change in it is lost when it quits, until you make some room.'
            : `${basename(file)} couldn’t be saved: ${errorText(error)}`,
        ),
    },
  }
}
