import type { StripId } from '../../../../shared/domain/entities'
import { groupSilence, groupsOf } from '../../../../shared/domain/groupSilence'
import { outletsOf } from '../../../../shared/domain/outlets'
import { type MembershipEdit, tagChanges } from '../../services/groupService'
import { useConsoleStore } from '../../state/consoleStore'
import { numberedName } from '../../state/identitySelectors'
import { someNames } from '../../utils/someNames'
import { confirm } from '../controls/confirm'

/** Asks before microphones leave a group that alone keeps them silent: whoever sorts groups hears of it from the PA. */
export async function mayRegroup(edits: readonly MembershipEdit[]): Promise<boolean> {
  const opened = openedBy(edits)
  if (opened.length === 0) return true
  const { values } = useConsoleStore.getState()
  const names = someNames(opened.map((strip) => numberedName(values, strip)))
  const isOne = opened.length === 1
  return confirm({
    title: 'Take out of the group?',
    message: `${names} ${isOne ? 'opens' : 'open'} at once: only the group keeps ${isOne ? 'it' : 'them'} silent.`,
    confirmLabel: 'Take out',
    onDesk: true,
    isStillTrue: async () => openedBy(edits).every((strip) => opened.includes(strip)),
    destructive: true,
  })
}

/** Who is then heard where nobody hears him now. */
function openedBy(edits: readonly MembershipEdit[]): StripId[] {
  const { values } = useConsoleStore.getState()
  const leaving = new Set(edits.filter(({ member }) => !member).map(({ strip }) => strip))
  const silenced = [...leaving].filter((strip) => groupSilence(values, groupsOf(values, strip)))
  if (silenced.length === 0) return []
  const after = { ...values, ...Object.fromEntries(tagChanges(edits).map(({ key, value }) => [key, value])) }
  return silenced.filter((strip) => {
    const now = outletsOf(values, strip)
    return outletsOf(after, strip).some((outlet) => !now.includes(outlet))
  })
}
