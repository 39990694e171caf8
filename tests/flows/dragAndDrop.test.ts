/*
 * Drags a palette tile onto a page in the gallery, by mouse and by finger, and reads from the
 * page's own text what came of it. openPalette gives both tests the same start and target points,
 * and said fetches the text they compare. The finger is sent as raw touch events, because how long
 * it rests decides between taking the tile up and scrolling.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { gallery } from '../gallery/gallery'

async function openPalette() {
  const page = await gallery.show({ family: 'DragAndDrop' }, { hasTouch: true })
  const tile = await page.getByRole('button', { name: 'Meter' }).boundingBox()
  const target = await page.getByTestId('page').boundingBox()
  if (!tile || !target) throw new Error('The palette is not on the page')
  // Rounded because this x comes back inside the text that the mouse test expects, digit for
  // digit.
  return { page, from: { x: tile.x + 5, y: tile.y + 5 }, to: { x: Math.round(target.x + 60), y: target.y + 50 } }
}
const said = (page: Page) => page.getByTestId('page').innerText()

test('the mouse drags at once, and a click stays a click', async () => {
  const { page, from, to } = await openPalette()
  await page.mouse.click(from.x, from.y)
  await page.mouse.move(from.x, from.y)
  await page.mouse.down()
  await page.mouse.move(to.x, to.y, { steps: 4 })
  await page.mouse.up()
  expect(await said(page)).toBe(`clicked, left, Meter dropped at ${to.x}`)
})

test.each([
  ['takes it up after a moment', { holdMs: 200, touchMode: 'auto' }, /^left, Meter dropped at \d+$/],
  ['scrolls when it moves off at once', { holdMs: 0, touchMode: 'auto' }, /^$/],
  ['never drags where touch handling is off', { holdMs: 200, touchMode: 'off' }, /^$/],
] as const)('a finger %s', async (_, { holdMs, touchMode }, expected) => {
  const { page, from, to } = await openPalette()
  // The mode has to be in the session store before the finger comes down. Without an active
  // profile nothing is changed.
  await page.evaluate(async (mode) => {
    const active = await window.gallery.computer.api.profiles.getActive()
    if (!active.ok) return
    const preferences = { ...active.value.preferences, touchMode: mode }
    window.gallery.useSessionStore.getState().setProfile({ ...active.value, preferences })
  }, touchMode)
  const finger = await page.context().newCDPSession(page)
  const start = Date.now()
  // With times of its own: on a busy computer a quick finger would seem to rest.
  const touch = (
    type: 'touchStart' | 'touchMove' | 'touchEnd',
    ms: number,
    ...touchPoints: { x: number; y: number }[]
  ) => finger.send('Input.dispatchTouchEvent', { type, touchPoints, timestamp: (start + ms) / 1000 })
  await touch('touchStart', 0, from)
  // Real time passes for the page here, while the timestamps only tell it how far apart the events
  // lie: with 200 the first move is stamped 216.
  if (holdMs > 0) await page.waitForTimeout(holdMs)
  await touch('touchMove', holdMs + 16, { x: from.x + 30, y: from.y })
  await touch('touchMove', holdMs + 32, to)
  await touch('touchEnd', holdMs + 48)
  expect(await said(page)).toMatch(expected)
})
