import { styled } from '@mui/material/styles'

/** A strip's fader with its level and keys: under it, or beside it where the window is too low for both. */
export const StripBody = styled('div')({
  flexShrink: 0,
  display: 'flex',
  flexDirection: 'column',
  gap: 6,
  '&[data-low=true]': { flexDirection: 'row', justifyContent: 'center', gap: 4 },
})

/** What stands with the fader, from its level down. */
export const StripKeyColumn = styled('div')({
  display: 'flex',
  flexDirection: 'column',
  gap: 6,
  '[data-low=true] > &': { flexShrink: 0, width: 46, '& button': { padding: 0, letterSpacing: 0 } },
})
