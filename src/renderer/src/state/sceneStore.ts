import { create } from 'zustand'
import {
  type ConsoleLibraryScene,
  type ConsoleLibraryState,
  EMPTY_CONSOLE_LIBRARY,
} from '../../../shared/domain/consoleLibrary'
import type { SceneSummary, UnfinishedScene } from '../../../shared/domain/scenes'

interface SceneStore {
  /** The scenes kept on this computer. */
  readonly scenes: readonly SceneSummary[]
  /** Whether they have been asked for: until then, one that is missing may well be there. */
  readonly listed: boolean
  readonly loading: boolean
  /** The local scene recalled last from this window. */
  readonly lastRecalledId: string | undefined
  /** The console's own show and scene list. */
  readonly library: ConsoleLibraryState
  /** The console's own scene that was on before the library was out of reach. */
  readonly lastLoaded: ConsoleLibraryScene | undefined
  /** What the console holds only in part, since it fell silent. */
  readonly unfinished: UnfinishedScene | null

  setScenes(scenes: readonly SceneSummary[]): void
  setLoading(on: boolean): void
  setLastRecalled(id: string | undefined): void
  setLibrary(library: ConsoleLibraryState): void
  setUnfinished(scene: UnfinishedScene | null): void
}

export const useSceneStore = create<SceneStore>()((set) => ({
  scenes: [],
  listed: false,
  loading: false,
  lastRecalledId: undefined,
  library: EMPTY_CONSOLE_LIBRARY,
  lastLoaded: undefined,
  unfinished: null,

  setScenes: (scenes) => set({ scenes, listed: true }),
  setLoading: (loading) => set({ loading }),
  setLastRecalled: (lastRecalledId) => set({ lastRecalledId }),
  setUnfinished: (unfinished) => set({ unfinished }),
  setLibrary: (library) =>
    set(({ library: before, lastRecalledId, lastLoaded }) => {
      const { id, at } = library.localScene ?? {}
      const loaded = library.supported ? library.scenes.find(({ index }) => index === library.activeIndex) : lastLoaded
      // Somebody else has loaded one, here or at the desk, perhaps the same as before. After a recall by a musician, which
      // never counts as `localScene`, only the console's next cue tells so.
      const isAnother = at !== before.localScene?.at || loaded?.index !== lastLoaded?.index
      return {
        library,
        lastLoaded: loaded,
        ...(isAnother && id !== lastRecalledId && { lastRecalledId: undefined }),
      }
    }),
}))

/** As it is by now: a list or a question on screen may show it as it was. */
export const storedScene = (id: string): SceneSummary | undefined =>
  useSceneStore.getState().scenes.find((scene) => scene.id === id)
