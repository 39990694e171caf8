/*
 * Drives the companion app's start page, loaded from disk, in one Chromium that all tests share,
 * with a new page for each test. State goes in through `update`, which calls the page's
 * `cvUpdate`. What the page asks of the app lands in an array inside the page, and `calls` fetches
 * it from there. The path to the page is relative, so the tests have to run from the root of the
 * repository.
 */
import { resolve } from 'node:path'
import { pathToFileURL } from 'node:url'
import { type Browser, chromium, type Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { findBrowser } from '../../tools/desktop-shell/findBrowser.mjs'

/** What the companion app tells its start page. */
interface CompanionState {
  notice?: string
  macs?: { name: string; url: string }[]
  lastUrl?: string
  lastName?: string
  version?: string
}

declare const cvUpdate: (state: CompanionState) => void
/** What the page has asked of the companion app. */
declare const asked: unknown[][]

let browser: Browser
beforeAll(async () => {
  const executablePath = findBrowser()
  browser = await chromium.launch({ ...(executablePath && { executablePath }), args: ['--no-sandbox'] })
})
// The browser is undefined if launching failed, and then there is nothing to close.
afterAll(() => browser?.close())

async function open({ inApp = true } = {}) {
  const page = await browser.newPage({ viewport: { width: 800, height: 1280 }, hasTouch: true })
  if (inApp) {
    // Runs before the page's own scripts, so it has to be registered before `goto`. The function
    // is sent to the browser as text and can't use variables of this file.
    await page.addInitScript(() => {
      const calls: unknown[][] = []
      const CorvaneAndroid = {
        connect: (...args: unknown[]) => calls.push(['connect', ...args]),
        rescan: () => calls.push(['rescan']),
      }
      Object.assign(globalThis, { asked: calls, CorvaneAndroid })
    })
  }
  await page.goto(pathToFileURL(resolve('android/app/src/main/assets/index.html')).href)
  return page
}

const update = (page: Page, state: CompanionState) => page.evaluate((next) => cvUpdate(next), state)
/**
 * `splice(0)` empties the array as it reads it, so each reading holds only the calls since the one
 * before.
 */
const calls = (page: Page) => page.evaluate(() => asked.splice(0))
const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name })

const FOH = { name: 'FOH Mac', url: 'http://192.168.0.20:8223/' }
const MONITORS = { name: 'Monitor PC', url: 'http://192.168.0.21:8223/' }

test('computers are found, remembered and opened', async () => {
  const page = await open()
  await page.getByText('Looking for Corvane…').waitFor()
  expect(await page.getByText('Last used').isVisible()).toBe(false)
  await button(page, 'Look again').tap()

  await update(page, {
    macs: [FOH],
    lastUrl: MONITORS.url,
    lastName: MONITORS.name,
    notice: 'No Wi-Fi',
    version: '1.2',
  })
  for (const text of ['Still looking for others…', 'Last used', 'No Wi-Fi', 'Corvane for Android 1.2']) {
    await page.getByText(text).waitFor()
  }
  await button(page, 'FOH Mac 192.168.0.20:8223').tap()
  await button(page, 'Monitor PC 192.168.0.21:8223').tap()
  // The last used computer is now among the found ones as well, and must not get a second button.
  await update(page, { macs: [MONITORS, FOH], lastUrl: MONITORS.url })
  expect(await button(page, /192\.168/).count()).toBe(2)
  // Without `lastName` the button reads "Last used" and connects with an empty name. The notice,
  // left out here, has to go too.
  await update(page, { lastUrl: MONITORS.url })
  await button(page, 'Last used 192.168.0.21:8223').tap()
  expect(await calls(page)).toEqual([
    ['rescan'],
    ['connect', FOH.url, FOH.name],
    ['connect', MONITORS.url, MONITORS.name],
    ['connect', MONITORS.url, ''],
  ])
  await page.getByText('Looking for Corvane…').waitFor()
  expect(await page.getByText('No Wi-Fi').isVisible()).toBe(false)
})

test('news from the companion takes no tap away', async () => {
  const page = await open()
  await update(page, { macs: [FOH] })
  await button(page, 'FOH Mac').hover()
  await page.mouse.down()
  // Comes between press and release. If the page replaced the button now, the browser would send
  // it no click.
  await update(page, { macs: [FOH], version: '1.2' })
  await page.mouse.up()
  expect(await calls(page)).toEqual([['connect', FOH.url, FOH.name]])
})

test('a typed address opens the computer that was meant, or says that it is none', async () => {
  const page = await open()
  // `undefined` stands for no call and a visible complaint. A missing port becomes 8223, and so
  // does 80, while 9000 is kept. Path and query are dropped.
  for (const [typed, opened] of [
    ['192.168.0.20', 'http://192.168.0.20:8223/'],
    [' HTTP://foh.local:9000/mixer?x=1 ', 'http://foh.local:9000/'],
    ['', undefined],
    ['192.168.0.20:80', 'http://192.168.0.20:8223/'],
    ['https://192.168.0.20', undefined],
    ['the one at FOH', undefined],
  ] as const) {
    await page.getByLabel('Address of the Mac').fill(typed)
    await page.getByLabel('Address of the Mac').press('Enter')
    expect(await calls(page)).toEqual(opened ? [['connect', opened, '']] : [])
    expect(await page.getByText('That doesn’t look like an address').isVisible()).toBe(!opened)
  }
})

test('in a plain browser nothing is opened, and a wrong address is still told', async () => {
  const page = await open({ inApp: false })
  // Makes an uncaught error in the page, such as a call on the missing `CorvaneAndroid`, fail the
  // test.
  page.on('pageerror', (error) => {
    throw error
  })
  await update(page, { macs: [FOH] })
  await button(page, 'FOH Mac').tap()
  await button(page, 'Look again').tap()
  await button(page, 'Connect').tap()
  await page.getByText('That doesn’t look like an address').waitFor()
})
