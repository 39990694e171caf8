/*
 * Draws numbered buttons for the DCAs and mute groups that a strip can join. Membership is read
 * from the store one row at a time and handed down to the buttons. A click keeps no state of its
 * own: it asks mayRegroup, then hands the change to the group service, and the button goes on
 * showing what the store says.
 */
import { styled, useTheme } from '@mui/material/styles'
import { mgrpId, type StripId, stripId } from '../../../../shared/domain/entities'
import type { GroupKind } from '../../../../shared/domain/groupTags'
import { P, paramKey } from '../../../../shared/domain/params'
import { StateButton } from '../../components/controls/StateButton'
import { mayRegroup } from '../../components/strip/mayRegroup'
import { groupService } from '../../services/groupService'
import { useConsoleStore } from '../../state/consoleStore'
import { useStripGroups } from '../../state/groupSelectors'
import { useCanWrite, useDcaCount, useMuteGroupCount, useString } from '../../state/selectors'

/** A strip's assignment to DCAs and mute groups; nothing for a strip that can't join any. */
export function GroupToggles({ strip }: { strip: StripId }) {
  // The tags parameter stands for both kinds of group, so one test covers both rows; the right to
  // write is checked on the same key.
  const canJoin = useConsoleStore(({ descriptors }) => paramKey(strip, P.tags) in descriptors)
  const dcaCount = useDcaCount()
  const muteGroupCount = useMuteGroupCount()
  if (!canJoin) return null
  // The DCA row goes with its caption when there are no DCAs, while the mute group row is drawn
  // whatever its count.
  return (
    <div>
      {dcaCount > 0 && <GroupRow strip={strip} kind="dca" count={dcaCount} />}
      <GroupRow strip={strip} kind="mgrp" count={muteGroupCount} />
    </div>
  )
}

/**
 * With satisfies, a group kind without words is a compile error, and the exact property names stay
 * known to the code that reads them.
 */
const WORDS = {
  dca: { caption: 'DCA', group: 'DCA assignment', name: 'DCA', letter: 'D' },
  mgrp: { caption: 'Mute groups', group: 'Mute group assignment', name: 'Mute group', letter: 'M' },
} satisfies Record<GroupKind, Record<string, string>>

interface GroupRowProps {
  strip: StripId
  kind: GroupKind
  count: number
}

function GroupRow({ strip, kind, count }: GroupRowProps) {
  // Holds group numbers that count from 1. With a count of 4 and a membership of [2], buttons 1 to
  // 4 are drawn and 2 is lit.
  const memberOf = useStripGroups(strip)[kind]
  const words = WORDS[kind]
  return (
    <>
      <Caption>{words.caption}</Caption>
      <Row role="group" aria-label={words.group}>
        {Array.from({ length: count }, (_, place) => place + 1).map((number) => (
          <GroupToggle key={number} strip={strip} kind={kind} number={number} member={memberOf.includes(number)} />
        ))}
      </Row>
    </>
  )
}

interface GroupToggleProps {
  strip: StripId
  kind: GroupKind
  number: number
  member: boolean
}

function GroupToggle({ strip, kind, number, member }: GroupToggleProps) {
  const { palette, wing } = useTheme()
  const canWrite = useCanWrite(paramKey(strip, P.tags))
  // A DCA is addressed as a strip and a mute group by an id of its own. An empty name adds nothing
  // to the label: DCA 3, but DCA 3 (Drums) with a name.
  const groupName = useString(paramKey(kind === 'dca' ? stripId('dca', number) : mgrpId(number), P.name))
  const { name, letter } = WORDS[kind]
  async function toggle() {
    // The target is the opposite of what was shown at the click and stays so while a question is
    // open. A change from elsewhere in the meantime doesn't turn it round. Without a yes nothing
    // is written.
    const isAllowed = await mayRegroup([{ strip, kind, index: number, member: !member }])
    if (isAllowed) await groupService.setMembership(strip, kind, number, !member)
  }
  // The doubled && raises the specificity, so the small width wins over the button's own
  // single-class styles.
  return (
    <StateButton
      size="small"
      active={member}
      activeColor={kind === 'dca' ? palette.primary.main : wing.colors.mute}
      disabled={!canWrite}
      aria-label={`${name} ${number}${groupName && ` (${groupName})`}`}
      onClick={() => void toggle()}
      sx={{ '&&': { minWidth: 44, px: 0.5 } }}
    >
      {letter}
      {number}
    </StateButton>
  )
}

const Caption = styled('div')(({ theme }) => ({
  fontSize: 12,
  lineHeight: '20px',
  color: theme.palette.text.secondary,
}))

const Row = styled('div')({ display: 'flex', flexWrap: 'wrap', gap: 4, marginBottom: 8 })
