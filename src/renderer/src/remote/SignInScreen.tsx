import Alert from '@mui/material/Alert'
import Box from '@mui/material/Box'
import Button from '@mui/material/Button'
import TextField from '@mui/material/TextField'
import Typography from '@mui/material/Typography'
import { useEffect, useState } from 'react'
import { PIN_MAX, PIN_PATTERN } from '../../../shared/permissions/permissions'
import type { Profile, UserAccount } from '../../../shared/schemas/profile'
import { GateForm } from './GateForm'
import { lastUserId } from './lastPlace'
import type { RemoteClient } from './RemoteClient'

interface SignInScreenProps {
  client: RemoteClient
  computerName: string
  /** Its users are offered. */
  profile: Profile
  onSignedIn(): void
}

export function SignInScreen({ client, computerName, profile, onSignedIn }: SignInScreenProps) {
  const { profiles } = client.api
  // Users may change on the computer while this tablet lies there.
  const [current, setProfile] = useState(profile)
  const { id: profileId, users } = current
  useEffect(() => profiles.onChanged(setProfile), [profiles])

  // After an interruption in the middle of a song only the PIN is asked for.
  const [chosenId, setChosenId] = useState(() => lastUserId(profile))
  const [pin, setPin] = useState('')
  const [error, setError] = useState<string>()
  const [isChecking, setIsChecking] = useState(false)
  // Another profile's user may have the same id, and the same PIN.
  // biome-ignore lint/correctness/useExhaustiveDependencies: a half typed PIN stays while anything else changes
  useEffect(() => {
    setChosenId(lastUserId(current))
    setPin('')
  }, [profileId])
  const chosen = users.find(({ id, pinHash }) => id === chosenId && pinHash)

  async function signIn(userId: string, typedPin?: string) {
    setError(undefined)
    // Sent twice, one wrong PIN would count as two.
    setIsChecking(true)
    const answer = await profiles.switchUser(userId, typedPin)
    if (answer.ok) return onSignedIn()
    setIsChecking(false)
    setPin('') // nobody sees which digit was wrong
    setError(answer.error.message)
  }
  function choose({ id, pinHash }: UserAccount) {
    setError(undefined)
    if (pinHash) setChosenId(id)
    else void signIn(id)
  }
  function goBack() {
    setChosenId(undefined)
    setPin('')
  }

  return (
    <>
      <Typography>Sign in to use {computerName}’s Corvane.</Typography>
      {error && <Alert severity="error">{error}</Alert>}
      {chosen ? (
        <GateForm onSubmit={() => void signIn(chosen.id, pin)}>
          <TextField
            size="medium"
            label={`PIN for ${chosen.name}`}
            type="password"
            autoFocus
            value={pin}
            onChange={({ target }) => setPin(target.value.replace(/\D/g, ''))}
            slotProps={{ htmlInput: { inputMode: 'numeric', maxLength: PIN_MAX, autoComplete: 'off' } }}
          />
          <Box sx={{ display: 'flex', gap: 1, '& > *': { flex: 1 } }}>
            <Button size="medium" onClick={goBack}>
              Back
            </Button>
            <Button size="medium" type="submit" variant="contained" disabled={!PIN_PATTERN.test(pin) || isChecking}>
              Sign in
            </Button>
          </Box>
        </GateForm>
      ) : (
        users.map((user) => (
          <Button key={user.id} variant="outlined" disabled={isChecking} onClick={() => choose(user)}>
            {user.name}
          </Button>
        ))
      )}
    </>
  )
}
