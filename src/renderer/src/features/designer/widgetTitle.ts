/*
 * Finds a title for a widget in three steps: its name, something from its content that depends on
 * the type, and the registry's label for that type. The steps are joined with ||, so an empty text
 * falls through to the next one just as a missing one does.
 */
import type { Widget } from '../../../../shared/schemas/layout'
import { widgetDefinition } from '../../components/layout/widgetRegistry'

const MAX_FIRST_LINE = 40

/** What a widget is called in lists: by its own name, else by what it shows or does. */
export const widgetTitle = (widget: Widget): string =>
  widget.name || ownTitle(widget) || widgetDefinition(widget.type).label

function ownTitle(widget: Widget): string | undefined {
  switch (widget.type) {
    case 'fader':
      return widget.binding
    case 'meter':
    case 'muteButton':
    case 'soloButton':
      return widget.strip
    case 'button':
    case 'navButton':
    case 'sceneButton':
      return widget.label
    case 'label':
      return widget.strip ? `${widget.strip} name` : widget.text
    case 'text':
      // Only the first line counts, cut to 40 characters.
      return widget.text.split('\n', 1)[0]?.slice(0, MAX_FIRST_LINE)
    case 'container':
      return widget.title
    case 'rta':
      return widget.source && `RTA ${widget.source}`
    case 'image':
    case 'spacer':
      return undefined
  }
}
