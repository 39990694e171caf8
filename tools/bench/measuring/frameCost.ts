import type { Page } from 'playwright-core'

interface Counts {
  frames: number
  fills: number
}

/** What a page costs while something goes on: its script for each frame, and what its canvases painted. */
export async function frameCost(page: Page, during: () => Promise<unknown>) {
  await page.evaluate(() => {
    const counts: Counts = { frames: 0, fills: 0 }
    const count = () => {
      counts.frames++
      requestAnimationFrame(count)
    }
    count()
    const { fillRect } = CanvasRenderingContext2D.prototype
    CanvasRenderingContext2D.prototype.fillRect = function (...box) {
      counts.fills++
      fillRect.apply(this, box)
    }
    Object.assign(window, { counts })
  })
  const cdp = await page.context().newCDPSession(page)
  // The time that the page itself worked: what else the computer did meanwhile is not the page's.
  await cdp.send('Performance.enable', { timeDomain: 'threadTicks' })
  const read = async () => {
    const { metrics } = await cdp.send('Performance.getMetrics')
    const counts = await page.evaluate(() => ({ ...(window as unknown as { counts: Counts }).counts }))
    const of = (name: string) => metrics.find((metric) => metric.name === name)?.value ?? Number.NaN
    return { ...counts, seconds: performance.now() / 1000, script: of('ScriptDuration') }
  }
  const before = await read()
  await during()
  const after = await read()
  await cdp.detach()
  const frames = after.frames - before.frames
  return {
    fps: frames / (after.seconds - before.seconds),
    scriptMs: ((after.script - before.script) * 1000) / frames,
    fills: after.fills - before.fills,
  }
}
