import { type ReactNode, useId } from 'react'
import { LEFT, PLOT_WIDTH } from './frame'

/** What is drawn against an axis that stands still can reach beyond it. */
export function PlotClip({ children }: { children: ReactNode }) {
  const id = useId()
  return (
    <>
      <clipPath id={id}>
        <rect x={LEFT} y={0} width={PLOT_WIDTH} height="100%" />
      </clipPath>
      <g clipPath={`url(#${id})`}>{children}</g>
    </>
  )
}
