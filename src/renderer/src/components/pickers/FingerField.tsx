import { styled } from '@mui/material/styles'
import TextField from '@mui/material/TextField'

/** A text field as high as the lists beside it, and as a finger needs it. */
export const FingerField = styled(TextField)({ '& .MuiInputBase-root': { minHeight: 44 } })
