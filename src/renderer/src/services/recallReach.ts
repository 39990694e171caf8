import type { EntityId } from '../../../shared/domain/entities'
import type { RecallLeaves, SceneSection } from '../../../shared/domain/scenes'
import { hasSoloInPlace } from '../../../shared/domain/soloInPlace'
import type { Capability } from '../../../shared/permissions/permissions'
import { useConsoleStore } from '../state/consoleStore'
import { useSessionStore } from '../state/sessionStore'

/** What a strip's part of a scene needs. */
const STRIP_RIGHTS: readonly Capability[] = ['mix.fader', 'mix.mute', 'mix.pan', 'preamp.edit', 'processing.edit']

/**
 * What a scene with these sections changes when whoever recalls it may not change everything; nothing when he may. A blank
 * has none: it leaves him the effects as they are.
 */
export function recallReach(sections: readonly SceneSection[] = []): string | undefined {
  const { can, policy } = useSessionStore.getState()
  const { strips, sendTargets, visibleKinds } = policy.scope
  // Effects are nobody's: a scene sets them for him, too, and all who send to them hear it.
  const setsEffects = sections.includes('fx') && can({ capability: 'fx.edit' })
  if (strips.length === 0) return setsEffects ? 'on the effects and in your own mix only' : OWN_MIX
  // His microphone may stay too loud by a gain that isn't his.
  const hasAllRights = STRIP_RIGHTS.every((capability) => can({ capability }))
  if (strips === 'all') {
    const mayPatch = can({ capability: 'routing.edit' })
    const hasMixes = sendTargets === 'all' && can({ capability: 'sends.edit' }) && can({ capability: 'dca.edit' })
    const lacksEffects = sections.includes('fx') && !setsEffects && visibleKinds === 'all'
    if (!hasAllRights || !hasMixes || lacksEffects || (!mayPatch && visibleKinds !== 'all'))
      return 'on what you may set only'
    if (visibleKinds !== 'all') return 'on all strips that you see, not on others'
    return mayPatch ? undefined : BUT_PATCH
  }
  // A send belongs to the mix that it feeds, whichever strip it comes from.
  const hasSends = sendTargets.length > 0 && can({ capability: 'sends.edit' })
  const where = `on ${setsEffects ? 'the effects and ' : ''}your own strips${hasSends ? ' and sends' : ''}`
  return hasAllRights ? `${where}, not on others’` : `${where}, and only on what you may change there`
}

/** What stays though the scene has it otherwise, for the question and for the message after it. */
export const whatStays = (leaves?: RecallLeaves): [what: string, items: EntityId[]][] =>
  leaves
    ? [
        ['Stays open', [...leaves.silenced, ...leaves.offMains]],
        ['Stays louder', leaves.lowered],
        ['Stays quieter', leaves.raised],
        ['Stays silent', leaves.opened],
        ['Stays out of the mains', leaves.notInMains],
        ['Stays on another input', leaves.patched],
        ['Stays under another name', leaves.renamed],
        ['Stays at another gain', leaves.gains],
        ['Stays without 48V', leaves.powered],
        ['Stays on 48V', leaves.unpowered],
        ['Stays as it is', leaves.outputs],
        ['Keeps others’ sends to', leaves.mixes],
      ]
    : []

/** For both, too: no scene ends a solo, so a microphone that it opens stays out of the mains. */
export const soloNote = () => (hasSoloInPlace(useConsoleStore.getState().values) ? ' A solo in place is still on.' : '')

export const OWN_MIX = 'in your own mix only'
export const BUT_PATCH = 'on all but the patch and the inputs’ names'
