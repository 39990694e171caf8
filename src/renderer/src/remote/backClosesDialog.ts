/**
 * An Android tablet's back key leaves the page under an open dialog, and with it what was typed there. It closes the
 * dialog instead, as Escape does. To be called before the application listens for the same event.
 */
export function backClosesDialog(): void {
  // From the first page the key would leave the application, and never be heard of here. A reloaded page has a state.
  if (history.state === null) history.pushState({}, '')
  let isReturning = false
  addEventListener('popstate', (event) => {
    const dialog = isReturning ? undefined : openDialog()
    if (!dialog && !isReturning) return
    event.stopImmediatePropagation()
    isReturning = !isReturning
    if (!dialog) return
    history.forward()
    dialog.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }))
  })
}

/** The one on top. */
const openDialog = () => [...document.querySelectorAll('.MuiModal-root:not([aria-hidden=true])')].at(-1)
