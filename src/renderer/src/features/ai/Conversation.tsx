/*
 * Draws the chat as one scrolling log: example questions while there are no entries, then a view
 * per entry, and a spinner while an answer is awaited. Data comes in by props alone; a clicked
 * example leaves through onExample, and a card's buttons work through actions. The scroll hook
 * follows the newest entry and busy. Its scroll listener keeps one flag, which the layout effect
 * and the resize observer read before they move the view.
 */
import Chip from '@mui/material/Chip'
import CircularProgress from '@mui/material/CircularProgress'
import { styled } from '@mui/material/styles'
import { memo, useEffect, useLayoutEffect, useRef } from 'react'
import { ActionCard } from './ActionCard'
import { ProposalCard } from './ProposalCard'
import { READING_COLUMN } from './readingColumn'
import type { Entry, ProposalActions } from './useConversation'

/**
 * Each text is the React key, the label and the question passed on, so no two may be alike.
 */
const EXAMPLES = [
  'Set the head-amp gain on all channels to −2.5 dB',
  'Make the direct outs of channels 1–8 post-fader',
  'Save the console as a scene called “Soundcheck”, routing included',
]

interface ConversationProps {
  entries: readonly Entry[]
  busy: boolean
  actions: ProposalActions
  onExample: (text: string) => void
}

export function Conversation({ entries, busy, actions, onExample }: ConversationProps) {
  const area = useEndInView(entries.at(-1), busy)
  return (
    <Area ref={area} role="log" aria-label="Conversation" tabIndex={-1}>
      <Thread>
        {entries.length === 0 && (
          <Welcome>
            <p>
              Describe a change to the console. Claude looks at the current settings and proposes the changes; you check
              them and apply.
            </p>
            {EXAMPLES.map((example) => (
              <Chip key={example} variant="outlined" label={example} onClick={() => onExample(example)} />
            ))}
          </Welcome>
        )}
        {entries.map((entry) => (
          <EntryView key={entry.id} entry={entry} actions={actions} />
        ))}
        {busy && (
          <Status>
            <CircularProgress size={18} color="inherit" />
            Claude is looking at the console…
          </Status>
        )}
      </Thread>
    </Area>
  )
}

/**
 * Shows what is new, and keeps it in view when a tablet raises its keyboard. Whoever has scrolled back to a card, or
 * presses its buttons, keeps it under the finger until he asks something else.
 */
function useEndInView(newest: Entry | undefined, busy: boolean) {
  const area = useRef<HTMLDivElement>(null)
  // A ref, not state, because scrolling must not draw the thread again. It starts true, so entries
  // are followed before anybody has scrolled.
  const isAtEnd = useRef(true)
  const isOwn = newest?.role === 'you'

  // biome-ignore lint/correctness/useExhaustiveDependencies: what is new, not what has changed
  useLayoutEffect(() => {
    // One's own question goes to the end from anywhere, an answer only if the reader was there. A
    // card that merely changes its state keeps its id, and so moves nothing.
    if (isOwn || isAtEnd.current) area.current?.scrollTo(0, area.current.scrollHeight)
  }, [newest?.id, busy])

  useEffect(() => {
    const element = area.current
    if (!element) return
    const onScroll = () => {
      // Less than 40 px from the end counts as the end: with 2000 px of content in an area of 600
      // px, that is any scrollTop above 1360.
      isAtEnd.current = element.scrollTop + element.clientHeight > element.scrollHeight - 40
    }
    // An area that shrinks keeps its scrollTop, which would leave the last lines below the edge.
    const sizes = new ResizeObserver(() => isAtEnd.current && element.scrollTo(0, element.scrollHeight))
    element.addEventListener('scroll', onScroll, { passive: true })
    sizes.observe(element)
    return () => {
      element.removeEventListener('scroll', onScroll)
      sizes.disconnect()
    }
  }, [])
  return area
}

/** Long conversations hold thousands of rows: typing must not draw them again. */
const EntryView = memo(function EntryView({ entry, actions }: { entry: Entry; actions: ProposalActions }) {
  // memo compares entry and actions by identity: a change has to replace the entry it touches and
  // leave the other objects as they are.
  const { role, text, proposal } = entry
  if (role === 'you') return <Request>{text}</Request>
  const Card = proposal?.action ? ActionCard : ProposalCard
  return (
    <div>
      <Answer>{text}</Answer>
      {proposal && <Card entry={entry} proposal={proposal} actions={actions} />}
    </div>
  )
})

/**
 * Without minHeight 0 a flex child grows with its content, and there would be nothing to scroll.
 */
const Area = styled('div')({ flex: 1, minHeight: 0, overflow: 'auto', scrollbarGutter: 'stable', outline: 'none' })

const Thread = styled('div')(({ theme }) => ({
  display: 'flex',
  flexDirection: 'column',
  gap: theme.spacing(3),
  ...READING_COLUMN,
  padding: theme.spacing(3, 2),
}))

const Welcome = styled('div')(({ theme }) => ({
  display: 'flex',
  flexDirection: 'column',
  alignItems: 'flex-start',
  gap: theme.spacing(1.5),
  '& p': { margin: theme.spacing(0, 0, 1), color: theme.palette.text.secondary },
  '& .MuiChip-root': { height: 'auto', minHeight: 40, maxWidth: '100%', borderRadius: 20 },
  '& .MuiChip-label': { whiteSpace: 'normal', padding: theme.spacing(0.5, 2), fontSize: 14 },
}))

const Text = styled('div')({ whiteSpace: 'pre-wrap', overflowWrap: 'anywhere', userSelect: 'text', lineHeight: 1.5 })

const Request = styled(Text)(({ theme }) => ({
  alignSelf: 'flex-end',
  maxWidth: '80%',
  padding: theme.spacing(1, 1.75),
  borderRadius: 12,
  borderBottomRightRadius: 4,
  background: 'var(--cv-surface-raised)',
}))

const Answer = styled(Text)({})

const Status = styled('div')(({ theme }) => ({
  display: 'flex',
  alignItems: 'center',
  gap: theme.spacing(1.25),
  color: theme.palette.text.secondary,
}))
