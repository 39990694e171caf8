/*
 * Shows its children if the session grants the given capability, or if none is given, and a short
 * refusal otherwise. The check is a store selector, so it runs again whenever the session store
 * changes.
 */
import Box from '@mui/material/Box'
import Typography from '@mui/material/Typography'
import type { ReactNode } from 'react'
import type { Capability } from '../../../shared/permissions/permissions'
import { useSessionStore } from '../state/sessionStore'

export function RouteGuard({ capability, children }: { capability?: Capability | undefined; children: ReactNode }) {
  const allowed = useSessionStore(({ can }) => !capability || can({ capability }))
  if (allowed) return children
  return (
    <Box sx={{ p: 3 }}>
      <Typography component="h1" variant="h5" gutterBottom>
        Not available
      </Typography>
      <Typography color="textSecondary">Your role does not have access to this page.</Typography>
    </Box>
  )
}
