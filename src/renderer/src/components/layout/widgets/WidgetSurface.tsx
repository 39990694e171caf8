import { styled } from '@mui/material/styles'

/** Fills the box of a widget. Its colours and sizes go into its `style`, never into `sx`. */
export const WidgetSurface = styled('div')({
  boxSizing: 'border-box',
  width: '100%',
  height: '100%',
  overflow: 'hidden',
})
