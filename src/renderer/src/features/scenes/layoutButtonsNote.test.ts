import { expect, test } from 'vitest'
import type { LayoutDocument } from '../../../../shared/schemas/layout'
import { layoutButtonsNote } from './layoutButtonsNote'

const layout = (name: string, ...widgets: unknown[]) =>
  ({ name, pages: [{ widgets: [] }, { widgets }] }) as unknown as LayoutDocument

test('layouts with a button for a scene are named, by whichever kind of button', () => {
  const layouts = [
    layout('Sunday', { type: 'sceneButton', sceneId: 'service' }),
    layout('Choir', { type: 'button', action: { kind: 'recallScene', sceneId: 'service' } }),
    layout('Youth', { type: 'button', action: { kind: 'none' } }, { type: 'sceneButton', sceneId: 'band' }),
  ]
  expect(layoutButtonsNote(layouts, 'service')).toBe(' The layouts “Sunday” and “Choir” have buttons for it.')
  expect(layoutButtonsNote(layouts, 'band')).toBe(' The layout “Youth” has a button for it.')
  expect(layoutButtonsNote(layouts, 'gone')).toBe('')
})
