import Button from '@mui/material/Button'
import { styled } from '@mui/material/styles'
import { Link } from 'react-router'
import { useConsoleStore } from '../../state/consoleStore'
import { useManagesConnection } from '../../state/useManagesConnection'

/** In the middle of a page that has nothing to show: what is missing, and the way to a console. */
export function EmptyPage({ children }: { children: string }) {
  const isUnknown = useConsoleStore(({ topology }) => topology === undefined)
  const managesConnection = useManagesConnection()
  return (
    <Middle>
      {children}
      {isUnknown && managesConnection && (
        <Button component={Link} to="/connect" variant="contained">
          Connect
        </Button>
      )}
    </Middle>
  )
}

const Middle = styled('div')(({ theme }) => ({
  flex: 1,
  height: '100%',
  display: 'flex',
  flexDirection: 'column',
  alignItems: 'center',
  justifyContent: 'center',
  gap: theme.spacing(2),
  padding: theme.spacing(3),
  textAlign: 'center',
  color: theme.palette.text.secondary,
}))
