// A show with tablets: a computer with its console, and browsers that run the pages as tablets do.
import { mkdtempSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { type Browser, chromium, type Page } from 'playwright-core'
import { afterAll, beforeAll, expect, onTestFinished } from 'vitest'
import { hostOnlyNames } from '../src/main/remote/macNames'
import { freePort } from '../src/main/remote/testing/tabletOffice'
import type { CorvaneApi } from '../src/shared/ipc/api'
import { hostKindOf } from '../src/shared/ipc/tabletProtocol'
import type { UserAccount } from '../src/shared/schemas/profile'
import { readConsole } from '../tools/commands/readConsole.mjs'
import { launchApp } from '../tools/desktop-shell/driver.mjs'
import { findBrowser } from '../tools/desktop-shell/findBrowser.mjs'
import { removeProfile } from '../tools/desktop-shell/runtime/removeProfile.mjs'
import { SMALL_CONSOLE, startOnFreePorts } from '../tools/wing-emulator/startOnFreePorts'
import { A_LOOK_MS } from './hands'
import { startTabletNetwork } from './tabletNetwork'

declare const corvane: CorvaneApi
/** The socket of the tablet's page. */
declare const link: WebSocket

/** Under this name, plain HTTP is as insecure as it is on a real tablet, and browsers hold functions back. */
const HOST = `${hostOnlyNames().display.toLowerCase()}.local`
const IPAD =
  'Mozilla/5.0 (iPad; CPU OS 16_4 like Mac OS X) AppleWebKit/605.1.15 (KHTML, like Gecko) Version/16.4 Mobile/15E148 Safari/604.1'

/** What the pages call this computer. */
export const COMPUTER = hostKindOf(process.platform)

let browser: Browser
beforeAll(async () => {
  browser = await chromium.launch({
    executablePath: findBrowser() ?? '',
    args: ['--no-sandbox', `--host-resolver-rules=MAP ${HOST} 127.0.0.1`],
  })
})
afterAll(() => browser?.close())

/** A computer with a console, which lets tablets in as these users. Everybody's PIN is 1234. */
export async function openVenue(...users: UserAccount[]) {
  const desk = await startOnFreePorts({ topology: SMALL_CONSOLE })
  onTestFinished(() => desk.stop())
  const dataDir = mkdtempSync(join(tmpdir(), 'corvane-flow-'))
  onTestFinished(() => removeProfile(dataDir))

  async function startComputer() {
    const app = await launchApp({ dataDir })
    onTestFinished(() => app.kill())
    const page = await app.window()
    await readConsole(page, { host: '127.0.0.1', port: desk.port, nativePort: desk.nativePort })
    return { app, page }
  }
  const computer = await startComputer()
  const port = await freePort()
  await computer.page.evaluate(
    async ([added, config]) => {
      const active = await corvane.profiles.getActive()
      if (!active.ok) throw new Error(active.error.message)
      const everybody = [...active.value.users, ...added]
      await corvane.profiles.save({ ...active.value, users: everybody })
      for (const { id } of everybody) await corvane.profiles.setUserPin(id, '1234')
      await corvane.remote.setConfig(config)
    },
    [users, { enabled: true, port }] as const,
  )
  const network = await startTabletNetwork(port)
  onTestFinished(() => network.end())
  return { ...computer, desk, startComputer, network, address: `http://${HOST}:${network.port}/` }
}

export async function openTablet(address: string) {
  const tablet = await browser.newPage({ viewport: { width: 1024, height: 768 }, hasTouch: true, userAgent: IPAD })
  tablet.setDefaultTimeout(60_000)
  onTestFinished(() => tablet.close())
  // Nobody is there to agree that the page goes.
  tablet.on('dialog', (dialog) => void dialog.dismiss())
  tablet.on('pageerror', (error) => {
    throw error
  })
  await tablet.addInitScript(() => {
    globalThis.WebSocket = class extends WebSocket {
      constructor(url: string | URL) {
        super(url)
        Object.assign(globalThis, { link: this })
      }
    }
    // What is too large for the socket; the page hears it too.
    const get = fetch
    globalThis.fetch = async (...request) => {
      const response = await get(...request)
      const data = await response.clone().text()
      link.dispatchEvent(Object.assign(new Event('fetched'), { data }))
      return response
    }
  })
  await tablet.goto(address)
  return tablet
}

export const tap = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).tap()

export async function pair(tablet: Page, { app }: Awaited<ReturnType<typeof openVenue>>) {
  await tap(tablet, `Pair with the ${COMPUTER}`)
  const code = await tablet.getByLabel('Pairing code').innerText()
  expect((await app.boxes()).at(-1)?.options.detail).toContain(`the code ${code}.`)
  await app.answer({ response: 0 })
}

export async function signIn(tablet: Page, name: string) {
  const pin = tablet.getByLabel(`PIN for ${name}`)
  const user = tablet.getByRole('button', { name, exact: true })
  // A tablet asks its last user for the PIN at once.
  await pin.or(user).waitFor()
  // Nobody finds his name at once where another button lay under his finger.
  await tablet.waitForTimeout(A_LOOK_MS)
  if (!(await pin.isVisible())) await user.tap()
  await pin.pressSequentially('12x3')
  expect(await tablet.getByRole('button', { name: 'Sign in' }).isEnabled()).toBe(false)
  await pin.press('4')
  await pin.press('Enter')
  // A musician’s mix is named after him, too.
  await tablet
    .getByRole('button', { name: new RegExp(`^${name} · `) })
    .first()
    .waitFor()
}
