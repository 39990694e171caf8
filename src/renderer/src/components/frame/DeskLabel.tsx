import { styled } from '@mui/material/styles'

/** The engineer's own word for a desk, such as FOH. Only the one in control is filled. */
export const DeskLabel = styled('span')(({ theme }) => ({
  display: 'inline-block',
  verticalAlign: 'middle',
  flexShrink: 0,
  padding: theme.spacing(0, 0.75),
  borderRadius: 4,
  background: theme.palette.primary.main,
  color: theme.palette.primary.contrastText,
  fontSize: 11,
  fontWeight: 800,
  letterSpacing: 0.5,
  lineHeight: '18px',
  '&[data-linked]': {
    background: 'none',
    color: theme.palette.text.secondary,
    boxShadow: `inset 0 0 0 1px ${theme.palette.divider}`,
  },
}))
