/*
 * Shows the pairing code with what to do about it, and until there is one just the sign of
 * waiting.
 */
import { styled } from '@mui/material/styles'
import Typography from '@mui/material/Typography'
import { hostNoun } from '../state/tabletMode'
import { Waiting } from './Waiting'

/** The engineer compares it with the one that the computer shows. */
export function PairingCode({ code }: { code: string | undefined }) {
  const host = hostNoun()
  if (!code) return <Waiting />
  return (
    <>
      <Typography>On the {host}, check this code and choose Allow:</Typography>
      <Digits aria-label="Pairing code">{code}</Digits>
      <Waiting>Waiting for the {host}…</Waiting>
    </>
  )
}

/**
 * Large and widely spaced, so that the digits can be compared one by one.
 */
const Digits = styled('output')(({ theme }) => ({
  fontFamily: theme.wing.fonts.mono,
  fontSize: 64,
  fontWeight: 800,
  lineHeight: 1.2,
  letterSpacing: '0.2em',
}))
