/*
 * Renders a widget of each registered type at its default size, in run or design mode. The types
 * come from the registry itself, so a newly registered one appears without a change here. The
 * in-memory router lets widgets use routing without touching the address of the page.
 */
import Box from '@mui/material/Box'
import { MemoryRouter } from 'react-router'
import { WidgetBody } from '../../../src/renderer/src/components/layout/WidgetBody'
import type { WidgetMode } from '../../../src/renderer/src/components/layout/widgetProps'
import { createWidget, WIDGET_REGISTRY } from '../../../src/renderer/src/components/layout/widgetRegistry'
import type { WidgetType } from '../../../src/shared/schemas/layout'

/**
 * Pixels for one grid unit. The wrapper and WidgetBody must use the same number: a width of 4
 * units gives 96 px.
 */
const CELL = 24

/** Each kind as the designer adds it. */
const Widgets = ({ mode }: { mode: WidgetMode }) => (
  <MemoryRouter>
    <Box sx={{ display: 'flex', flexWrap: 'wrap', gap: 2 }}>
      {(Object.keys(WIDGET_REGISTRY) as WidgetType[]).map((type) => {
        const { w, h } = WIDGET_REGISTRY[type].defaultSize
        return (
          <div key={type} style={{ width: w * CELL, height: h * CELL }}>
            <WidgetBody widget={createWidget(type, { x: 0, y: 0, w, h })} mode={mode} cell={CELL} />
          </div>
        )
      })}
    </Box>
  </MemoryRouter>
)

export const stories = {
  Running: () => <Widgets mode="run" />,
  Designed: () => <Widgets mode="design" />,
}
