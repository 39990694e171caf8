import { create } from 'zustand'
import type { ConsoleTopology } from '../../../shared/domain/console'
import type { ParamChange, ParamDescriptor, ParamKey, ParamValue, ParamValues } from '../../../shared/domain/params'
import { sameContent } from '../../../shared/utils/sameContent'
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
  apply(changes: readonly ParamChange[]): void
  setTopology(topology: ConsoleTopology | undefined): void
  setDescriptors(list: readonly ParamDescriptor[]): void
}

export const useConsoleStore = create<ConsoleStore>()((set, get) => ({
  values: {},
  descriptors: {},
  topology: undefined,
  fromCache: false,
  hasValues: false,

  hydrate: (values, topology, fromCache) =>
    set({ values, topology, fromCache, hasValues: Object.keys(values).length > 0 }),

  apply(changes) {
    const { values } = get()
    const next = withChanges(values, changes)
    // A new record makes every control look at its value again.
    if (next !== values) set({ values: next, fromCache: false, hasValues: true })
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

/** The value now, without following it. */
export const getParam = (key: ParamKey): ParamValue | undefined => useConsoleStore.getState().values[key]
