/*
 * Shows a proposal as a table of settings, with notes above it and the buttons that fit its state.
 * The entry's state, its expiry and the desk in control decide together what is drawn: live values
 * and all warnings while it waits, fixed values once it is being applied or is done. Apply is held
 * back when a scene was loaded or a setting has moved since. The buttons only call actions; the
 * card changes when a new entry comes back through its props.
 */
import Button from '@mui/material/Button'
import { styled } from '@mui/material/styles'
import type { ParamKey } from '../../../../shared/domain/params'
import type { AiProposal, AiProposalRow } from '../../../../shared/ipc/records'
import { displayValue } from '../../../../shared/utils/displayValue'
import { hasMoved } from '../../../../shared/utils/hasMoved'
import { useWorking } from '../../components/controls/useWorking'
import { useConsoleStore } from '../../state/consoleStore'
import { useParam } from '../../state/selectors'
import { Card, Choice, ELSEWHERE, EXPIRED, Outcome } from './Card'
import { PreampNotes } from './PreampNotes'
import { SilentNotes } from './SilentNotes'
import { SuddenNotes } from './SuddenNotes'
import { type Entry, type ProposalActions, useIsElsewhere, useOutdated, valueNow } from './useConversation'

/**
 * Limits the drawing alone: of 75 rows the table shows 60 and the line below says "… and 15 more".
 * Apply still covers the whole proposal, and the notes read all rows.
 */
const SHOWN_ROWS = 60

export interface ProposalCardProps {
  entry: Entry
  proposal: AiProposal
  actions: ProposalActions
}

/** Settings to change, each with its value now and then. */
export function ProposalCard({ entry, proposal, actions }: ProposalCardProps) {
  const { summary, rows, total } = proposal
  const changes = `${total} ${total === 1 ? 'change' : 'changes'}`
  // Decides the heading and the column together: from is "Before" once the changes are made.
  const isDone = entry.state === 'applied' || entry.state === 'undone'
  const isElsewhere = useIsElsewhere(entry)
  // An applied entry that has expired is over as well, since it can't be undone; its notes go
  // then.
  const isOver = entry.state === 'undone' || entry.state === 'discarded' || entry.isExpired
  const isWaiting = !entry.state && !isOver && !isElsewhere
  // Hooks must run at each render, so a card that isn't waiting passes an empty list instead of
  // skipping the check.
  const isMoved = useIsMoved(isWaiting ? rows : NO_ROWS)
  // A loaded scene is named before a moved setting. Either reason takes the place of the entry's
  // own note and disables Apply, but not Discard.
  const stale = useOutdated(entry) ?? (isMoved ? 'Somebody has changed these settings since: ask again' : undefined)
  const isStale = stale !== undefined
  return (
    <Card
      name="Proposed changes"
      summary={summary}
      note={stale ?? entry.note}
      controls={isElsewhere && !isOver ? ELSEWHERE : <Controls {...{ entry, changes, total, isStale, actions }} />}
    >
      {!isOver && !isElsewhere && <PreampNotes rows={rows} />}
      {!isOver && !isElsewhere && <SilentNotes rows={rows} />}
      {isWaiting && <SuddenNotes rows={rows} />}
      <Count>{changes}</Count>
      <Scroller tabIndex={0}>
        <table aria-label="Changes">
          <thead>
            <tr>
              <th>Setting</th>
              <th>{isDone ? 'Before' : 'Now'}</th>
              <th>New</th>
            </tr>
          </thead>
          <tbody>
            {rows.slice(0, SHOWN_ROWS).map((row) => (
              <tr key={row.key}>
                <td>{row.label}</td>
                <td>{isDone || isElsewhere || entry.state === 'applying' ? row.from : <Now row={row} />}</td>
                <td>{row.to}</td>
              </tr>
            ))}
          </tbody>
        </table>
      </Scroller>
      {rows.length > SHOWN_ROWS && <Count data-end>… and {rows.length - SHOWN_ROWS} more</Count>}
    </Card>
  )
}

/**
 * One shared array, so cards that don't wait pass the same reference at each render.
 */
const NO_ROWS: readonly AiProposalRow[] = []

/** Applying it would be refused until the hand at the desk has moved back. */
const useIsMoved = (rows: readonly AiProposalRow[]): boolean =>
  useConsoleStore(({ descriptors, values }) =>
    rows.some(({ key, from, to }) => {
      const now = values[key as ParamKey]
      // Rows hold text for display. The text that stands for "no value" is turned back into
      // undefined, so that it isn't compared as if it were a setting.
      const then = from === displayValue(undefined) ? undefined : from
      const isGradual = descriptors[key as ParamKey]?.type === 'float'
      // A setting that the store has no value for can't be said to have moved. The proposed value
      // is passed along with the old and the present one.
      return now !== undefined && hasMoved({ value: then, isGradual }, displayValue(now), to)
    }),
  )

