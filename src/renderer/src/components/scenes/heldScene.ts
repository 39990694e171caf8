import { useRef } from 'react'
import { notify } from '../../services/notices'
import { useConnectionStore } from '../../state/connectionStore'
import { useSceneStore } from '../../state/sceneStore'

/** By which load of a scene the console was set last, and which console that is. What is only saved doesn't set it. */
export function heldScene(): string {
  const { library, lastLoaded } = useSceneStore.getState()
  // Somebody else may switch to the linked desk, whose mix would be kept under this one's name.
  const { identity } = useConnectionStore.getState().connection
  return `${identity?.serial} ${library.localScene?.loadedAt ?? lastLoaded?.index}`
}

/** For `isLoadedSince`. What is saved, renamed or forgotten by a restart doesn't count. */
export function loadsUntilNow(): string {
  const { library, lastLoaded } = useSceneStore.getState()
  return `${library.localScene?.loadedAt ?? ''}@${lastLoaded?.index ?? ''}`
}

export function isLoadedSince(loads: string): boolean {
  const [before, now] = [loads, loadsUntilNow()].map((each) => each.split('@'))
  return now?.some((load, at) => load !== '' && load !== before?.[at]) ?? false
}

/** A guest may load his show while the house still types what its own is to be called: that would be kept under this name. */
export function useIsStillHeld(): () => boolean {
  const begun = useRef(heldScene())
  return () => {
    const held = heldScene()
    if (held === begun.current) return true
    begun.current = held
    notify('warning', 'The console has moved on since you began, so nothing was saved. Check and try again.')
    return false
  }
}
