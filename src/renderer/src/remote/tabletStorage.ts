import { type KeptTexts, windowStorage } from '../utils/keptTexts'

/** What this browser keeps for the tablet. Where it refuses to, as in private windows, it lasts as long as the page. */
export const tabletStorage: KeptTexts = withMemory(windowStorage)

function withMemory(kept: KeptTexts): KeptTexts {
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
