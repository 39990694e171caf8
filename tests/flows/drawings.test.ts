import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { ParamKey } from '../../src/shared/domain/params'
import { openGallery } from '../gallery/openGallery.mjs'

// Drawings that are controls: what is pulled on the picture is what the console gets.

let gallery: Awaited<ReturnType<typeof openGallery>>
beforeAll(async () => {
  gallery = await openGallery()
})
afterAll(() => gallery?.close())

const held = (page: Page, key: ParamKey) =>
  page.evaluate((k) => window.gallery.useConsoleStore.getState().values[k], key)

async function pull(page: Page, handle: string, x: number, y: number) {
  const box = await page.getByRole('slider', { name: handle, exact: true }).boundingBox()
  if (!box) throw new Error(`No handle "${handle}" on the page`)
  const from = { x: box.x + box.width / 2, y: box.y + box.height / 2 }
  await page.mouse.move(from.x, from.y)
  await page.mouse.down()
  await page.mouse.move(from.x + x, from.y + y, { steps: 3 })
  await page.mouse.up()
}

test('threshold, ratio and range are pulled on the curve itself', async () => {
  const page = await gallery.show({ family: 'TransferCurve', story: 'Dragged' })
  // 147 px are 60 dB on the compressor and 80 dB on the gate.
  await pull(page, 'Threshold', -24.5, 0)
  expect(await held(page, 'ch.3/dyn.threshold')).toBe(-30)
  await pull(page, 'Ratio', 0, -(2.5 * 147) / 60)
  expect(await held(page, 'ch.3/dyn.ratio')).toBe(3)
  await page.getByRole('slider', { name: 'Threshold' }).press('ArrowRight')
  expect(await held(page, 'ch.3/dyn.threshold')).toBe(-28)

  // Its point lies 10 dB below the plot, and doesn't jump to the edge where its dot stands.
  await pull(page, 'Range', 0, -1)
  expect(await held(page, 'ch.3/gate.range')).toBe(39.5)
})
