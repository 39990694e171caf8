import { create } from 'zustand'
import { type ConsoleLibraryState, EMPTY_CONSOLE_LIBRARY } from '../../../shared/domain/consoleLibrary'
import type { SceneSummary } from '../../../shared/domain/scenes'

interface SceneStore {
  /** The scenes kept on this computer. */
  readonly scenes: readonly SceneSummary[]
  readonly loading: boolean
  /** The local scene recalled last from this window. */
  readonly lastRecalledId: string | undefined
  /** The console's own show and scene list. */
  readonly library: ConsoleLibraryState

  setScenes(scenes: readonly SceneSummary[]): void
  setLoading(on: boolean): void
  setLastRecalled(id: string | undefined): void
  setLibrary(library: ConsoleLibraryState): void
}

export const useSceneStore = create<SceneStore>()((set) => ({
  scenes: [],
  loading: false,
  lastRecalledId: undefined,
  library: EMPTY_CONSOLE_LIBRARY,

  setScenes: (scenes) => set({ scenes }),
  setLoading: (loading) => set({ loading }),
  setLastRecalled: (lastRecalledId) => set({ lastRecalledId }),
  setLibrary: (library) => set({ library }),
}))
