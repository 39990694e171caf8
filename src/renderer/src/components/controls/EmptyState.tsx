import { styled } from '@mui/material/styles'
import type { ReactNode } from 'react'
import { PageHead } from '../frame/PageHead'

interface EmptyStateProps {
  icon?: ReactNode
  title: string
  /** What would be here, and the way to it. */
  children: ReactNode
}

/** Fills a page that has nothing to show yet. */
export const EmptyState = ({ icon, title, children }: EmptyStateProps) => (
  <Page>
    {icon}
    <PageHead title={title} />
    {children}
  </Page>
)

const Page = styled('div')(({ theme }) => ({
  minHeight: '100%',
  display: 'flex',
  flexDirection: 'column',
  alignItems: 'center',
  justifyContent: 'center',
  gap: theme.spacing(2),
  padding: theme.spacing(3),
  textAlign: 'center',
  '& > svg': { fontSize: 64, color: theme.palette.text.secondary },
  '& > div': { display: 'flex', gap: theme.spacing(1) },
}))
