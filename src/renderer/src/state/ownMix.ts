import { type StripId, stripKindOf } from '../../../shared/domain/entities'
import type { SessionStore } from './sessionStore'
import type { SofTarget } from './uiStore'

type Rights = Pick<SessionStore, 'policy' | 'capabilities'>

/** As a musician, who sets what he hears and nothing else. */
export const movesNoFader = ({ policy, capabilities }: Rights): boolean =>
  !capabilities.has('mix.fader') || (policy.scope.strips !== 'all' && policy.scope.strips.length === 0)

/** The mix of somebody who moves no fader: the first of those whose sends are his. */
export function ownMixOf(rights: Rights): SofTarget | undefined {
  const { sendTargets } = rights.policy.scope
  if (!movesNoFader(rights) || !rights.capabilities.has('sends.edit') || sendTargets === 'all') return undefined
  return sendTargets.map(asTarget).find((target) => target !== undefined)
}

function asTarget(strip: StripId): SofTarget | undefined {
  const kind = stripKindOf(strip)
  return kind === 'bus' || kind === 'mtx' ? { kind, strip } : undefined
}
