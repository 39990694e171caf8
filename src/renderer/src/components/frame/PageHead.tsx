import Typography from '@mui/material/Typography'
import type { ReactNode } from 'react'

/** What a page is called, and below it what it is for. */
export const PageHead = ({ title, children }: { title: string; children?: ReactNode }) => (
  <div>
    <Typography component="h1" variant="h5">
      {title}
    </Typography>
    {children && (
      <Typography variant="body2" color="textSecondary">
        {children}
      </Typography>
    )}
  </div>
)
