import { useCallback, useState, useSyncExternalStore } from 'react'
import { createStore } from 'zustand'
import type { ConsoleTopology } from '../../../shared/domain/console'
import type { ParamChange, ParamDescriptor, ParamKey, ParamValue, ParamValues } from '../../../shared/domain/params'
import { sameContent } from '../../../shared/utils/sameContent'
import { ValueReaders } from './ValueReaders'
import { withChanges } from './withChanges'

export type ParamDescriptors = Record<ParamKey, ParamDescriptor>

/** The window's copy of the console. Keys stand in their order of arrival, which pages show as it is. */
export interface ConsoleStore {
  /** About 17,000 on a full console. Values whose descriptor has gone stay. */
  readonly values: Readonly<ParamValues>
  /** What the console has: a key without one isn't there. */
  readonly descriptors: Readonly<ParamDescriptors>
  readonly topology: ConsoleTopology | undefined
  /** The values are the offline copy's, not a live console's. */
  readonly fromCache: boolean
  /** Cheaper than counting the values. */
  readonly hasValues: boolean

  /** The values belong to the store from then on. */
  hydrate(values: Readonly<ParamValues>, topology: ConsoleTopology | undefined, fromCache: boolean): void
  /** `isOwn` for what is written here: pressed before the first console is there, it says nothing of one. */
  apply(changes: readonly ParamChange[], isOwn?: boolean): void
  setTopology(topology: ConsoleTopology | undefined): void
  setDescriptors(list: readonly ParamDescriptor[]): void
}

const readers = new ValueReaders()
let moved: readonly ParamChange[] | undefined

const store = createStore<ConsoleStore>()((set, get) => ({
  values: {},
  descriptors: {},
  topology: undefined,
  fromCache: false,
  hasValues: false,

  hydrate: (values, topology, fromCache) =>
    set({ values, topology, fromCache, hasValues: Object.keys(values).length > 0 }),

  apply(changes, isOwn = false) {
    const { values, fromCache, hasValues } = get()
    const next = withChanges(values, changes)
    if (next === values) return
    // Where nothing else changes, only who reads these values looks at them again.
    moved = hasValues && !fromCache ? changes : undefined
    try {
      set({ values: next, fromCache: false, hasValues: hasValues || !isOwn })
    } finally {
      moved = undefined
    }
  },

  setTopology(topology) {
    // Every connection state repeats it, about once a second.
    if (!sameContent(get().topology, topology)) set({ topology })
  },

  setDescriptors(list) {
    const descriptors: ParamDescriptors = {}
    for (const descriptor of list) descriptors[descriptor.key] = descriptor
    set({ descriptors })
  },
}))

const noted = (console: ConsoleStore): ConsoleStore => ({ ...console, values: readers.noting(console.values) })
let seen = noted(store.getState())
store.subscribe((console) => {
  seen = noted(console)
  readers.wake(moved ?? 'all')
})

/** Follows what the selector makes of the console. It must rest on nothing else that can change. */
export const useConsoleStore = Object.assign(function useConsoleStore<T>(select: (console: ConsoleStore) => T): T {
  const [reader] = useState(() => readers.add())
  return useSyncExternalStore(
    reader.subscribe,
    useCallback(() => reader.read(() => select(seen)), [reader, select]),
  )
}, store)

/** The value now, without following it. */
export const getParam = (key: ParamKey): ParamValue | undefined => useConsoleStore.getState().values[key]
