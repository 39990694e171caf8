import { unstable_memoTheme } from '@mui/material/utils'

/**
 * For the styles of what stands on a page dozens of times, such as a fader: `styled('div')(themed(({ theme }) => …))`
 * works them out once a theme, not at every drawing.
 */
export const themed = unstable_memoTheme
