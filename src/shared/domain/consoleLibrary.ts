export interface ConsoleLibraryScene {
  /** Its place in the open show's list, counted from 1 as on the console. */
  index: number
  name: string
}

/** Means no other scene: cues are often called by numbers, which are not their places once one is inserted. */
export const placeAndName = ({ index, name }: ConsoleLibraryScene): string => `${index}. ${name}`

/** The console's own show and scene list. */
export interface LocalSceneOn {
  id: string
  /** Empty once the scene has been deleted: whoever looks for it would not find it. */
  name: string
  at: number
  /** When the console was set to it. A copy that was saved since keeps the time of what it is a copy of. */
  loadedAt?: number | undefined
}

export interface ConsoleLibraryState {
  /** The connected console offers control of its library at all. */
  supported: boolean
  /** Scenes need an open show. */
  showOpen: boolean
  show?: string
  scenes: ConsoleLibraryScene[]
  /** 0 when no scene is loaded. */
  activeIndex: number
  /** The console's path of the active scene, such as "I:SHOW2/scene_1.snap". */
  activePath?: string
  /** The scene of this computer that was loaded since the console's active one, by whomever, and when. */
  localScene?: LocalSceneOn
  /**
   * Why the next scene doesn't follow the last one. `show`: one of the console's own was on, and none is any more, since
   * somebody has opened a show, or the console has restarted. `desk`: the last one was loaded at another console.
   */
  placeLost?: 'show' | 'desk'
  /** The console asks at the desk before it loads a snapshot. */
  consoleConfirmsLoad?: boolean
  /** The list doesn't line up with the active scene, so that a recall by place could load the wrong one. */
  listUncertain?: boolean
  /** Wall clock, in ms since 1970. */
  updatedAt: number
}

export const EMPTY_CONSOLE_LIBRARY: ConsoleLibraryState = {
  supported: false,
  showOpen: false,
  scenes: [],
  activeIndex: 0,
  updatedAt: 0,
}

/** Where a step of the console's show leads; nothing while its list can't tell. */
export const sceneAhead = (
  { scenes, activeIndex, listUncertain }: ConsoleLibraryState,
  steps: number,
): ConsoleLibraryScene | undefined =>
  listUncertain ? undefined : scenes.find(({ index }) => index === activeIndex + steps)
