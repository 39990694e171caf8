/**
 * Texts that this browser keeps for the page. A browser may refuse (private windows, a full disk): then
 * nothing is kept, and the page works on with its defaults.
 */
export interface TextStorage {
  read(key: string): string | undefined
  write(key: string, text: string): void
  remove(key: string): void
}

function textStorage(storage: () => Storage): TextStorage {
  return {
    read: (key) => attempt(() => storage().getItem(key)) ?? undefined,
    write: (key, text) => void attempt(() => storage().setItem(key, text)),
    remove: (key) => void attempt(() => storage().removeItem(key)),
  }
}

/** Kept until the engineer clears the browser. */
export const windowStorage = textStorage(() => localStorage)

/** Kept across reloads, gone when the tab is closed. */
export const tabStorage = textStorage(() => sessionStorage)

function attempt<T>(action: () => T): T | undefined {
  try {
    return action()
  } catch {
    return undefined
  }
}
