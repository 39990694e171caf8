// @ts-check
// Shows one box, prints its answer as JSON, and ends. Usage: node box.mjs <kind> <options as JSON>
import { mkdtempSync } from 'node:fs'
import { homedir, tmpdir } from 'node:os'
import { join } from 'node:path'
import { removeProfile } from '../runtime/removeProfile.mjs'
import { spawnBrowser } from '../runtime/spawnBrowser.mjs'
import { boxPage, WIDTH } from './boxPage.mjs'

const [kind = 'message', text = '{}'] = process.argv.slice(2)
const profile = mkdtempSync(join(tmpdir(), 'desktop-shell-box-'))
const { browser, pipe } = spawnBrowser(profile, [
  `--app=data:text/html;charset=utf-8,${encodeURIComponent(boxPage(kind, JSON.parse(text), homedir()))}`,
  `--window-size=${WIDTH},260`,
])

browser.once('exit', async () => {
  await removeProfile(profile)
  process.exit()
})
process.once('SIGTERM', () => browser.kill())

pipe.listen('', (method, params) => {
  if (method !== 'Target.attachedToTarget') return
  const { sessionId } = params
  const call = (/** @type {string} */ name, /** @type {object} */ options = {}) => pipe.call(name, options, sessionId)
  pipe.listen(sessionId, async (event, { payload }) => {
    if (event !== 'Runtime.bindingCalled') return
    const answer = payload === 'files' ? { filePaths: await chosenFiles(call) } : JSON.parse(payload)
    process.stdout.write(JSON.stringify(answer), () => pipe.call('Browser.close').catch(() => {}))
  })
  call('Runtime.enable')
  call('Runtime.addBinding', { name: 'answer' })
  call('Runtime.runIfWaitingForDebugger')
})
pipe.call('Target.setAutoAttach', { autoAttach: true, waitForDebuggerOnStart: false, flatten: true })

/** @typedef {(method: string, params?: object) => Promise<any>} Call */

/** A page never learns where a file lies; the protocol does. @param {Call} call */
async function chosenFiles(call) {
  const chosen = await call('Runtime.evaluate', { expression: 'document.querySelector("input").files.length' })
  const paths = []
  for (let at = 0; at < chosen.result.value; at++) {
    const file = await call('Runtime.evaluate', { expression: `document.querySelector("input").files[${at}]` })
    paths.push((await call('DOM.getFileInfo', { objectId: file.result.objectId })).path)
  }
  return paths
}
