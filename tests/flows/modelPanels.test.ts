import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { openGallery } from '../gallery/openGallery.mjs'

let gallery: Awaited<ReturnType<typeof openGallery>>
beforeAll(async () => {
  gallery = await openGallery()
})
afterAll(() => gallery?.close())

const written = (page: Page) => page.evaluate(() => window.gallery.computer.calls('params.set').flat(2))

test('a number that takes certain values only is chosen as a number, and what nobody knows is not offered', async () => {
  const page = await gallery.show({ family: 'ModelParams', story: 'Kinds' })
  const ratio = page.getByRole('combobox', { name: 'Ratio' })
  expect(await ratio.textContent()).toBe('3.5')
  await ratio.click()
  await page.getByRole('option', { name: '20', exact: true }).click()
  await page.getByRole('button', { name: 'LOAD' }).click()
  expect(await written(page)).toEqual([
    { key: 'ch.4/dyn.param.ratio', value: 20 },
    { key: 'fx.3/param.load', value: true },
  ])
  const openChoice = page.getByRole('combobox', { name: 'Er type' })
  expect([await openChoice.textContent(), await openChoice.isDisabled()]).toEqual(['Church', true])
})

test('a band of a graphic EQ moves with the hand from where it stands', async () => {
  const page = await gallery.show({ family: 'ModelParams', story: 'GraphicEq' })
  const band = page.getByRole('slider', { name: '125 Hz band' })
  const box = await band.boundingBox()
  await page.mouse.move((box?.x ?? 0) + 9, (box?.y ?? 0) + 150)
  await page.mouse.down()
  await page.mouse.move((box?.x ?? 0) + 9, (box?.y ?? 0) + 150 - 43)
  await page.mouse.up()
  expect(await band.getAttribute('aria-valuetext')).toBe('+12.0 dB')
  expect(await page.evaluate(() => window.gallery.computer.calls('params.endTouch'))).toEqual([[['fx.1/param.125']]])
})
