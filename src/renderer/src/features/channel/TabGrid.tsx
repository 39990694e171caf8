import { styled } from '@mui/material/styles'

/** The panels of a tab: side by side where there is room for two. */
export const TabGrid = styled('div')(({ theme }) => ({
  display: 'grid',
  alignItems: 'start',
  gap: theme.spacing(1.5),
  gridTemplateColumns: 'minmax(0, 1fr)',
  [theme.breakpoints.up('lg')]: { gridTemplateColumns: '1fr 1fr' },
}))
