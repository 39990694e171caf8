import { styled } from '@mui/material/styles'

const NO_COLOR =
  'linear-gradient(to top right, transparent calc(50% - 1px), #ff4d5e calc(50% - 1px) calc(50% + 1px), transparent 0)'

/** Opens the system's picker. It shows no colour while `data-empty` is set. */
export const ColorSwatch = styled('input')(({ theme }) => ({
  flexShrink: 0,
  width: 34,
  height: 34,
  padding: 0,
  border: `1px solid ${theme.palette.divider}`,
  borderRadius: theme.shape.borderRadius,
  background: 'none',
  cursor: 'pointer',
  '&::-webkit-color-swatch-wrapper': { padding: 3 },
  '&::-webkit-color-swatch': { border: 'none', borderRadius: Number(theme.shape.borderRadius) / 2 },
  '&[data-empty=true]': { background: NO_COLOR },
  '&[data-empty=true]::-webkit-color-swatch': { opacity: 0 },
  // On its own: a browser that doesn't know one of a rule's selectors drops the rule.
  '&[data-empty=true]::-moz-color-swatch': { opacity: 0 },
  '@media (pointer: coarse)': { width: 40, height: 40 },
  '&:focus-visible': { outline: `2px solid ${theme.palette.primary.main}`, outlineOffset: 1 },
}))
