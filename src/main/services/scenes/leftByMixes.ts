import { isStripId, type StripId, stripKindOf } from '../../../shared/domain/entities'
import { isInaudible } from '../../../shared/domain/groupSilence'
import { HALL } from '../../../shared/domain/outlets'
import { P, paramKey } from '../../../shared/domain/params'
import type { ParamLookup } from '../../../shared/domain/strips'
import { REACH, type reachWith } from './reach'
import { CLEARLY_LOUDER_DB, groupsOf } from './recallEffects'

type Reached = ReturnType<typeof reachWith>

interface Left {
  /** The inputs that are the user's. */
  inputs: readonly StripId[]
  /** The mixes that are his, by their sends. */
  ownMixes: readonly StripId[]
  /** What the console holds after the recall. */
  then: ParamLookup
  after: Reached
  /** How it would be if he had the whole scene. */
  meant: Reached
}

/**
 * What the mixes, groups and DCAs on the way of his microphones leave otherwise than the scene has it, as the scene would do
 * it: what stays silent would be opened.
 */
export function leftByMixes({ inputs, ownMixes, then, after, meant }: Left) {
  const own = turned(ownMixes, after, meant, CLEARLY_LOUDER_DB)
  const dcasOf = (strip: StripId) => groupsOf(then(paramKey(strip, P.tags)) ?? '').filter(isStripId)
  const mixesOf = (strip: StripId) => [...after.mixesOf(strip), ...meant.mixesOf(strip)]
  const isOfStream = (mix: StripId) =>
    stripKindOf(mix) === 'bus' && [after, meant].some(({ reach }) => reach(mix) === REACH.matrices)
  const halls = [
    ...inputs.flatMap(mixesOf).filter((mix) => stripKindOf(mix) !== 'bus' || isOfStream(mix)),
    // A new console's wedges play in the mains, too, whose level says nothing to who has one in his ears.
    ...ownMixes.flatMap(mixesOf).filter(isMatrix),
  ].filter((mix) => !ownMixes.includes(mix))
  // What somebody has turned at the desk leaves all his microphones too low, or too loud: less of it is told.
  const masters = turned([...halls, ...inputs.flatMap(dcasOf)], after, meant, CLEARLY_LOUDER_DB / 2)
  // His strips tell of what silences the hall.
  const isBesideHall = (mix: StripId) => mix !== HALL && halls.includes(mix)
  /** By the level of a group of drums. A DCA that is named tells enough. */
  const inputsTurned = (isClearly: (louderDb: number) => boolean, named: readonly StripId[]) =>
    inputs.filter(
      (strip) =>
        meant.reach(strip) === after.reach(strip) &&
        isClearly(meant.hallDb(strip) - after.hallDb(strip)) &&
        !dcasOf(strip).some((dca) => named.includes(dca)),
    )
  return {
    opened: [
      ...[...own.opened, ...masters.opened.filter(isBesideHall)],
      ...inputs.filter((strip) => meant.reach(strip) > after.reach(strip)),
    ],
    silenced: [
      ...[...own.silenced, ...masters.silenced.filter(isBesideHall)],
      ...inputs.filter((strip) => meant.reach(strip) < after.reach(strip)),
    ],
    raised: [...masters.raised, ...inputsTurned((db) => db >= CLEARLY_LOUDER_DB / 2, masters.raised), ...own.raised],
    lowered: [
      ...masters.lowered,
      ...inputsTurned((db) => db <= -CLEARLY_LOUDER_DB / 2, masters.lowered),
      ...own.lowered,
    ],
  }
}

const isMatrix = (mix: StripId) => stripKindOf(mix) === 'mtx'

/** Those that the scene would open, silence or set clearly louder or lower than they are. */
function turned(mixes: readonly StripId[], after: Reached, meant: Reached, clearlyDb: number) {
  const all = [...new Set(mixes)]
  const heardNow = all.filter((mix) => !isInaudible(after.mixDb(mix)))
  const heardInScene = all.filter((mix) => !isInaudible(meant.mixDb(mix)))
  const heard = heardNow.filter((mix) => heardInScene.includes(mix))
  const louderDb = (mix: StripId) => meant.mixDb(mix) - after.mixDb(mix)
  return {
    opened: heardInScene.filter((mix) => !heard.includes(mix)),
    silenced: heardNow.filter((mix) => !heard.includes(mix)),
    raised: heard.filter((mix) => louderDb(mix) >= clearlyDb),
    lowered: heard.filter((mix) => louderDb(mix) <= -clearlyDb),
  }
}
