// @ts-check
/**
 * What a page finds before its first own line: the objects that its bridge script exposes, and neither a `window.open`
 * nor links that open another window.
 *
 * Runs in the page from its own source text: it uses nothing but its arguments.
 * @param {typeof import('./bridgeEnd.mjs').bridgeEnd} bridgeEnd
 * @param {string} secret names the events between page and bridge script; no other script learns it
 */
export function mainWorld(bridgeEnd, secret) {
  /** @type {(url: string) => void} */
  let refuseWindow = () => {}

  bridgeEnd(`${secret}-page`, `${secret}-bridge`, ({ name, api, onOpen }) => {
    if (onOpen) {
      refuseWindow = onOpen
      return
    }
    if (Object.hasOwn(window, name)) {
      throw new Error(`Cannot bind an API on top of an existing property on the window object: ${name}`)
    }
    Object.defineProperty(window, name, { value: freeze(api), enumerable: true })
  })

  window.open = (url = '') => {
    refuseWindow(new URL(url, document.baseURI).href)
    return null
  }

  // The browser tells nobody of the windows that these open.
  for (const press of /** @type {const} */ (['click', 'auxclick'])) {
    window.addEventListener(press, (event) => {
      const { target, button, ctrlKey, metaKey, shiftKey, defaultPrevented } = event
      const link = target instanceof Element && target.closest('a')
      if (!link || defaultPrevented || !(button === 1 || ctrlKey || metaKey || shiftKey)) return
      event.preventDefault()
      refuseWindow(link.href)
    })
  }

  /** @param {any} value @returns {any} */
  function freeze(value) {
    if (typeof value !== 'object' || value === null || ArrayBuffer.isView(value)) return value
    for (const key of Object.keys(value)) freeze(value[key])
    return Object.freeze(value)
  }
}
