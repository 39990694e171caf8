/**
 * Pages with controls don't zoom: two hands on two faders would lead into a corner. One that is zoomed all the same, as
 * by a field for text or on a page for reading, must let itself be zoomed back: the page's styles follow this mark.
 */
export function letZoomBack(view: VisualViewport | null): void {
  view?.addEventListener('resize', () => document.body.toggleAttribute('data-zoomed', view.scale > 1.01))
}
