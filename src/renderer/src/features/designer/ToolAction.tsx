import { styled } from '@mui/material/styles'
import { IconAction } from '../../components/controls/IconAction'

/** One of the designer's many: in full size they would take two lines. */
export const ToolAction = styled(IconAction)({ width: 40, height: 40, '& svg': { fontSize: 20 } })
