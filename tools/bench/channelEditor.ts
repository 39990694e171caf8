import { setTimeout as sleep } from 'node:timers/promises'
import type { Page } from 'playwright-core'
import { atMost, type BenchRow } from './figures'
import { frameCost } from './measuring/frameCost'
import { paintedAfter } from './measuring/paintedAfter'
import { withLiveApp } from './measuring/withLiveApp'

const TABS = ['config', 'preamp', 'gate', 'eq', 'dyn', 'insert1', 'sends', 'routing']
const DRAGGED_FRAMES = 240
const FRAME_MS = 1000 / 60

/** The editor of a channel on a full console. */
export async function bench(): Promise<BenchRow[]> {
  return withLiveApp(async (page) => {
    const toMixer = '[aria-label="Back to mixer"]'
    await page.click('[aria-label="Open CH 2"]')
    await page.click(toMixer)
    const openMs = await paintedAfter(page, '[aria-label="Open CH 2"]', 'CH 2 name', toMixer)

    const nextMs: number[] = []
    for (const tab of TABS) {
      await page.evaluate((section) => {
        location.hash = `#/channel/ch.2?section=${section}`
      }, tab)
      await page.locator('[aria-label="CH 2 name"]').waitFor()
      nextMs.push(await paintedAfter(page, '[aria-label="Next strip"]', 'CH 3 name', '[aria-label="Previous strip"]'))
    }
    await page.evaluate(() => {
      location.hash = '#/channel/ch.2?section=eq'
    })
    await page.locator('[aria-label="CH 2 EQ graph"]').waitFor()
    const drag = await frameCost(page, () => dragBand(page))

    return [
      atMost('from the click on a strip to its open editor', openMs, 'ms', 100),
      atMost('from the click to another strip, on the slowest tab', Math.max(...nextMs), 'ms', 50),
      atMost('script a frame while an EQ band is dragged', drag.scriptMs, 'ms', 4),
    ]
  })
}

/** A hand that moves a band up and down, a little with each frame. */
async function dragBand(page: Page): Promise<void> {
  const box = await page.getByRole('button', { name: /^Band 2:/ }).boundingBox()
  if (!box) throw new Error('The band is not on the page')
  const [x, y] = [box.x + box.width / 2, box.y + box.height / 2]
  await page.mouse.move(x, y)
  await page.mouse.down()
  const moves: Promise<void>[] = []
  const startedAt = performance.now()
  for (let frame = 1; frame <= DRAGGED_FRAMES; frame++) {
    await sleep(startedAt + frame * FRAME_MS - performance.now())
    moves.push(page.mouse.move(x + 60 * Math.sin(frame / 20), y - 60 * Math.sin(frame / 13)))
  }
  await Promise.all(moves)
  await page.mouse.up()
}
