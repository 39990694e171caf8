/*
 * Follows an update from the menu click to the saved installer, with a local HTTP server in place
 * of the update site. The app starts first, then its `net.fetch` is pointed at that server, and
 * only then is the menu item clicked, since an earlier check would go to the real address. The two
 * message boxes get response 0, and their texts are compared at the end.
 */
import { mkdir, mkdtemp, readFile, rm } from 'node:fs/promises'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test, vi } from 'vitest'
import { UPDATE_SITE } from '../../src/shared/buildConstants'
import { launchApp } from '../../tools/desktop-shell/driver.mjs'

const RELEASE = {
  version: '99.0.0',
  platforms: { macos: { url: `${UPDATE_SITE}/files/Corvane-99.dmg`, filename: 'Corvane-99.dmg' } },
}

test('an engineer who asks for updates gets the installer of a copy that cannot replace itself', async () => {
  // Any path outside `/files/` gets the release as JSON, so the server needn't know which address
  // the app asks for it.
  const site = createServer(({ url = '' }, response) => {
    response.end(url.startsWith('/files/') ? 'a disk image' : JSON.stringify({ success: true, data: RELEASE }))
  })
  // Port 0 lets the system pick a free port, so the address can be read only once the server
  // listens.
  await new Promise<void>((resolve) => site.listen(0, '127.0.0.1', resolve))
  const home = await mkdtemp(join(tmpdir(), 'corvane-home-'))
  const downloads = join(home, 'Downloads')
  await mkdir(downloads)
  const app = await launchApp({ packaged: true, platform: 'darwin', env: { HOME: home } })
  onTestFinished(async () => {
    await app.kill()
    site.close()
    await rm(home, { recursive: true })
  })
  const page = await app.window()
  const local = `http://127.0.0.1:${(site.address() as AddressInfo).port}`
  await app.main(
    ({ net }, from, to) => {
      net.fetch = (url, options) => fetch(`${url}`.replace(from, to), options)
    },
    UPDATE_SITE,
    local,
  )

  await app.main((_electron, controls) => controls.click('Check for Updates…'))
  await app.answer({ response: 0 })
  await page.getByRole('button', { name: '↑ v99.0.0 available' }).waitFor()
  await app.answer({ response: 0 })

  const revealed = () => app.main((_electron, { opened }) => opened)
  await vi.waitFor(async () => expect(await revealed()).toEqual([expect.stringContaining(downloads)]))
  expect(await readFile(join(downloads, 'Corvane-99.dmg'), 'utf8')).toBe('a disk image')
  expect((await app.boxes()).map(({ options }) => options.message)).toEqual([
    'Corvane 99.0.0 is available',
    "Corvane can't install 99.0.0 by itself.",
  ])
  expect(await app.quit()).toBe(0)
})
