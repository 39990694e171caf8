/*
 * Lets the user save, replace or remove the assistant's API key. The typed key is held in local
 * state until it is accepted; after that, the section knows only from `configured` that there is
 * one. Saving and removing both answer with a new status, which replaces the old one, so this
 * section need not ask for it again. Saving runs through `useWorking`, whose flag locks the field
 * and the submit button meanwhile.
 */
import Alert from '@mui/material/Alert'
import Button from '@mui/material/Button'
import Chip from '@mui/material/Chip'
import Link from '@mui/material/Link'
import { styled } from '@mui/material/styles'
import TextField from '@mui/material/TextField'
import Typography from '@mui/material/Typography'
import { type FormEvent, useState } from 'react'
import { AI_KEY_PAGE } from '../../../../shared/buildConstants'
import { confirm } from '../../components/controls/confirm'
import { Panel } from '../../components/controls/Panel'
import { useWorking } from '../../components/controls/useWorking'
import { api } from '../../services/api'
import { useAiStatus } from '../../services/useAiStatus'
import { useCan } from '../../state/selectors'

/** The engineer's own key for the assistant. It is never shown again, and never reaches a tablet. */
export function AiSection() {
  const [status, setStatus] = useAiStatus()
  const [key, setKey] = useState('')
  const [problem, setProblem] = useState('')
  const [checking, work] = useWorking()
  const mayEdit = useCan({ capability: 'settings.edit' })
  // Nothing shows until the status is there, since the chip, the labels and the buttons depend on
  // it. This return must stay below the hooks, which have to run in the same order on each render.
  if (!status) return null
  // `configured` picks the chip and the label of the field, and only with it is there a button to
  // remove the key.
  const { configured, model } = status

  async function save() {
    // The message of an earlier try goes first, so that it doesn't stand there while the new key
    // is checked.
    setProblem('')
    const answer = await api().ai.setKey(key)
    // A refused key stays in the field, to be corrected and sent again; it is cleared only after a
    // success.
    if (!answer.ok) return setProblem(answer.error.message)
    setStatus(answer.value)
    setKey('')
  }

  function submit(event: FormEvent) {
    // Without this the browser would send the form itself and load the page anew.
    event.preventDefault()
    // The same three conditions disable the submit button; tested here too, they hold however the
    // form is submitted. `trim` only tells whether there is anything but blanks: `save` passes the
    // key on as it was typed.
    if (mayEdit && !checking && key.trim()) void work(save)
  }

  async function remove() {
    const isSure = await confirm({
      title: 'Remove the Claude API key',
      message: 'The AI page stops working until a key is added again.',
      confirmLabel: 'Remove',
      destructive: true,
    })
    // Without a yes nothing is sent and `answer` stays undefined, so the status is kept as it is.
    const answer = isSure ? await api().ai.clearKey() : undefined
    if (answer?.ok) setStatus(answer.value)
  }

  return (
    <Panel
      title="AI (Claude)"
      actions={
        configured ? (
          <Chip size="small" color="success" label="Key saved" />
        ) : (
          <Chip size="small" variant="outlined" label="No key" />
        )
      }
    >
      <Typography color="textSecondary">
        The AI page turns plain-English requests into console changes, using Anthropic’s Claude ({model}). Claude only
        proposes changes: you review them and press Apply, and they run with the signed-in user’s permissions. Requests
        and the console’s parameter list are sent to Anthropic; each request costs a little on your Anthropic account
        (typically a penny or two).
      </Typography>
      <Typography sx={{ mt: 2 }}>
        Create a key at{' '}
        <Link href={AI_KEY_PAGE} target="_blank" rel="noreferrer">
          {new URL(AI_KEY_PAGE).hostname}
        </Link>{' '}
        and paste it here. It is checked with Anthropic, then stored encrypted on this computer (the Keychain on a Mac).
      </Typography>
      <Form onSubmit={submit}>
        <TextField
          size="medium"
          type="password"
          label={configured ? 'Replace the key' : 'Claude API key'}
          value={key}
          disabled={!mayEdit || checking}
          onChange={({ target }) => setKey(target.value)}
          // Browsers ignore "off" where they see a password, and offer the computer's own.
          slotProps={{ htmlInput: { autoComplete: 'new-password', spellCheck: false, maxLength: 400 } }}
        />
        <Button type="submit" variant="contained" disabled={!mayEdit || checking || !key.trim()}>
          {checking ? 'Checking…' : 'Save key'}
        </Button>
        {configured && (
          <Button color="error" disabled={!mayEdit} onClick={() => void remove()}>
            Remove key
          </Button>
        )}
      </Form>
      {problem && (
        <Alert severity="error" sx={{ mt: 2 }}>
          {problem}
        </Alert>
      )}
    </Panel>
  )
}

/**
 * The field starts from 320px and takes what the buttons leave over; where they don't fit beside
 * it, the row wraps.
 */
const Form = styled('form')(({ theme }) => ({
  display: 'flex',
  flexWrap: 'wrap',
  alignItems: 'center',
  gap: theme.spacing(1.5),
  marginTop: theme.spacing(2.5),
  '& .MuiTextField-root': { flex: '1 1 320px' },
  // Wide enough for "Checking…": the field beside it must not shrink while the key is checked.
  '& button[type=submit]': { minWidth: 130 },
}))

export default AiSection
