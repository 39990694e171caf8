import { spawnSync } from 'node:child_process'
import { copyFileSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join, resolve } from 'node:path'
import { extractAll } from '@electron/asar'
import { expect, onTestFinished, test } from 'vitest'
import { freePort } from '../../src/main/remote/testing/tabletOffice'
import type { PlayedDeck } from '../../src/main/streamdeck/testing/playedDeck.mjs'
import type { CorvaneApi } from '../../src/shared/ipc/api'
import { readConsole } from '../../tools/commands/readConsole.mjs'
import { startApp, startDesk } from '../atDesk'

declare const corvane: CorvaneApi
/** In the application's main process. */
declare let playedDeck: PlayedDeck

/** The packaged files, far from the project's libraries: what the package lacks is missing here too. */
function unpackApplication() {
  const folder = mkdtempSync(join(tmpdir(), 'corvane-package-'))
  onTestFinished(() => rmSync(folder, { recursive: true, force: true, maxRetries: 5 }))
  // In place of Electron's runtime, which can't be had everywhere.
  writeFileSync(join(folder, 'electron'), '', { mode: 0o755 })
  writeFileSync(join(folder, 'LICENSE'), '')
  writeFileSync(join(folder, 'version'), '1.0.0')
  const packaging = spawnSync(process.execPath, ['tools/commands/package.mjs', '--dir', `--${process.arch}`], {
    env: { ...process.env, ELECTRON_OVERRIDE_DIST_PATH: folder },
    encoding: 'utf8',
  })
  expect(packaging.status, packaging.stderr).toBe(0)
  const application = join(folder, 'application')
  const unpacked = process.arch === 'x64' ? 'linux-unpacked' : `linux-${process.arch}-unpacked`
  extractAll(resolve('release', unpacked, 'resources/app.asar'), application)
  return application
}

// A Mac's and a PC's folder can't be made without their real runtime.
test.skipIf(process.platform !== 'linux')('the packaged application brings everything that it needs', async () => {
  const appDir = unpackApplication()
  const desk = await startDesk()
  const { app, page } = await startApp({ appDir, packaged: true, env: { CORVANE_UPDATE_CHECK: '0' } })
  await readConsole(page, { host: '127.0.0.1', port: desk.port, nativePort: desk.nativePort })
  await page.getByRole('link', { name: 'Mixer' }).click()
  await page.getByRole('slider', { name: 'CH 1 fader', exact: true }).waitFor()

  const port = await freePort()
  await page.evaluate((config) => corvane.remote.setConfig(config), { enabled: true, port })
  await expect.poll(() => fetch(`http://127.0.0.1:${port}/`).then((answer) => answer.text())).toContain('assets/')

  const player = join(appDir, 'playedDeck.mjs') // there it finds the packaged driver
  copyFileSync('src/main/streamdeck/testing/playedDeck.mjs', player)
  const loadsEncoder = await app.main((_, file) => {
    const load = process.getBuiltinModule('module').createRequire(file)
    Object.assign(globalThis, { playedDeck: new (load(file).PlayedDeck)() })
    playedDeck.plugIn()
    return Boolean(load('@julusian/jpeg-turbo')) // without it each key would hold up the faders for a tenth of a second
  }, player)
  expect(loadsEncoder).toBe(true)
  await expect.poll(() => app.main(() => playedDeck.pictures.size), { timeout: 15_000 }).toBe(15)
  await app.quit()
})
