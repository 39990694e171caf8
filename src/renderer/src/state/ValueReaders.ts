import type { ParamChange, ParamKey, ParamValues } from '../../../shared/domain/params'

interface Reader {
  readonly keys: Set<PropertyKey>
  wake: (() => void) | undefined
}

/**
 * Who reads which of the console's values. A mixer has a thousand readers: were each asked again whenever one fader
 * moves, an old tablet would have no time left for its pictures.
 */
export class ValueReaders {
  readonly #byKey = new Map<PropertyKey, Set<Reader>>()
  readonly #all = new Set<Reader>()
  #reading: Reader | undefined

  /** The same values, which note who reads them. */
  noting(values: Readonly<ParamValues>): Readonly<ParamValues> {
    return new Proxy<ParamValues>(
      {},
      {
        get: (_, key) => {
          this.#note(key)
          return values[key as ParamKey]
        },
        has: (_, key) => {
          this.#note(key)
          return key in values
        },
        ownKeys() {
          throw new Error('A selector names the values that it reads: to walk through all would follow them all')
        },
      },
    )
  }

  add() {
    const reader: Reader = { keys: new Set(), wake: undefined }
    return {
      read: <T>(select: () => T): T => {
        const outer = this.#reading
        this.#reading = reader
        try {
          return select()
        } finally {
          this.#reading = outer
        }
      },
      /** Wakes it whenever a value changes that it has ever read: too often does no harm. */
      subscribe: (wake: () => void) => {
        reader.wake = wake
        this.#all.add(reader)
        for (const key of reader.keys) this.#index(key, reader)
        return () => {
          reader.wake = undefined
          this.#all.delete(reader)
          for (const key of reader.keys) this.#byKey.get(key)?.delete(reader)
        }
      },
    }
  }

  wake(changes: readonly ParamChange[] | 'all'): void {
    const readers =
      changes === 'all' ? [...this.#all] : new Set(changes.flatMap(({ key }) => [...(this.#byKey.get(key) ?? [])]))
    for (const reader of readers) reader.wake?.()
  }

  #note(key: PropertyKey) {
    const reader = this.#reading
    if (!reader || reader.keys.has(key)) return
    reader.keys.add(key)
    if (reader.wake) this.#index(key, reader)
  }

  #index(key: PropertyKey, reader: Reader) {
    const readers = this.#byKey.get(key)
    if (readers) readers.add(reader)
    else this.#byKey.set(key, new Set([reader]))
  }
}
