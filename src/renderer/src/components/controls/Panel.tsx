import Paper from '@mui/material/Paper'
import { type SxProps, styled, type Theme } from '@mui/material/styles'
import { type ReactNode, useId } from 'react'

interface PanelProps {
  title: ReactNode
  /** At the right of the title. */
  actions?: ReactNode
  children?: ReactNode
  /** Where the title alone says too little. */
  'aria-label'?: string | undefined
  sx?: SxProps<Theme> | undefined
}

/** A section of a page: what belongs together, under its heading. */
export function Panel({ title, actions, children, sx, 'aria-label': name }: PanelProps) {
  const titleId = useId()
  return (
    <Paper
      component="section"
      variant="outlined"
      {...(name ? { 'aria-label': name } : { 'aria-labelledby': titleId })}
      sx={{ p: 2, ...sx }}
    >
      <Header>
        <h2 id={titleId}>{title}</h2>
        {actions}
      </Header>
      {children}
    </Paper>
  )
}

const Header = styled('header')(({ theme }) => ({
  display: 'flex',
  flexWrap: 'wrap',
  alignItems: 'center',
  justifyContent: 'space-between',
  gap: theme.spacing(1),
  marginBottom: theme.spacing(1.5),
  '& h2': {
    margin: 0,
    font: `700 12px/20px ${theme.typography.fontFamily}`,
    letterSpacing: 0.8,
    textTransform: 'uppercase',
    color: theme.palette.text.secondary,
  },
}))

/** Knobs and buttons side by side, on as many lines as they need. */
export const ControlRow = styled('div')(({ theme }) => ({
  display: 'flex',
  flexWrap: 'wrap',
  alignItems: 'flex-start',
  gap: theme.spacing(2),
  // Knobs differ in size; what stands under them is in line.
  '& > :has(> .value)': { alignSelf: 'flex-end' },
}))

/** What an engineer might want to know about the controls above it. */
export const PanelHint = styled('p')(({ theme }) => ({
  margin: theme.spacing(1.5, 0, 0),
  fontSize: 12,
  lineHeight: '18px',
  color: theme.palette.text.secondary,
}))
