import Person from '@mui/icons-material/Person'
import ButtonBase from '@mui/material/ButtonBase'
import { styled } from '@mui/material/styles'
import Typography from '@mui/material/Typography'
import { useState } from 'react'
import { useSessionStore } from '../state/sessionStore'
import { SwitchUserDialog } from './SwitchUserDialog'

export function UserMenu() {
  const name = useSessionStore(({ user }) => user?.name ?? 'User')
  const role = useSessionStore(({ policy }) => policy.role)
  const [open, setOpen] = useState(false)
  return (
    <>
      <UserButton onClick={() => setOpen(true)}>
        <Person fontSize="small" />
        <Typography component="span" variant="body2" noWrap>
          {name} · {role}
        </Typography>
      </UserButton>
      {/* Gone when closed, and with it a PIN typed so far: the next one at this screen must not find it. */}
      {open && <SwitchUserDialog onClose={() => setOpen(false)} />}
    </>
  )
}

/** Where not even the beginning of the name has room, it wraps to a line below, which is out of sight. */
const UserButton = styled(ButtonBase)(({ theme }) => ({
  flexWrap: 'wrap',
  alignContent: 'flex-start',
  overflow: 'hidden',
  height: 40,
  minWidth: 40,
  columnGap: theme.spacing(0.75),
  padding: theme.spacing(0, 1),
  borderRadius: theme.shape.borderRadius,
  color: theme.palette.text.secondary,
  '&:hover': { color: theme.palette.text.primary },
  '& > svg': { height: '100%' },
  '& > .MuiTypography-root': { flex: '1 1 5em', minWidth: '5em', lineHeight: '40px' },
}))
