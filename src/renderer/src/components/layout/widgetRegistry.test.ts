/*
 * Holds the registry to the layout schema and pins down how a grid cell is fitted to the screen
 * and how style sizes follow it.
 */
import { expect, test } from 'vitest'
import { WIDGET_TYPES, widgetSchema } from '../../../../shared/schemas/layout'
import { fitCell } from './useFitGrid'
import { createWidget, WIDGET_REGISTRY } from './widgetRegistry'
import { fontSizeFor, surfaceStyle } from './widgetStyle'

test('every kind of widget that a layout can hold is offered, and a new one can be saved as it is', () => {
  // The order counts too, so a new kind must stand in the registry where WIDGET_TYPES has it.
  expect(Object.keys(WIDGET_REGISTRY)).toEqual(WIDGET_TYPES)
  for (const type of WIDGET_TYPES) {
    const widget = createWidget(type, { x: 0, y: 0, w: 2, h: 2 }, { pageId: 'page-2' })
    expect(widgetSchema.parse(widget)).toEqual(widget)
  }
  expect(createWidget('navButton', { x: 0, y: 0, w: 2, h: 2 }, { pageId: 'page-2' })).toMatchObject({
    target: { pageId: 'page-2' },
  })
})

test.each([
  [1000, 600, 20.5],
  [0, 0, 24],
  [16, 600, 24],
  [20, 600, 2],
])('in %d × %d pixels a cell of a usual page measures %d', (width, height, cell) => {
  // Eight pixels come off each side: 1000 − 16 = 984 over 48 columns gives 20.5, less than the 584
  // / 27 that the height allows.
  expect(fitCell({ width, height }, { columns: 48, rows: 27 }, 8)).toBe(cell)
})

test('a style grows with the cell, stays readable, and may say none', () => {
  // 6 at a cell of 12 scales to 3 and is raised to 6; the default 14 doubles to 28 at 48.
  expect([fontSizeFor({ fontSize: 6 }, 12), fontSizeFor({}, 48)]).toEqual([6, 28])
  const defaults = { borderColor: 'red', borderWidth: 1, borderRadius: 8 }
  expect(surfaceStyle({ borderWidth: 0, borderRadius: 0 }, 24, defaults)).toMatchObject({
    borderStyle: 'none',
    borderRadius: 0,
  })
  // A width without any colour draws no border.
  expect(surfaceStyle({ borderWidth: 2 }, 24)).toMatchObject({ borderStyle: 'none' })
  expect(surfaceStyle({ borderWidth: 0.2 }, 24, defaults)).toMatchObject({ borderWidth: 1, borderColor: 'red' })
})
