import type { LayoutDocument, Widget } from '../../../../shared/schemas/layout'
import { buttonsNote } from '../../components/layout/buttonsNote'

const recalls = (widget: Widget, sceneId: string): boolean =>
  (widget.type === 'sceneButton' && widget.sceneId === sceneId) ||
  (widget.type === 'button' && widget.action.kind === 'recallScene' && widget.action.sceneId === sceneId)

/** Whoever deletes a scene seldom thinks of the volunteer whose page has a button for it. */
export const layoutButtonsNote = (layouts: readonly LayoutDocument[], sceneId: string): string =>
  buttonsNote(
    'layout',
    layouts.filter(({ pages }) => pages.some(({ widgets }) => widgets.some((widget) => recalls(widget, sceneId)))),
  )
