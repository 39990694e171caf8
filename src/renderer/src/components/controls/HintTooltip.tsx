import Tooltip from '@mui/material/Tooltip'
import type { ReactElement } from 'react'

/** A tooltip that also opens over a control that is off, and leaves the control's own name alone. */
export function HintTooltip({ title = '', children }: { title?: string | undefined; children: ReactElement }) {
  // The frame stays when there is nothing to say: without it the control would be made anew, and lose the focus.
  return (
    <Tooltip title={title} describeChild enterTouchDelay={200}>
      <span style={{ display: 'inline-flex' }}>{children}</span>
    </Tooltip>
  )
}
