import { windowStorage } from './textStorage'

/** A browser whose database never answers must not hold up whoever stands at the desk. */
const LIMIT_MS = 1000
const TEXTS = 'texts'

/** `windowStorage` for what must outlast a crash: that one reaches the disk some seconds after it was written. */
export const sureStorage = {
  /** Done once it is on the disk, or can't get there. Without a text nothing is kept. */
  write(key: string, text: string | undefined): Promise<void> {
    if (text === undefined) windowStorage.remove(key)
    else windowStorage.write(key, text)
    return within(async () => {
      const change = (await database()).transaction(TEXTS, 'readwrite', { durability: 'strict' })
      // An empty one, or the last crash's would come back.
      change.objectStore(TEXTS).put(text ?? '', key)
      await new Promise((resolve) => {
        change.oncomplete = resolve
      })
    })
  },

  /** Gives `windowStorage` what a crash has taken. */
  restore: (keys: readonly string[]): Promise<void> =>
    within(async () => {
      const texts = (await database()).transaction(TEXTS).objectStore(TEXTS)
      const kept = await Promise.all(keys.map((key) => answered<string | undefined>(texts.get(key))))
      for (const [at, key] of keys.entries()) {
        const text = kept[at]
        if (text) windowStorage.write(key, text)
        else if (text === '') windowStorage.remove(key)
      }
    }),
}

let opened: Promise<IDBDatabase> | undefined
function database(): Promise<IDBDatabase> {
  if (!opened) {
    const opening = indexedDB.open('corvane', 1)
    opening.onupgradeneeded = () => opening.result.createObjectStore(TEXTS)
    opened = answered(opening)
  }
  return opened
}

const answered = <T>(request: IDBRequest<T>): Promise<T> =>
  new Promise((resolve, reject) => {
    request.onsuccess = () => resolve(request.result)
    request.onerror = () => reject(request.error)
  })

const within = (work: () => Promise<void>): Promise<void> =>
  new Promise((resolve) => {
    const limit = setTimeout(resolve, LIMIT_MS)
    const end = () => {
      clearTimeout(limit)
      resolve()
    }
    work().then(end, end)
  })
