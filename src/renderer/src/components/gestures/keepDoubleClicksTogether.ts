/**
 * Many people double-click everything. When the first click opens or closes a dialog or a list, the second one hits
 * whatever now lies there: it would close the dialog again, answer its question, or mute a channel behind it.
 */
export function keepDoubleClicksTogether(page: Document): void {
  let layer: Element | null = null
  page.addEventListener(
    'click',
    (click) => {
      const { target, detail } = click
      const hit = target instanceof Element ? target.closest('.MuiModal-root') : null
      if (detail > 1 && hit !== layer) {
        click.stopImmediatePropagation()
        click.preventDefault()
      } else {
        layer = hit
      }
    },
    { capture: true },
  )
}
