/*
 * Shows the error that the router caught, writes it to the log, and offers two ways out: to the
 * mixer within the running app, or a reload of the window.
 */
import Alert from '@mui/material/Alert'
import Box from '@mui/material/Box'
import Button from '@mui/material/Button'
import Typography from '@mui/material/Typography'
import { useEffect } from 'react'
import { useNavigate, useRouteError } from 'react-router'
import { errorText } from '../../../shared/utils/errorText'
import { PageHead } from '../components/frame/PageHead'
import { logService } from '../services/logService'

/** Stands in place of a page that could not be drawn, or not be loaded. */
export function RouteError() {
  // Anything can be thrown, not only an Error, hence the detour through errorText() for the
  // message.
  const error = useRouteError()
  const navigate = useNavigate()
  const message = errorText(error)

  // Logging in an effect keeps it out of rendering, and the dependencies keep a mere redraw from
  // logging the same error again.
  useEffect(() => {
    // The cut at 2000 characters bounds the log entry; without a stack the field is left out.
    const stack = error instanceof Error ? error.stack?.slice(0, 2000) : undefined
    logService.log('error', 'renderer', 'Page failed to render', { message, ...(stack && { stack }) })
  }, [error, message])

  return (
    <Box sx={{ p: 3, maxWidth: 640, display: 'flex', flexDirection: 'column', gap: 2 }}>
      <PageHead title="This page hit a problem" />
      <Alert severity="error">{message}</Alert>
      <Typography color="textSecondary">The console is not affected. Go to the mixer, or reload the window.</Typography>
      <Box sx={{ display: 'flex', gap: 1 }}>
        <Button variant="contained" onClick={() => navigate('/mixer')}>
          Go to mixer
        </Button>
        <Button onClick={() => window.location.reload()}>Reload</Button>
      </Box>
    </Box>
  )
}
