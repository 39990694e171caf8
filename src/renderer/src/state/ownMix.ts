import { type StripId, stripKindOf } from '../../../shared/domain/entities'
import type { SessionStore } from './sessionStore'
import type { SofTarget } from './uiStore'

type Rights = Pick<SessionStore, 'policy' | 'capabilities'>

/** As a musician, who sets what he hears and nothing else; of all faders at most the masters of his own mixes. */
export function mixesOnlyForHimself({ policy, capabilities }: Rights): boolean {
  const { strips, sendTargets } = policy.scope
  if (!capabilities.has('mix.fader')) return true
  if (strips === 'all') return false
  // He may have got another mix, and still have the fader of his last one.
  const isMaster = (strip: StripId) =>
    sendTargets !== 'all' && (sendTargets.includes(strip) || (sendTargets.length > 0 && asTarget(strip) !== undefined))
  return strips.every(isMaster)
}

/** The mix of somebody who mixes only for himself: the first of those whose sends are his. */
export function ownMixOf(rights: Rights): SofTarget | undefined {
  const { sendTargets } = rights.policy.scope
  if (!mixesOnlyForHimself(rights) || !rights.capabilities.has('sends.edit') || sendTargets === 'all') return undefined
  return sendTargets.map(asTarget).find((target) => target !== undefined)
}

function asTarget(strip: StripId): SofTarget | undefined {
  const kind = stripKindOf(strip)
  return kind === 'bus' || kind === 'mtx' ? { kind, strip } : undefined
}
