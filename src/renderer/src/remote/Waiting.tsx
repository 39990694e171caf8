/*
 * A spinner with an optional caption beside it, which RemoteGate shows while it connects, reads
 * the profile or hands over to the application.
 */
import Box from '@mui/material/Box'
import CircularProgress from '@mui/material/CircularProgress'
import Typography from '@mui/material/Typography'
import type { ReactNode } from 'react'

export function Waiting({ children }: { children?: ReactNode }) {
  return (
    <Box sx={{ display: 'flex', alignItems: 'center', gap: 2 }}>
      <CircularProgress size={24} sx={{ flexShrink: 0 }} />
      {children && <Typography color="textSecondary">{children}</Typography>}
    </Box>
  )
}
