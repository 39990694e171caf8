/*
 * Gathers what the face of a key depends on and computes the face from it. The action names the
 * parameters to follow, and a change in them or in the other inputs computes it anew.
 */
import { useMemo } from 'react'
import type { StreamDeckKey } from '../../../../shared/schemas/streamDeck'
import { type KeyFace, keyFace, openPastMute } from '../../../../shared/streamdeck/keyFace'
import { keyDependencies } from '../../../../shared/streamdeck/keyKinds'
import { useConsoleStore } from '../../state/consoleStore'
import { useDeskLabel } from '../../state/linkedStore'
import { useSceneStore } from '../../state/sceneStore'
import { useParams } from '../../state/selectors'

/** What a key shows now. The pages count only on a key that changes them, and on a device of its own. */
export function useFace(key: StreamDeckKey | undefined, page = 0, pageCount = 1): KeyFace {
  const keys = useMemo(() => (key ? keyDependencies(key.action) : []), [key])
  const values = useParams(keys)
  // An empty key gives undefined here.
  const openOn = useConsoleStore((console) => key && openPastMute(key, console.values))
  const desk = useDeskLabel()
  // Only a scene key follows the library, so a change there doesn't render the other keys again.
  const library = useSceneStore((scenes) => (key?.action.kind === 'scene' ? scenes.library : undefined))
  return useMemo(() => {
    // `values` has the order of `keys`, so the index pairs them.
    const known = new Map(keys.map((each, at) => [each, values[at]]))
    return keyFace(key, { values: known, library, desk, openOn, page, pageCount })
  }, [key, keys, values, library, desk, openOn, page, pageCount])
}
