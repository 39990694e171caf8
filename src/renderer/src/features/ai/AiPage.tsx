/*
 * Shows the conversation with the assistant, or a hint about the API key when none is configured.
 * The chat holds the draft text itself, because both typing and picking an example change it, and
 * passes requests to the conversation hook. The entries and actions from that hook go down to the
 * conversation, while the field only reports edits and sends.
 */
import SparkleIcon from '@mui/icons-material/AutoAwesome'
import Alert from '@mui/material/Alert'
import Button from '@mui/material/Button'
import { styled } from '@mui/material/styles'
import { useRef, useState } from 'react'
import { Link } from 'react-router'
import { PageHead } from '../../components/frame/PageHead'
import { useAiStatus } from '../../services/useAiStatus'
import { useCan } from '../../state/selectors'
import { hostNoun, isTablet } from '../../state/tabletMode'
import { AskField } from './AskField'
import { Conversation } from './Conversation'
import { useConversation } from './useConversation'

/** The engineer says in plain English what he wants, and decides about what is proposed. */
export function AiPage() {
  const [status] = useAiStatus()
  // Only an explicit false leads to the hint. While the status is still unknown, the chat is
  // shown.
  return status?.configured === false ? <KeyHint /> : <Chat />
}

function Chat() {
  const { entries, busy, ask, startAfresh, actions } = useConversation()
  const [text, setText] = useState('')
  const field = useRef<HTMLTextAreaElement>(null)

  function send() {
    const request = text.trim()
    // Enter in the field calls this without checking the text, so blank requests must be stopped
    // here and not just by the disabled button.
    if (!request || busy) return
    // The trimmed request was taken before, so the field can be emptied at once without waiting
    // for the reply.
    setText('')
    void ask(request)
  }

  // An example replaces the draft but isn't sent: it can be edited first, and the focus is ready
  // for that.
  function take(example: string) {
    setText(example)
    field.current?.focus()
  }

  return (
    <Column data-fits>
      <Header>
        <SparkleIcon color="primary" />
        <PageHead title="AI" />
        <p>
          Claude proposes changes and actions (saving or recalling a scene, for example); nothing happens until you
          press the button.
        </p>
        <Button
          size="medium"
          variant="outlined"
          color="inherit"
          disabled={busy || entries.length === 0}
          onClick={startAfresh}
        >
          New conversation
        </Button>
      </Header>
      <Conversation entries={entries} busy={busy} actions={actions} onExample={take} />
      <AskField ref={field} text={text} busy={busy} onChange={setText} onSend={send} />
    </Column>
  )
}

function KeyHint() {
  // The hint is for everybody, but the button needs the right to edit settings and doesn't appear
  // on a tablet, where the text alone says on which machine the key is added.
  const mayAdd = useCan({ capability: 'settings.edit' }) && !isTablet()
  return (
    <Hint>
      <PageHead title="AI" />
      <Alert severity="info">
        Change the console by describing what you want, e.g. “set the head-amp gain on all channels to −2.5 dB”. It
        needs a Claude API key, added in Settings → AI on the {hostNoun()}.
      </Alert>
      {mayAdd && (
        <Button component={Link} to="/settings?tab=ai" variant="contained">
          Add a Claude API key
        </Button>
      )}
    </Hint>
  )
}

const Column = styled('div')({ display: 'flex', flexDirection: 'column', height: '100%' })

/**
 * The paragraph takes up the free width and so pushes the button to the right. On narrow screens
 * it is hidden, and the button's automatic left margin keeps it there.
 */
const Header = styled('header')(({ theme }) => ({
  display: 'flex',
  alignItems: 'center',
  gap: theme.spacing(1.5),
  padding: theme.spacing(1.5, 2),
  borderBottom: `1px solid ${theme.palette.divider}`,
  '& p': { flex: 1, margin: 0, fontSize: 13, color: theme.palette.text.secondary },
  '& button': { flexShrink: 0, minHeight: 40, marginLeft: 'auto', borderColor: theme.palette.divider },
  [theme.breakpoints.down('sm')]: { '& p': { display: 'none' } },
}))

const Hint = styled('div')(({ theme }) => ({
  display: 'flex',
  flexDirection: 'column',
  alignItems: 'flex-start',
  gap: theme.spacing(2),
  maxWidth: 720,
  margin: '0 auto',
  padding: theme.spacing(3, 2),
}))

export default AiPage
