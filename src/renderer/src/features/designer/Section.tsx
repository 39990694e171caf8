import { styled } from '@mui/material/styles'
import { type ReactNode, useId } from 'react'

interface SectionProps {
  title: string
  /** At the end of the title's line. */
  action?: ReactNode
  children: ReactNode
}

/** A titled block of fields in a narrow column. */
export function Section({ title, action, children }: SectionProps) {
  const titleId = useId()
  return (
    <Block aria-labelledby={titleId}>
      <header>
        <h3 id={titleId}>{title}</h3>
        {action}
      </header>
      {children}
    </Block>
  )
}

/** Fields side by side, each as wide as the next. */
export const Row = styled('div')(({ theme }) => ({
  display: 'flex',
  gap: theme.spacing(1),
  '& > *': { flex: '1 1 0', minWidth: 0 },
}))

const Block = styled('section')(({ theme }) => ({
  display: 'flex',
  flexDirection: 'column',
  gap: theme.spacing(1.5),
  padding: theme.spacing(1.5),
  borderBottom: `1px solid ${theme.palette.divider}`,
  '& > header': { display: 'flex', alignItems: 'center', justifyContent: 'space-between', minHeight: 24 },
  '& h3': {
    margin: 0,
    font: `700 11px/1.4 ${theme.typography.fontFamily}`,
    letterSpacing: 0.8,
    textTransform: 'uppercase',
    color: theme.palette.text.secondary,
  },
}))
