// @ts-check
/** Runs in the page. A real `beforeunload` would leave the answer to whichever debugger is quickest. */
export function askBeforeUnload() {
  if (!navigator.userActivation.hasBeenActive) return 'agrees'
  const event = /** @type {BeforeUnloadEvent} */ (document.createEvent('BeforeUnloadEvent'))
  event.initEvent('beforeunload', false, true)
  window.dispatchEvent(event)
  return event.defaultPrevented || event.returnValue ? 'refuses' : 'agrees'
}
