/*
 * Shows one proposed action with its rows and, below them, either the buttons to decide or what
 * came of it. The entry carries the progress and the proposal carries the content; pressing a
 * button only calls the handed-in actions, and the card changes when the entry does. Notes on what
 * a save would include appear only while the entry has no state yet.
 */
import { styled } from '@mui/material/styles'
import { OthersSavedNote } from '../../components/scenes/OthersSavedNote'
import { SavedMutesNote } from '../../components/scenes/SavedMutesNote'
import { UnfinishedNote } from '../../components/scenes/UnfinishedNote'
import { recallReach } from '../../services/recallReach'
import { Card, Choice, ELSEWHERE, EXPIRED, Outcome } from './Card'
import type { ProposalCardProps } from './ProposalCard'
import { useIsElsewhere, useOutdated } from './useConversation'

/** One action to confirm, such as saving a scene. It can't be undone. */
export function ActionCard({ entry, proposal, actions }: ProposalCardProps) {
  const { summary, rows, action } = proposal
  // Once the entry has any state, even a discarded one, this is undefined and all the notes about
  // saving disappear together.
  const saved = entry.state ? undefined : action?.saves?.scope
  // Stays undefined for an action that sets nothing, which leaves out the line on its reach.
  const reach = action?.sets && recallReach(action.sets)
  return (
    <Card
      name="Proposed action"
      summary={summary}
      note={useOutdated(entry)}
      controls={<Controls {...{ entry, proposal, actions }} />}
    >
      <Lines>
        {rows.map(({ key, label, from, to }) => (
          <li key={key}>
            <span>{label}:</span> <b>{to}</b>
            {from && <span> ({from})</span>}
          </li>
        ))}
        {reach && (
          <li>
            <b>It acts {reach}.</b>
          </li>
        )}
      </Lines>
      {saved && <UnfinishedNote />}
      {saved && <OthersSavedNote {...saved} />}
      {saved?.strips === 'all' && <SavedMutesNote sections={saved.sections} />}
    </Card>
  )
}

function Controls({ entry, proposal, actions }: ProposalCardProps) {
  const { state, done, isExpired } = entry
  const { button = 'Apply', destructive = false } = proposal.action ?? {}
  // An outdated proposal can't be accepted but can still be discarded; the card's note shows the
  // reason.
  const isOutdated = useOutdated(entry) !== undefined
  // The hook stands first in the condition so that it runs on every render; behind the check of
  // the state it would be skipped once there is one. An entry that has a state shows its outcome,
  // even for another desk or when expired.
  if (useIsElsewhere(entry) && !state) return ELSEWHERE
  if (isExpired && !state) return EXPIRED
  if (!state)
    return (
      <Choice
        label={button}
        color={destructive ? 'error' : 'primary'}
        disabled={isOutdated}
        onAccept={() => void actions.apply(entry)}
        onDiscard={() => actions.discard(entry)}
      />
    )
  if (state === 'applying') return <Outcome label="Working…" />
  if (state === 'applied') return <Outcome tone="success" label={done ?? 'Done'} />
  // Any other state ends here: with a text in done it is shown as a warning, without one the
  // proposal counts as discarded.
  return done ? <Outcome tone="warning" label={done} /> : <Outcome label="Discarded" />
}

const Lines = styled('ul')(({ theme }) => ({
  margin: theme.spacing(1, 0, 0),
  padding: 0,
  listStyle: 'none',
  lineHeight: 1.6,
  overflowWrap: 'anywhere',
  userSelect: 'text',
  '& span': { color: theme.palette.text.secondary },
  '& b': { fontWeight: 600 },
}))
