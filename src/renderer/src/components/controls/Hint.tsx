import Tooltip from '@mui/material/Tooltip'
import type { ReactElement } from 'react'

/** A tooltip that also opens over a control that is off, and leaves the control's own name alone. */
export function Hint({ text, children }: { text: string; children: ReactElement }) {
  return (
    <Tooltip title={text} describeChild>
      <span style={{ display: 'inline-flex' }}>{children}</span>
    </Tooltip>
  )
}
