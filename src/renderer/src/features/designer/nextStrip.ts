/*
 * Picks the strip for a new widget by going one past the strip of the last widget of the same type
 * in the list, or starts at ch.1 where there is none to follow.
 */
import { WING_STRIPS } from '../../../../shared/domain/console'
import { isStripId, type StripId, stripIndexOf, stripKindOf } from '../../../../shared/domain/entities'
import { splitParamKey } from '../../../../shared/domain/params'
import type { Widget, WidgetType } from '../../../../shared/schemas/layout'
import { useConsoleStore } from '../../state/consoleStore'

/** What a new widget of this kind belongs to: whoever adds eight faders wants eight channels. */
export function nextStrip(widgets: readonly Widget[], type: WidgetType): StripId {
  const last = widgets.findLast((widget) => widget.type === type)
  const strip = last && stripOf(last)
  if (!strip) return 'ch.1'
  const kind = stripKindOf(strip)
  const count = useConsoleStore.getState().topology?.strips[kind] ?? WING_STRIPS[kind]
  // The count caps the index: with 40 channels, ch.39 leads to ch.40, and ch.40 to itself.
  return `${kind}.${Math.min(stripIndexOf(strip) + 1, count)}`
}

function stripOf(widget: Widget): StripId | undefined {
  const bound = widget.type === 'fader' ? splitParamKey(widget.binding).entity : 'strip' in widget && widget.strip
  return bound && isStripId(bound) ? bound : undefined
}
