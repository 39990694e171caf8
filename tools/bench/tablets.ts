import { setTimeout as sleep } from 'node:timers/promises'
import type { Page } from 'playwright-core'
import { atLeast, atMost, type BenchRow } from './figures'
import { withTablet } from './measuring/withTablet'

const MEASURED_S = 5

/** What a tablet takes of the network: its first visit up to the mixer, and the meters there. */
export async function bench(): Promise<BenchRow[]> {
  return withTablet(async ({ tablet, openMixer }) => {
    const traffic = await watchTraffic(tablet)
    await openMixer()
    await sleep(1000)
    const visitMb = traffic.bytes / 1e6
    const before = traffic.frames
    await sleep(MEASURED_S * 1000)
    return [
      atMost('first visit up to the mixer', visitMb, 'MB', 0.4),
      atLeast('meter pictures a second', (traffic.frames - before) / MEASURED_S, 'fps', 19),
    ]
  })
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
