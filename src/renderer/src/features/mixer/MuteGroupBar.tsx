/*
 * Offers a mute toggle for each mute group of the console, if the user may mute. The bar decides
 * whether and how many toggles to show; a toggle reads its group's name and members by itself and
 * is bound to the mute parameter.
 */
import { styled } from '@mui/material/styles'
import { mgrpId } from '../../../../shared/domain/entities'
import { P, paramKey } from '../../../../shared/domain/params'
import { ParamToggle } from '../../components/bound/ParamToggle'
import { useMutesNobody } from '../../state/groupSelectors'
import { useCan, useMuteGroupCount, useString } from '../../state/selectors'
import { TABLET } from './mediaQueries'

/** The console's mute groups, always at hand. */
export function MuteGroupBar() {
  const count = useMuteGroupCount()
  const mayMute = useCan({ capability: 'mix.mute' })
  // Stands after both hooks, which have to run in every render.
  if (count === 0 || !mayMute) return null
  return (
    <Bar role="group" aria-label="Mute groups">
      <Caption>Mute groups</Caption>
      {Array.from({ length: count }, (_, place) => place + 1).map((group) => (
        <MuteGroupButton key={group} group={group} />
      ))}
    </Bar>
  )
}

/**
 * A component of its own because hooks can't be called in a loop whose length may change. Groups
 * count from 1: a count of 8 gives 1 to 8.
 */
function MuteGroupButton({ group }: { group: number }) {
  const name = useString(paramKey(mgrpId(group), P.name))
  const mute = paramKey(mgrpId(group), P.mute)
  // For a group without members "empty" takes the place of its name.
  const isEmpty = useMutesNobody(mute)
  return (
    <ParamToggle
      param={mute}
      size="small"
      activeColor="var(--cv-mute)"
      aria-label={`Mute group ${group}${name && ` (${name})`}`}
      aria-description={isEmpty ? 'has no members' : undefined}
      sx={{ '&&': { flex: '1 0 40px', minWidth: 0, maxWidth: 56, height: 44, px: 0 } }}
    >
      MG{group}
      {(isEmpty || name) && <Name>{isEmpty ? 'empty' : name}</Name>}
    </ParamToggle>
  )
}

const Bar = styled('div')({ display: 'flex', alignItems: 'center', justifyContent: 'flex-end', gap: 2 })

const Caption = styled('span')(({ theme }) => ({
  // Two short lines leave room for a key more.
  width: 44,
  flexShrink: 0,
  fontSize: 11,
  lineHeight: '14px',
  [TABLET]: { display: 'none' },
  color: theme.palette.text.secondary,
}))

/**
 * As wide as a toggle may get; longer names end in an ellipsis.
 */
const Name = styled('span')({
  display: 'block',
  maxWidth: 56,
  overflow: 'hidden',
  fontSize: 9,
  fontWeight: 600,
  letterSpacing: 0,
  textOverflow: 'ellipsis',
  whiteSpace: 'nowrap',
})
