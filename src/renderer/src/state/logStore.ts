import { create } from 'zustand'
import type { LogEntry } from '../../../shared/domain/logs'

const KEPT_ENTRIES = 2000

interface LogStore {
  /** In rising order of `seq`. */
  readonly entries: readonly LogEntry[]

  append(entries: readonly LogEntry[]): void
  replace(entries: readonly LogEntry[]): void
}

export const useLogStore = create<LogStore>()((set, get) => ({
  entries: [],

  append(entries) {
    // The live feed may repeat what the first query has already brought.
    const last = get().entries.at(-1)?.seq ?? 0
    const fresh = entries.filter(({ seq }) => seq > last)
    if (fresh.length > 0) set({ entries: [...get().entries, ...fresh].slice(-KEPT_ENTRIES) })
  },

  replace: (entries) => set({ entries: entries.slice(-KEPT_ENTRIES) }),
}))