function Now({ row }: { row: AiProposalRow }) {
  // Falls back to the row's own from while the store has no value. Applying freezes the rows
  // through the same valueNow, so the column doesn't jump when it changes from live to fixed.
  return valueNow(row, useParam(row.key as ParamKey))
}

interface ControlsProps {
  entry: Entry
  changes: string
  total: number
  isStale: boolean
  actions: ProposalActions
}

function Controls({ entry, changes, total, isStale, actions }: ControlsProps) {
  // Covers Undo only: its entry stays "applied" while the request runs, so the state can't disable
  // the button. Apply has the state "applying" for that.
  const [undoing, work] = useWorking()
  switch (entry.state) {
    case undefined:
      if (entry.isExpired) return EXPIRED
      return (
        <Choice
          label={`Apply ${changes}`}
          color="primary"
          disabled={isStale}
          onAccept={() => void actions.apply(entry)}
          onDiscard={() => actions.discard(entry)}
        />
      )
    // No buttons here, so a second press can't start the same proposal again.
    case 'applying':
      return <Outcome label="Working…" />
    case 'applied':
      // Where 10 of 12 changes were taken, the label says 10; total stands in when no count was
      // given.
      if (entry.isExpired)
        return <Outcome tone="success" label={`Applied ${entry.applied ?? total}: too long ago to undo`} />
      // After an Undo that had to skip some settings, the entry is still "applied" with the
      // skipped number as its count, so the button stays for another try.
      return (
        <>
          <Outcome tone="success" label={`Applied ${entry.applied ?? total}`} isFollowed />
          <Button disabled={undoing} onClick={() => void work(() => actions.undo(entry))}>
            Undo
          </Button>
        </>
      )
    case 'undone':
      // done holds "Undone in part" when settings were left alone or couldn't be restored, or else
      // the message that came with applying, if there was one.
      return <Outcome label={entry.done ?? 'Undone: the previous values are back'} />
    case 'discarded':
      return <Outcome label="Discarded" />
  }
}

const Count = styled('p')(({ theme }) => ({
  margin: theme.spacing(0.25, 0, 1),
  fontSize: 13,
  color: theme.palette.text.secondary,
  '&[data-end]': { margin: 0, paddingTop: theme.spacing(1), borderTop: `1px solid ${theme.palette.divider}` },
}))

/**
 * A window 1000 px high gives the table 650 px; one of 600 px gives it 360 px, not 250. The shade
 * is made of two backgrounds: the paper-coloured one is "local" and moves with the content, so it
 * covers the fixed one only when the end is reached.
 */
const Scroller = styled('div')(({ theme }) => ({
  // Whatever the page has room for above the buttons: a row under the edge is applied unread.
  maxHeight: 'max(360px, 100dvh - 350px)',
  overflow: 'auto',
  // A shade at the lower edge for as long as there is more below it.
  background: `linear-gradient(${theme.palette.background.paper}, ${theme.palette.background.paper}) bottom / 100% 24px no-repeat local, linear-gradient(transparent, ${theme.palette.action.focus}) bottom / 100% 24px no-repeat scroll`,
  '& table': { width: '100%', borderCollapse: 'collapse', userSelect: 'text' },
  '& th': {
    position: 'sticky',
    top: 0,
    background: theme.palette.background.paper,
    boxShadow: `inset 0 -1px ${theme.palette.divider}`,
    fontSize: 12,
    fontWeight: 600,
    color: theme.palette.text.secondary,
  },
  '& th, & td': { padding: theme.spacing(0.5, 1), textAlign: 'left', overflowWrap: 'anywhere' },
  '& td': { borderBottom: `1px solid ${theme.palette.divider}`, fontSize: 14 },
  '& tr:last-of-type td': { borderBottom: 0 },
  '& :is(th, td):first-of-type': { paddingLeft: 0 },
  '& :is(th, td):not(:first-of-type)': { width: '20%', minWidth: 90, textAlign: 'right' },
  '& td:not(:first-of-type)': { fontFamily: 'var(--cv-mono)' },
  '& td:nth-of-type(2)': { color: theme.palette.text.secondary },
  '& td:nth-of-type(3)': { fontWeight: 700 },
}))
