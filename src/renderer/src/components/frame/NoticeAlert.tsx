import Alert, { type AlertProps } from '@mui/material/Alert'
import { styled } from '@mui/material/styles'

/** As high as the top bar, also with two lines of text. */
export const NoticeAlert = styled((props: AlertProps) => <Alert variant="filled" {...props} />)(({ theme }) => ({
  minHeight: 48,
  paddingBlock: 0,
  alignItems: 'center',
  lineHeight: 1.25,
  whiteSpace: 'normal',
  '& .MuiAlert-message': { paddingBlock: theme.spacing(0.5) },
  '& .MuiAlert-action': { paddingTop: 0 },
}))
