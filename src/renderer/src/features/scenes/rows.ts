import { styled } from '@mui/material/styles'

/** A list of scenes. Its rows can take the keyboard focus; the current one is lit. */
export const RowList = styled('ul')(({ theme }) => ({
  margin: 0,
  padding: 0,
  listStyle: 'none',
  border: `1px solid ${theme.palette.divider}`,
  borderRadius: theme.shape.borderRadius,
  overflow: 'hidden',
}))

export const Row = styled('li')(({ theme }) => ({
  display: 'flex',
  flexWrap: 'wrap',
  alignItems: 'center',
  gap: theme.spacing(0.5),
  padding: theme.spacing(1, 1.5),
  cursor: 'default',
  '& + &': { borderTop: `1px solid ${theme.palette.divider}` },
  '&[aria-current=true]': { background: 'var(--cv-strip-selected)' },
  '&[data-active=true]': { boxShadow: `inset 4px 0 ${theme.palette.success.main}` },
  '&:focus-visible': { outline: `2px solid ${theme.palette.primary.main}`, outlineOffset: -2 },
}))
