import { useSessionStore } from '../state/sessionStore'

/** What a scene changes when whoever recalls it may not change all strips; nothing when he may. */
export function recallReach(): 'on your strips only' | 'in your own mix only' | undefined {
  const { strips } = useSessionStore.getState().policy.scope
  if (strips === 'all') return undefined
  return strips.length > 0 ? 'on your strips only' : 'in your own mix only'
}
