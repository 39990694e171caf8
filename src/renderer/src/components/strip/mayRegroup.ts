import { isInputStrip, type StripId, stripId } from '../../../../shared/domain/entities'
import { groupSilence, groupsOf, heardDb } from '../../../../shared/domain/groupSilence'
import { isStripOpen, nextTo, outletsOf } from '../../../../shared/domain/outlets'
import { P, type ParamValues, paramKey } from '../../../../shared/domain/params'
import { type MembershipEdit, tagChanges } from '../../services/groupService'
import { useConsoleStore } from '../../state/consoleStore'
import { numberedName } from '../../state/identitySelectors'
import { someNames } from '../../utils/someNames'
import { confirm } from '../controls/confirm'

/** Asks before microphones open or get much louder by their groups: whoever sorts these hears of it from the PA. */
export async function mayRegroup(edits: readonly MembershipEdit[]): Promise<boolean> {
  const asked = risesBy(edits)
  if (asked.size === 0) return true
  const isJoining = edits.some(({ member }) => member)
  return confirm({
    title: isJoining ? 'Put into the group?' : 'Take out of the group?',
    message: textOf(asked),
    confirmLabel: isJoining ? 'Put in' : 'Take out',
    onDesk: true,
    isStillTrue: async () =>
      [...risesBy(edits)].every(([strip, riseDb]) => riseDb <= (asked.get(strip) ?? 0) + CLEARLY_LOUDER_DB),
    destructive: true,
  })
}

/** Enough for feedback. No DCA adds more than 10 dB, so a higher limit would let nearly all of these pass. */
const CLEARLY_LOUDER_DB = 6

/** Who is then heard where nobody hears him now. */
const OPENS = Number.POSITIVE_INFINITY

function textOf(rises: ReadonlyMap<StripId, number>): string {
  const { values } = useConsoleStore.getState()
  const names = (strips: readonly StripId[]) => someNames(strips.map((strip) => numberedName(values, strip)))
  const opened = [...rises.keys()].filter((strip) => rises.get(strip) === OPENS)
  const louder = [...rises.keys()].filter((strip) => !opened.includes(strip))
  const [verb, them] = opened.length === 1 ? ['opens', 'it'] : ['open', 'them']
  const risesDb = louder.map((strip) => Math.round(rises.get(strip) ?? 0))
  const mostDb = Math.max(...risesDb)
  const upTo = Math.min(...risesDb) < mostDb ? 'up to ' : ''
  return [
    opened.length > 0 && `${names(opened)} ${verb} at once: only the group keeps ${them} silent.`,
    louder.length > 0 && `${names(louder)} ${louder.length === 1 ? 'gets' : 'get'} ${upTo}${mostDb} dB louder at once.`,
  ]
    .filter(Boolean)
    .join(' ')
}

/** By how many dB each strip gets louder that clearly does. */
function risesBy(edits: readonly MembershipEdit[]): ReadonlyMap<StripId, number> {
  const { values } = useConsoleStore.getState()
  const tags = tagChanges(edits).map(({ key, value }) => [key, value])
  // A copy of all values would take longer than the answer.
  const after: ParamValues = Object.assign(Object.create(values), Object.fromEntries(tags))
  const rises = new Map<StripId, number>()
  for (const strip of new Set(edits.map((edit) => edit.strip))) {
    const riseDb = dcasDb(after, strip) - dcasDb(values, strip)
    if (isOpenedBy(after, values, strip)) rises.set(strip, OPENS)
    else if (riseDb >= CLEARLY_LOUDER_DB && isFaderHeard(after, strip)) rises.set(strip, riseDb)
  }
  return rises
}

function isOpenedBy(after: ParamValues, values: ParamValues, strip: StripId): boolean {
  if (!groupSilence(values, groupsOf(values, strip))) return false
  const now = outletsOf(values, strip)
  return outletsOf(after, strip).some((outlet) => !now.includes(outlet))
}

const dcasDb = (values: ParamValues, strip: StripId): number =>
  groupsOf(values, strip).dca.reduce((db, dca) => db + heardDb(values[paramKey(stripId('dca', dca), P.fader)] ?? 0), 0)

/** No DCA changes what a wedge takes before the fader. */
function isFaderHeard(values: ParamValues, strip: StripId): boolean {
  if (!isInputStrip(strip)) return isStripOpen(values, strip)
  const early = nextTo(values, strip, 'down')
  return nextTo(values, strip).some((next) => !early.includes(next) && outletsOf(values, next).length > 0)
}
