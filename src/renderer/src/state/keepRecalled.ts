import { keptWork } from './keptWork'
import { useSceneStore } from './sceneStore'

interface Recalled {
  id: string
  /** When the scene was recalled that was on for everybody then. */
  over: number
}

/**
 * What a musician or a volunteer recalls on his own strips isn't the scene that is on for everybody. Without this, a tablet
 * that has slept shows their scene as his last one, and he would take his open microphones for muted.
 */
export function keepRecalled(signal: AbortSignal): void {
  const kept = keptWork<Recalled>('corvane.recalled')
  const before = kept.read()
  const { library, lastRecalledId, setLastRecalled } = useSceneStore.getState()
  if (before && before.over === library.localScene?.at) setLastRecalled(lastRecalledId ?? before.id)

  const stop = useSceneStore.subscribe(({ lastRecalledId: id, library: { localScene } }) => {
    if (id && localScene) kept.write({ id, over: localScene.at })
    else kept.forget()
  })
  signal.addEventListener('abort', stop)
}
