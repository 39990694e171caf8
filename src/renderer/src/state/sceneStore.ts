import { create } from 'zustand'
import { type ConsoleLibraryState, EMPTY_CONSOLE_LIBRARY } from '../../../shared/domain/consoleLibrary'
import type { SceneSummary, UnfinishedScene } from '../../../shared/domain/scenes'

interface SceneStore {
  /** The scenes kept on this computer. */
  readonly scenes: readonly SceneSummary[]
  readonly loading: boolean
  /** The local scene recalled last from this window. */
  readonly lastRecalledId: string | undefined
  /** The local scene that the console holds as a whole: the one recalled last, or one saved since. */
  readonly heldId: string | undefined
  /** The console's own show and scene list. */
  readonly library: ConsoleLibraryState
  /** The last of its own scenes that the console named. A link that breaks, or a show that is closed, unloads none. */
  readonly consoleScene: string | undefined
  /** What the console holds only in part, since it fell silent. */
  readonly unfinished: UnfinishedScene | null

  setScenes(scenes: readonly SceneSummary[]): void
  setLoading(on: boolean): void
  setLastRecalled(id: string | undefined): void
  setHeld(id: string): void
  setLibrary(library: ConsoleLibraryState): void
  setUnfinished(scene: UnfinishedScene | null): void
}

export const useSceneStore = create<SceneStore>()((set) => ({
  scenes: [],
  loading: false,
  lastRecalledId: undefined,
  heldId: undefined,
  library: EMPTY_CONSOLE_LIBRARY,
  consoleScene: undefined,
  unfinished: null,

  setScenes: (scenes) => set({ scenes }),
  setLoading: (loading) => set({ loading }),
  setLastRecalled: (id) => set({ lastRecalledId: id, heldId: id }),
  setHeld: (heldId) => set({ heldId }),
  setUnfinished: (unfinished) => set({ unfinished }),
  setLibrary: (library) =>
    set(({ consoleScene: before }) => {
      const consoleScene = sceneOf(library) ?? before
      // The first report after connecting tells of no recall: that scene may have been loaded long before ours.
      const isNew = before !== undefined && consoleScene !== before
      return { library, consoleScene, ...(isNew && { lastRecalledId: undefined, heldId: undefined }) }
    }),
}))

/** The scene of this computer that the console holds. */
export const heldScene = ({ scenes, heldId }: SceneStore): SceneSummary | undefined =>
  scenes.find(({ id }) => id === heldId)

/** By its file: its place changes when somebody sorts the show. */
const sceneOf = ({ activePath, activeIndex }: ConsoleLibraryState): string | undefined =>
  activeIndex > 0 ? (activePath ?? String(activeIndex)) : undefined
