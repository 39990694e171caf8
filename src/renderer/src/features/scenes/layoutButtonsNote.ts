import type { LayoutDocument, Widget } from '../../../../shared/schemas/layout'

const recalls = (widget: Widget, sceneId: string): boolean =>
  (widget.type === 'sceneButton' && widget.sceneId === sceneId) ||
  (widget.type === 'button' && widget.action.kind === 'recallScene' && widget.action.sceneId === sceneId)

/** Whoever deletes a scene seldom thinks of the volunteer whose page has a button for it. */
export function layoutButtonsNote(layouts: readonly LayoutDocument[], sceneId: string): string {
  const names = layouts
    .filter(({ pages }) => pages.some(({ widgets }) => widgets.some((widget) => recalls(widget, sceneId))))
    .map(({ name }) => `“${name}”`)
  if (names.length === 0) return ''
  const which = new Intl.ListFormat('en').format(names)
  return names.length === 1 ? ` The layout ${which} has a button for it.` : ` The layouts ${which} have buttons for it.`
}
