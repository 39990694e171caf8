import { styled } from '@mui/material/styles'

/** Says on an entry of the main menu what is on there and easily forgotten: nobody knew what a dot meant. */
export const MenuMark = styled('span')(({ theme }) => ({
  position: 'absolute',
  top: 2,
  right: 2,
  padding: '0 4px',
  borderRadius: 4,
  background: theme.palette.warning.main,
  color: theme.palette.getContrastText(theme.palette.warning.main),
  fontSize: 9,
  fontWeight: 800,
  lineHeight: '13px',
}))
