/*
 * Holds one update status, idle at first, which each call of `setStatus` replaces whole.
 */
import { create } from 'zustand'
import type { UpdateStatus } from '../../../shared/ipc/records'

interface UpdateStore {
  readonly status: UpdateStatus

  setStatus(status: UpdateStatus): void
}

export const useUpdateStore = create<UpdateStore>()((set) => ({
  status: { state: 'idle', current: '' },

  setStatus: (status) => set({ status }),
}))
