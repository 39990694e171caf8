// @ts-check
import { copyFileSync, rmSync } from 'node:fs'
import { join } from 'node:path'
import { app } from './app.mjs'
import { browser } from './browser.mjs'
import { dialog } from './dialog.mjs'
import { launch } from './launch.mjs'
import { ShellEvent } from './offered.mjs'
import { session } from './session.mjs'

/**
 * Pages' downloads. With a display the browser asks where to put the file; without one this asks through `dialog`,
 * where a test can answer.
 */
export class Downloads {
  #dir = ''
  /** Where each file goes once it is complete. @type {Map<string, Promise<string>>} */
  #targets = new Map()

  /** Call for each new browser. */
  follow() {
    this.#dir = join(browser.profileDir, 'Downloads')
    const behaviour = launch.hasDisplay
      ? { behavior: 'default' }
      : { behavior: 'allowAndName', downloadPath: this.#dir }
    browser.call('Browser.setDownloadBehavior', { ...behaviour, eventsEnabled: true }).catch(() => {})
  }

  /** @param {string} method @param {Record<string, any>} params */
  receive(method, params) {
    if (method === 'Browser.downloadWillBegin') this.#begins(/** @type {any} */ (params))
    if (method === 'Browser.downloadProgress' && params.state === 'completed') this.#completed(params.guid)
  }

  /** @param {{ guid: string, url: string, suggestedFilename: string }} download */
  #begins({ guid, url, suggestedFilename }) {
    const event = new ShellEvent()
    const cancel = () => {
      event.preventDefault()
      browser.call('Browser.cancelDownload', { guid }).catch(() => {})
    }
    session.defaultSession.emit('will-download', event, {
      getFilename: () => suggestedFilename,
      getURL: () => url,
      cancel,
    })
    if (event.defaultPrevented) return cancel()
    if (launch.hasDisplay) return
    const defaultPath = join(app.getPath('downloads'), suggestedFilename)
    this.#targets.set(
      guid,
      dialog.showSaveDialog({ defaultPath }).then(({ filePath }) => filePath),
    )
  }

  /** @param {string} guid */
  async #completed(guid) {
    const target = await this.#targets.get(guid)
    this.#targets.delete(guid)
    const file = join(this.#dir, guid)
    if (target) copyFileSync(file, target)
    rmSync(file, { force: true })
  }
}
