import { styled } from '@mui/material/styles'

/** Stands on an entry of the main menu behind which something is on that is easily forgotten. */
export const MenuMark = styled('span')(({ theme }) => ({
  position: 'absolute',
  top: 4,
  right: 12,
  width: 10,
  height: 10,
  borderRadius: 5,
  background: theme.palette.warning.main,
}))
