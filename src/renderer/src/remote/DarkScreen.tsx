import { ThemeProvider } from '@mui/material/styles'
import type { ReactNode } from 'react'
import { DARK_THEME } from '../../../shared/defaults/themes'
import { createAppTheme } from '../theme/createAppTheme'
import { RippleOff } from '../theme/RippleOff'

const theme = createAppTheme(DARK_THEME)

/** A tablet's own screens look alike whatever theme the profile has: it may not be known yet. */
export function DarkScreen({ children }: { children: ReactNode }) {
  return (
    <ThemeProvider theme={theme}>
      <RippleOff />
      {children}
    </ThemeProvider>
  )
}
