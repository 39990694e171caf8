/*
 * Frames its content as an outlined section under a heading, the shell shared by the cards of this
 * page.
 */
import Paper from '@mui/material/Paper'
import type { SxProps, Theme } from '@mui/material/styles'
import Typography from '@mui/material/Typography'
import { type ReactNode, useId } from 'react'

export function Card({ title, sx, children }: { title: string; sx?: SxProps<Theme>; children: ReactNode }) {
  // Ties each section to its own heading, also with several cards on a page.
  const titleId = useId()
  return (
    <Paper component="section" variant="outlined" aria-labelledby={titleId} sx={{ p: 2, ...sx }}>
      <Typography id={titleId} component="h2" variant="subtitle1" sx={{ mb: 1.5, fontWeight: 700 }}>
        {title}
      </Typography>
      {children}
    </Paper>
  )
}
