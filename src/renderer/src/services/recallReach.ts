import { useSessionStore } from '../state/sessionStore'

/** What a scene changes when whoever recalls it may not change all strips; nothing when he may. */
export function recallReach(): string | undefined {
  const { can, policy } = useSessionStore.getState()
  const { strips, sendTargets } = policy.scope
  if (strips === 'all') return undefined
  if (strips.length === 0) return OWN_MIX
  // A send belongs to the mix that it feeds, whichever strip it comes from.
  const hasSends = sendTargets.length > 0 && can({ capability: 'sends.edit' })
  return hasSends ? 'on your strips and sends only' : 'on your strips only'
}

export const OWN_MIX = 'in your own mix only'
