import { styled } from '@mui/material/styles'

/** One line above the faders: whose they are. */
export const FadersLine = styled('div')(({ theme }) => ({
  width: '100%',
  boxSizing: 'border-box',
  display: 'flex',
  alignItems: 'center',
  gap: 12,
  padding: '4px 8px 4px 12px',
  fontSize: 14,
  background: 'rgb(61 156 255 / 14%)',
  '& > span': { color: theme.palette.text.secondary },
  '& button': { marginLeft: 'auto', minHeight: 40, borderColor: theme.palette.divider },
}))
