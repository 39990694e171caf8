import Tooltip from '@mui/material/Tooltip'
import type { ReactElement } from 'react'

/** A tooltip that also opens over a control that is off, and leaves the control's own name alone. */
export function HintTooltip({ title, children }: { title?: string | undefined; children: ReactElement }) {
  if (!title) return children
  return (
    <Tooltip title={title} describeChild enterTouchDelay={200}>
      <span style={{ display: 'inline-flex' }}>{children}</span>
    </Tooltip>
  )
}
