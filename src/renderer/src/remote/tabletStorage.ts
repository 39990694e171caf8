import { type TextStorage, windowStorage } from '../utils/textStorage'

/** What this browser keeps for the tablet. Where it refuses to, as in private windows, it lasts as long as the page. */
export const tabletStorage: TextStorage = withMemory(windowStorage)

function withMemory(kept: TextStorage): TextStorage {
  const written = new Map<string, string>()
  return {
    read: (key) => written.get(key) ?? kept.read(key),
    write(key, text) {
      written.set(key, text)
      kept.write(key, text)
    },
    remove(key) {
      written.delete(key)
      kept.remove(key)
    },
  }
}
