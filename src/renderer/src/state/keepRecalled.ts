import { keptWork } from './keptWork'
import { useSceneStore } from './sceneStore'

interface Recalled {
  id: string
  /** Of what the console held for everybody then. */
  over: string
}

/**
 * What a musician or a volunteer recalls on his own strips isn't the scene that is on for everybody. Without this, a tablet
 * that has slept shows their scene as his last one, and he would take his open microphones for muted.
 */
export function keepRecalled(signal: AbortSignal): void {
  const kept = keptWork<Recalled>('corvane.recalled')
  const before = kept.read()
  const { lastRecalledId, setLastRecalled } = useSceneStore.getState()
  if (before?.over === heldForAll()) setLastRecalled(lastRecalledId ?? before.id)

  const stop = useSceneStore.subscribe(({ lastRecalledId: id }) => {
    if (id) kept.write({ id, over: heldForAll() })
    else kept.forget()
  })
  signal.addEventListener('abort', stop)
}

function heldForAll(): string {
  const { library, lastLoaded } = useSceneStore.getState()
  return `${library.localScene?.at} ${lastLoaded?.index}`
}
