import DoneIcon from '@mui/icons-material/Check'
import Button from '@mui/material/Button'
import Chip from '@mui/material/Chip'
import Paper from '@mui/material/Paper'
import { styled } from '@mui/material/styles'
import Typography from '@mui/material/Typography'
import type { ReactNode } from 'react'
import { ink } from '../../theme/ink'

interface CardProps {
  name: string
  summary: string
  children: ReactNode
  /** What can be done about it, or what has become of it. */
  controls: ReactNode
  note?: string | undefined
}

/** What the assistant would do, with the engineer's buttons below. */
export function Card({ name, summary, children, controls, note }: CardProps) {
  return (
    <Frame component="section" variant="outlined" aria-label={`${name}: ${summary}`}>
      <h2>{summary}</h2>
      {children}
      <Controls>{controls}</Controls>
      {note && (
        <Typography variant="body2" sx={{ mt: 1, color: ink('warning.main') }}>
          {note}
        </Typography>
      )}
    </Frame>
  )
}

/** Before a decision. What follows it stands where these stood: a second tap must not find another button there. */
export function Choice(props: {
  label: string
  color: 'primary' | 'error'
  disabled?: boolean
  onAccept: () => void
  onDiscard: () => void
}) {
  const { label, color, disabled = false, onAccept, onDiscard } = props
  return (
    <>
      <Button variant="contained" {...{ color, disabled }} onClick={onAccept} sx={{ minWidth: ACCEPT_WIDTH }}>
        {label}
      </Button>
      <Button color="inherit" onClick={onDiscard}>
        Discard
      </Button>
    </>
  )
}

interface OutcomeProps {
  label: string
  tone?: 'success' | 'warning'
  /** Something to press follows. */
  isFollowed?: boolean
}

export function Outcome({ label, tone, isFollowed = false }: OutcomeProps) {
  return (
    <Badge
      label={label}
      variant="outlined"
      {...(tone === 'success' && { icon: <DoneIcon color="inherit" /> })}
      style={{ minWidth: isFollowed ? ACCEPT_WIDTH : undefined }}
      sx={tone && { color: ink(`${tone}.main`), borderColor: 'currentColor' }}
    />
  )
}

export const ELSEWHERE = <Outcome tone="warning" label="For the other desk: switch control back to it first" />

export const EXPIRED = <Outcome label="Expired: ask again" />

/** What stands behind the button that accepts stays where it is when an outcome takes that button's place. */
const ACCEPT_WIDTH = 200

const Badge = styled(Chip)({
  height: 'auto',
  minHeight: 32,
  fontWeight: 600,
  '& .MuiChip-label': { whiteSpace: 'normal', paddingBlock: 4 },
})

const Frame = styled(Paper)(({ theme }) => ({
  marginTop: theme.spacing(1.5),
  padding: theme.spacing(2),
  '& h2': { margin: 0, font: `700 16px/1.4 ${theme.typography.fontFamily}`, overflowWrap: 'anywhere' },
})) as typeof Paper

const Controls = styled('div')(({ theme }) => ({
  display: 'flex',
  alignItems: 'center',
  gap: theme.spacing(1),
  minHeight: 44,
  marginTop: theme.spacing(2),
  '& > button': { minHeight: 44 },
}))
