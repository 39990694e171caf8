import { useRef } from 'react'
import { placeAndName } from '../../../../shared/domain/consoleLibrary'
import { useConnectionStore } from '../../state/connectionStore'
import { useSceneStore } from '../../state/sceneStore'
import { confirm } from '../controls/confirm'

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

/**
 * A guest may load his show while the house still types what its own is to be called: that would be kept under this
 * name. It is asked, since a hurried hand presses Save again after a refusal.
 */
export function useIsStillMeant(): (name: string) => Promise<boolean> {
  const meant = useRef(heldScene())
  return async (name) => {
    while (heldScene() !== meant.current) {
      const held = heldScene()
      const agreed = await confirm({
        title: 'Save what is on now?',
        message: `The console has moved on since you began${sceneOn()}. Save that as “${name}”?`,
        confirmLabel: 'Save this',
        onDesk: true,
      })
      if (!agreed) return false
      meant.current = held
    }
    return true
  }
}

function sceneOn(): string {
  const { library, lastLoaded } = useSceneStore.getState()
  const name = library.localScene ? library.localScene.name : lastLoaded && placeAndName(lastLoaded)
  return name ? ` and is on “${name}”` : ''
}
