// @ts-check
import { join } from 'node:path'

/**
 * Outer width in pixels. The page's script also centres with it: on a screen 1512 wide the left
 * edge lands at (1512 - 520) / 2 = 496.
 */
export const WIDTH = 520

const STYLE = `
  body { margin: 0; padding: 24px; box-sizing: border-box; background: #161b21; color: #e8edf2; font: 15px/1.45 system-ui, sans-serif }
  h1 { margin: 0 0 8px; font-size: 17px } p { margin: 0 0 12px; white-space: pre-wrap; overflow-wrap: anywhere }
  .detail { color: #a9b4bf } form { display: flex; gap: 8px; justify-content: flex-end; flex-wrap: wrap; margin: 20px 0 0 }
  input { flex: 1 1 100%; font: inherit; color: inherit; background: #0d1014; border: 1px solid #3a444e; border-radius: 6px; padding: 8px }
  button { font: inherit; color: inherit; background: #2a323a; border: 0; border-radius: 6px; padding: 8px 16px }
  button.main { background: #2f7de1; color: white } :focus-visible { outline: 2px solid #7db4ff }`

/**
 * The page of a box. It hands its answer to `answer`, which box.mjs adds to it.
 * @param {string} kind @param {Record<string, any>} options @param {string} home
 */
export function boxPage(kind, options, home) {
  const { title = '', message = '', detail = '' } = options
  // The script stands after the form, so the `autofocus` element already exists when it runs.
  // Measuring waits for `load`, and the height gains `outerHeight - innerHeight` because
  // `resizeTo` counts the window's frame too.
  return `<!doctype html><title>${htmlText(title)}</title><style>${STYLE}</style>
    ${message ? `<h1>${htmlText(message)}</h1>` : `<h1>${htmlText(title)}</h1>`}
    ${detail ? `<p class="detail">${htmlText(detail)}</p>` : ''}
    <form onsubmit="return false">${controls(kind, options, home)}</form>
    <script>
      const cancel = () => answer('"cancel"')
      addEventListener('keydown', ({ key }) => key === 'Escape' && cancel())
      document.querySelector('[autofocus]')?.focus()
      addEventListener('load', () => {
        const height = document.documentElement.offsetHeight + outerHeight - innerHeight
        resizeTo(${WIDTH}, height)
        moveTo((screen.availWidth - ${WIDTH}) / 2, (screen.availHeight - height) / 3)
      })
    </script>`
}

/** @param {string} kind @param {Record<string, any>} options @param {string} home */
function controls(kind, { buttons = ['OK'], defaultId = 0, defaultPath = '', filters = [], properties = [] }, home) {
  const cancel = '<button type="button" onclick="cancel()">Cancel</button>'
  if (kind === 'open') {
    const endings = filters.flatMap((/** @type {{ extensions: string[] }} */ filter) => filter.extensions)
    // Extensions `wav` and `mp3` become `.wav,.mp3`; a single `*` in any filter lifts the
    // restriction for all of them.
    const accept = endings.includes('*') ? '' : endings.map((/** @type {string} */ ending) => `.${ending}`).join()
    const many = `${properties.includes('multiSelections') ? 'multiple' : ''} ${properties.includes('openDirectory') ? 'webkitdirectory' : ''}`
    // Open does nothing while no file is chosen, so an empty choice never counts as an answer.
    return `<input type="file" autofocus accept="${htmlText(accept)}" ${many}>${cancel}
      <button class="main" onclick="document.querySelector('input').files.length && answer('files')">Open</button>`
  }
  if (kind === 'save') {
    // An absolute path, by slash or drive letter, stays as it is. With home `/home/me`, `mix.wav`
    // becomes `/home/me/mix.wav`, and an empty path gives the home folder itself.
    const path = join(defaultPath.startsWith('/') || /^\w:/.test(defaultPath) ? '' : home, defaultPath)
    // Enter in the field presses Save, the form's only submit button, since Cancel has
    // `type="button"`. The form's `return false` then keeps the page from reloading.
    return `<input autofocus value="${htmlText(path)}">${cancel}
      <button class="main" onclick="answer(JSON.stringify({ filePath: document.querySelector('input').value }))">Save</button>`
  }
  // The answer is the label's position: the second button sends `{"response":1}`. Its quotes are
  // written as `&quot;` because they stand inside a double-quoted attribute.
  return buttons
    .map(
      (/** @type {string} */ label, /** @type {number} */ index) =>
        `<button type="button" ${index === defaultId ? 'class="main" autofocus' : ''}
          onclick="answer('{&quot;response&quot;:${index}}')">${htmlText(label)}</button>`,
    )
    .join('')
}

/** @param {string} text */
function htmlText(text) {
  // Both kinds of quotes are replaced too, since the result also goes into attribute values. One
  // pass handles all characters, so the `&` of a new `&#60;` isn't escaped again.
  return `${text}`.replace(/[&<>"']/g, (char) => `&#${char.charCodeAt(0)};`)
}
