import { resolve } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { pathToFileURL } from 'node:url'
import { chromium, type Page } from 'playwright-core'
import { freePort } from '../../src/main/remote/testing/tabletOffice'
import type { CorvaneApi } from '../../src/shared/ipc/api'
import { readConsole } from '../commands/readConsole.mjs'
import { findBrowser } from '../desktop-shell/findBrowser.mjs'
import { startOnFreePorts } from '../wing-emulator/startOnFreePorts'
import { atLeast, atMost, type BenchRow } from './figures'

declare const corvane: CorvaneApi

const MEASURED_S = 5

/** What a tablet takes of the network: its first visit up to the mixer, and the meters there. */
export async function bench(): Promise<BenchRow[]> {
  // Not bundled with the benches: it starts programs that lie beside it.
  const path = pathToFileURL(resolve('tools/desktop-shell/driver.mjs')).href
  const { launchApp }: typeof import('../desktop-shell/driver.mjs') = await import(/* @vite-ignore */ path)
  const console = await startOnFreePorts()
  const app = await launchApp({ answers: [{ response: 0 }] })
  const browser = await chromium.launch({ executablePath: findBrowser() ?? '', args: ['--no-sandbox'] })
  try {
    const page = await app.window()
    await readConsole(page, { host: '127.0.0.1', port: console.port, nativePort: console.nativePort })
    const port = await freePort()
    await page.evaluate((config) => corvane.remote.setConfig(config), { enabled: true, port })

    const tablet = await browser.newPage({ viewport: { width: 1024, height: 768 }, hasTouch: true })
    const traffic = await watchTraffic(tablet)
    await tablet.goto(`http://127.0.0.1:${port}/`)
    await tablet.getByRole('button', { name: /^Pair with/ }).click()
    await tablet.getByRole('link', { name: 'Mixer' }).click()
    await tablet.getByRole('slider', { name: 'CH 1 fader' }).waitFor()
    await sleep(1000)
    const visitMb = traffic.bytes / 1e6
    const before = traffic.frames
    await sleep(MEASURED_S * 1000)
    return [
      atMost('first visit up to the mixer', visitMb, 'MB', 0.5),
      atLeast('meter pictures a second', (traffic.frames - before) / MEASURED_S, 'fps', 19),
    ]
  } finally {
    await browser.close()
    await app.kill()
    await console.stop()
  }
}

/** Bytes as they cross the network, and the socket's messages that carry meters. */
async function watchTraffic(page: Page) {
  const traffic = { bytes: 0, frames: 0 }
  const cdp = await page.context().newCDPSession(page)
  await cdp.send('Network.enable')
  cdp.on('Network.loadingFinished', ({ encodedDataLength }) => {
    traffic.bytes += encodedDataLength
  })
  cdp.on('Network.webSocketFrameReceived', ({ response: { opcode } }) => {
    if (opcode === 2) traffic.frames++
  })
  return traffic
}
