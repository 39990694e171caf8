import { styled } from '@mui/material/styles'

/** What stays in reach while the list scrolls. */
export const Toolbar = styled('div')(({ theme }) => ({
  position: 'sticky',
  top: 0,
  zIndex: 2,
  display: 'flex',
  flexWrap: 'wrap',
  alignItems: 'center',
  gap: theme.spacing(1.5),
  padding: theme.spacing(1.5, 0),
  background: theme.palette.background.default,
}))

export const PointList = styled('ul')({ margin: 0, padding: 0, listStyle: 'none', containerType: 'inline-size' })

/** As many as a large window shows. They are drawn first: all of a console's would keep the engineer waiting. */
export const FIRST_ROWS = 16

/** One routing point. Rows out of view cost nothing to lay out. */
export const PointRow = styled('li')(({ theme }) => ({
  display: 'flex',
  flexWrap: 'wrap',
  alignItems: 'center',
  gap: theme.spacing(0.5, 2),
  minHeight: 56,
  padding: theme.spacing(0.5, 0),
  borderBottom: `1px solid ${theme.palette.divider}`,
  contentVisibility: 'auto',
  containIntrinsicSize: 'auto 56px',
}))

/** What follows the source of a point. Without room for it beside that, it stands below. */
export const SecondSource = styled('div')(({ theme }) => ({
  display: 'flex',
  alignItems: 'center',
  gap: theme.spacing(1),
  color: theme.palette.text.secondary,
  '@container (max-width: 1220px)': { flexBasis: '100%', '& > small': { width: 178, textAlign: 'right' } },
}))

/** Text in a column of its own width: the columns of all rows stand in line. */
export const Column = styled('div')({
  flexShrink: 0,
  overflow: 'hidden',
  textOverflow: 'ellipsis',
  whiteSpace: 'nowrap',
})
