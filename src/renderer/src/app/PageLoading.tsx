import { keyframes, styled } from '@mui/material/styles'

/** A slow link takes a while to bring a page, which would look like an empty one. A fast one shows nothing of this. */
export const PageLoading = () => <Middle role="status">Loading…</Middle>

const appear = keyframes({ from: { visibility: 'hidden' }, to: { visibility: 'visible' } })

const Middle = styled('div')(({ theme }) => ({
  height: '100%',
  display: 'grid',
  placeItems: 'center',
  color: theme.palette.text.secondary,
  animation: `${appear} 400ms step-end`,
}))
