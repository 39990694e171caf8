import { styled } from '@mui/material/styles'
import Typography from '@mui/material/Typography'
import type { ReactNode } from 'react'
import { IconAction } from '../../components/controls/IconAction'

/** What a section is for, and at the right what can be added there. */
export const SectionIntro = ({ text, children }: { text: ReactNode; children?: ReactNode }) => (
  <Line>
    <Typography color="textSecondary" sx={{ flex: '1 1 320px' }}>
      {text}
    </Typography>
    {children}
  </Line>
)

interface RowTextProps {
  name: string
  /** What sets it apart from the others. */
  badges?: ReactNode
  children?: ReactNode
}

/** What a row is about. Its buttons come after it. */
export const RowText = ({ name, badges, children }: RowTextProps) => (
  <Text>
    <div>
      <b>{name}</b>
      {badges}
    </div>
    {children}
  </Text>
)

export const RowAction = styled(IconAction)(({ theme }) => ({
  '&:not(:disabled)': { color: theme.palette.text.secondary },
}))

/** Keeps the place of one that this row lacks, so that each kind has its column. */
export const NoAction = styled('span')({ width: 44 })

/** Things of one kind, under each other. */
export const RowList = styled('ul')(({ theme }) => ({
  margin: 0,
  padding: 0,
  listStyle: 'none',
  border: `1px solid ${theme.palette.divider}`,
  borderRadius: theme.shape.borderRadius,
  background: theme.palette.background.paper,
  '& > li': {
    display: 'flex',
    flexWrap: 'wrap',
    alignItems: 'center',
    gap: theme.spacing(0.5),
    minHeight: 64,
    padding: theme.spacing(1, 1.5, 1, 2),
  },
  '& > li + li': { borderTop: `1px solid ${theme.palette.divider}` },
}))

const Line = styled('div')(({ theme }) => ({
  display: 'flex',
  flexWrap: 'wrap',
  alignItems: 'center',
  gap: theme.spacing(1.5, 2),
  minHeight: 44,
  marginBottom: theme.spacing(2),
}))

const Text = styled('div')(({ theme }) => ({
  flex: '1 1 260px',
  minWidth: 0,
  overflowWrap: 'anywhere',
  fontSize: 14,
  color: theme.palette.text.secondary,
  '& > div:first-of-type': {
    display: 'flex',
    flexWrap: 'wrap',
    alignItems: 'center',
    gap: theme.spacing(0.5, 1),
    fontSize: 16,
    color: theme.palette.text.primary,
  },
}))
