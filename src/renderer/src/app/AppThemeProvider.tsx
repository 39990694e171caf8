/*
 * Turns the theme definition in the session store into a MUI theme and hands it to everything
 * below, along with the baseline styles.
 */
import CssBaseline from '@mui/material/CssBaseline'
import { type Theme, ThemeProvider } from '@mui/material/styles'
import { type ReactNode, useMemo } from 'react'
import { DARK_THEME } from '../../../shared/defaults/themes'
import type { ThemeDefinition } from '../../../shared/schemas/theme'
import { useSessionStore } from '../state/sessionStore'
import { createAppTheme } from '../theme/createAppTheme'
import { RippleOff } from '../theme/RippleOff'

export function AppThemeProvider({ children }: { children: ReactNode }) {
  const def = useSessionStore((session) => session.theme)
  // Built again only when the definition changes, so a broken one is not retried and logged on
  // each render.
  const theme = useMemo(() => themeOrDark(def), [def])
  return (
    <ThemeProvider theme={theme}>
      <RippleOff />
      <CssBaseline />
      {children}
    </ThemeProvider>
  )
}

/** A theme that cannot be used must not leave the window blank. The engineer's record stays as it is. */
function themeOrDark(def: ThemeDefinition): Theme {
  // Only the chosen theme is guarded; an error from the default itself would still reach the
  // caller.
  try {
    return createAppTheme(def)
  } catch (error) {
    console.error('Theme could not be applied; using the default', error)
    return createAppTheme(DARK_THEME)
  }
}
