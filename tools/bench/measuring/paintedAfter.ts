import { setTimeout as sleep } from 'node:timers/promises'
import type { Page } from 'playwright-core'
import { percentile } from '../figures'

const ROUNDS = 15

/** From a press of one control to the picture with the control of that name. The other one leads back. */
export async function paintedAfter(page: Page, forth: string, shown: string, back: string): Promise<number> {
  const rounds: number[] = []
  while (rounds.length < ROUNDS) {
    await sleep(300)
    rounds.push(await page.evaluate(pressAndWatch, { forth, shown }))
    await page.click(back)
  }
  // What else the computer does meanwhile is not the page's.
  return percentile(rounds, 0.25)
}

/** Runs in the page. */
function pressAndWatch({ forth, shown }: { forth: string; shown: string }) {
  return new Promise<number>((done) => {
    const pressedAt = performance.now()
    const look = () => {
      if (!document.querySelector(`[aria-label="${shown}"]`)) return void requestAnimationFrame(look)
      // Its turn comes once this frame is painted.
      const { port1, port2 } = new MessageChannel()
      port1.onmessage = () => done(performance.now() - pressedAt)
      port2.postMessage('')
    }
    requestAnimationFrame(look)
    document.querySelector<HTMLElement>(forth)?.click()
  })
}
