/*
 * Lays out the blocks from `stripChain` in a row between an input and an output box, each joined
 * to the one before by an arrow. Blocks that are off stay in their place with a dashed outline, so
 * the order of the chain can still be read. Labels serve as React keys and must differ from each
 * other and from "In" and "Out".
 */
import type { FxModelSpec } from '../../../../../shared/fx/records'
import { stripChain } from '../shapes/stripChain'
import { Drawing, GraphicPanel, useColours, WIDTH } from './frame'
import type { DrawnEffect } from './useFxDrag'

/** The blocks of a channel strip, in the order in which the signal goes through them. */
export function StripGraphic({ values, spec }: DrawnEffect & { spec: FxModelSpec | undefined }) {
  const colours = useColours()
  const blocks = stripChain(spec, values)
  const items = [
    { label: 'In', on: true, isEnd: true },
    ...blocks.map((block) => ({ ...block, isEnd: false })),
    { label: 'Out', on: true, isEnd: true },
  ]
  // Leaves a little over 18 units between boxes, which the arrows need. Six blocks make 8 boxes of
  // 620 / 8 − 18 = 59.5 and gaps of about 18.2; with 4 boxes the cap of 110 applies and the gaps
  // grow to 40.
  const width = Math.min(110, 620 / items.length - 18)
  const gap = (WIDTH - items.length * width) / (items.length + 1)
  const lookOf = ({ on, isEnd }: (typeof items)[number]) => {
    if (isEnd) return { fill: 'none', stroke: colours.text }
    if (on) return { fill: colours.fill, stroke: colours.line, strokeWidth: 2 }
    return { fill: 'none', stroke: colours.off, strokeDasharray: '4 3' }
  }
  return (
    <GraphicPanel
      label="Signal chain"
      caption={blocks.map(({ label, on }) => `${label} ${on ? 'on' : 'off'}`).join(' · ')}
    >
      <Drawing height={70}>
        {items.map((item, i) => {
          const x = gap + i * (width + gap)
          return (
            <g key={item.label}>
              <rect x={x} y={14} width={width} height={42} rx={8} {...lookOf(item)} />
              <text
                x={x + width / 2}
                y={40}
                textAnchor="middle"
                style={{ fontSize: 13, fontWeight: 600, fill: item.on ? colours.strong : colours.text }}
              >
                {item.label}
              </text>
              {i > 0 && (
                <path
                  d={`M${x - gap + 2},35 H${x - 6} M${x - 12},30 L${x - 6},35 L${x - 12},40`}
                  fill="none"
                  stroke={colours.text}
                  strokeWidth={1.5}
                />
              )}
            </g>
          )
        })}
      </Drawing>
    </GraphicPanel>
  )
}
