import Button from '@mui/material/Button'
import Stack from '@mui/material/Stack'
import Typography from '@mui/material/Typography'
import { Link } from 'react-router'

export interface NoticeProps {
  title: string
  message: string
  action?: { label: string; to: string }
}

/** Stands in place of the editor, with a way on. */
export const Notice = ({ title, message, action }: NoticeProps) => (
  <Stack sx={{ alignItems: 'center', justifyContent: 'center', gap: 2, minHeight: '100%', p: 3, textAlign: 'center' }}>
    <Typography component="h1" variant="h6">
      {title}
    </Typography>
    <Typography color="textSecondary" sx={{ maxWidth: 480 }}>
      {message}
    </Typography>
    <Stack direction="row" sx={{ gap: 1 }}>
      {action && (
        <Button component={Link} to={action.to} variant="contained" size="large">
          {action.label}
        </Button>
      )}
      <Button component={Link} to="/mixer" variant={action ? 'text' : 'outlined'} size="large">
        Back to mixer
      </Button>
    </Stack>
  </Stack>
)
