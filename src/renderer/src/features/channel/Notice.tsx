/*
 * Shows an EmptyState with a title, a message and one or two router links. The link back to the
 * mixer is there in either case, and it steps down from outlined to plain text when the caller's
 * action takes the contained button.
 */
import Button from '@mui/material/Button'
import Typography from '@mui/material/Typography'
import { Link } from 'react-router'
import { EmptyState } from '../../components/controls/EmptyState'

export interface NoticeProps {
  title: string
  message: string
  action?: { label: string; to: string }
}

/** Stands in place of the editor, with a way on. */
export const Notice = ({ title, message, action }: NoticeProps) => (
  <EmptyState title={title}>
    <Typography color="textSecondary" sx={{ maxWidth: 480 }}>
      {message}
    </Typography>
    <div>
      {action && (
        <Button component={Link} to={action.to} variant="contained">
          {action.label}
        </Button>
      )}
      <Button component={Link} to="/mixer" variant={action ? 'text' : 'outlined'}>
        Back to mixer
      </Button>
    </div>
  </EmptyState>
)
