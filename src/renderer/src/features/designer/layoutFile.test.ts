/*
 * Checks that exported layouts survive the way back, that unusable files are refused with exact
 * messages, and how file names and free names are made. Small builders supply a valid widget, page
 * and layout, and each case overrides just the part that it is about.
 */
import { expect, test } from 'vitest'
import { uniqueName } from '../../../../shared/utils/uniqueName'
import { createWidget } from '../../components/layout/widgetRegistry'
import { newLayoutDocument } from '../../state/layoutStore'
import { layoutFileName, serializeLayout } from './layoutFile'
import { parseLayoutJson } from './parseLayoutJson'

const widget = (id: string, more = {}) => ({ ...createWidget('fader', { x: 0, y: 0, w: 3, h: 12 }), id, ...more })
const page = (id: string, widgets: unknown[] = []) => ({ id, name: `Page ${id}`, columns: 48, rows: 27, widgets })
const layout = (more = {}) => ({ ...newLayoutDocument('layout-1', 'Café Mix 2', 'p1', 0), ...more })

test('an exported layout comes back as it was, with its envelope and without', () => {
  // The second widget ends exactly on the page's edges, 45 + 3 = 48 and 15 + 12 = 27, which has to
  // count as inside.
  const doc = layout({
    pages: [page('a', [widget('w1')]), page('b', [widget('w2', { rect: { x: 45, y: 15, w: 3, h: 12 } })])],
  })
  expect(parseLayoutJson(serializeLayout(doc, 5))).toEqual({ ok: true, layout: doc })
  expect(parseLayoutJson(JSON.stringify(doc))).toEqual({ ok: true, layout: doc })
})

// The whole list of errors is compared, so a case also fails on an additional message. A newer
// schema hides the broken `pages`, ten bad identifiers give eight lines and a remainder of 2, and
// 3 × 2000 widgets report the limit but not their equal identifiers. At x 46 a width of 3 ends at
// 49, one column too far.
test.each<[file: unknown, errors: unknown[]]>([
  [[], ['The file does not contain a layout object.']],
  [{ format: 'other', layout: layout() }, ['Unsupported file format "other" (expected "corvane-layout").']],
  [
    layout({ schemaVersion: 2, pages: 'many' }),
    ['This layout was made by a newer version of Corvane (schema 2); please update the app.'],
  ],
  [layout({ schemaVersion: 0 }), [expect.stringMatching(/^schemaVersion: /)]],
  [layout({ pages: [] }), ['pages: a layout needs at least one page.']],
  [
    layout({ pages: [page('a', [widget('w', { binding: 'nothing' })])] }),
    ['pages[0].widgets[0].binding: Invalid parameter key'],
  ],
  [
    layout({
      pages: [
        page(
          'a',
          Array.from({ length: 10 }, () => widget('')),
        ),
      ],
    }),
    [...Array(8).fill(expect.stringMatching(/^pages\[0\]\.widgets\[\d\]\.id: /)), '…and 2 more problem(s).'],
  ],
  [
    layout({ pages: ['a', 'b', 'c'].map((id) => page(id, Array(2000).fill(widget('w')))) }),
    ['pages: More than 5000 widgets in one layout'],
  ],
  [layout({ pages: [page('a'), page('a', [widget('w')])] }), ['Duplicate page id "a".']],
  [
    layout({ pages: [page('a', [widget('w', { rect: { x: 46, y: 0, w: 3, h: 1 } })])] }),
    ['Widget "w" on page "Page a" lies outside the page (48 × 27).'],
  ],
  [
    layout({ pages: [page('a', [widget('w')]), page('b', [widget('w')])] }),
    ['Duplicate widget id "w" on page "Page b".'],
  ],
])('a file that is no sound layout says why (%#)', (file, errors) => {
  expect(parseLayoutJson(JSON.stringify(file))).toEqual({ ok: false, errors })
})

// In “A - B” both spaces become hyphens beside the one already there, hence three. “?!” leaves
// nothing, so the fallback name is used.
test.each([
  ['Café Mix 2', 'cafe-mix-2.cvlayout.json'],
  ['A - B', 'a---b.cvlayout.json'],
  ['?!', 'layout.cvlayout.json'],
])('%s is exported as %s', (name, fileName) => {
  expect(layoutFileName({ name })).toBe(fileName)
})

// “(2)” is taken too, so counting goes on to 3. The long name is cut to make room for its number:
// 58 + 4 = 62 characters, within the original 64.
test('a name that is taken gets a number, however long it is', () => {
  const long = 'x'.repeat(64)
  expect(uniqueName('Stage', [{ name: 'Stage' }, { name: 'Stage (2)' }])).toBe('Stage (3)')
  expect(uniqueName(long, [{ name: long }])).toBe(`${'x'.repeat(58)} (2)`)
})
