/*
 * Tests the meters, the analyser and the EQ graph as stories of the gallery. A meter's picture is
 * judged by reading a pixel back from its canvas, and the graph by the calls it leaves in eqLog.
 * Reading that log through asked also empties it, so a comparison covers what has happened since
 * the last one.
 */
import type { Locator, Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { gallery } from '../gallery/gallery'
import { middleOf } from '../hands'

test('a meter is sharp at every size, and painted again when the browser has lost its picture', async () => {
  const page = await gallery.show({ family: 'Meters', story: 'Levels' }, { deviceScaleFactor: 2 })
  const meter = page.getByRole('meter', { name: 'bus.8 level' }).first()
  /** The size in pixels, and whether a colour stands at the foot. */
  const picture = () =>
    meter.evaluate((element) => {
      const canvas = element as HTMLCanvasElement
      // One pixel at the bottom middle; index 1 is its green part, which is 0 on a cleared canvas.
      const foot = canvas.getContext('2d')?.getImageData(canvas.width / 2, canvas.height - 1, 1, 1).data
      return [canvas.width, canvas.height, (foot?.[1] ?? 0) > 100]
    })
  // With two device pixels to a CSS pixel, 20 by 400 stands for 10 by 200.
  await expect.poll(picture).toEqual([20, 400, true])
  // For screen readers too.
  await expect.poll(() => meter.getAttribute('aria-valuenow')).not.toBe('-90')

  // The level holds still: nothing but its new size asks for a new picture.
  await meter.evaluate((canvas) => canvas.parentElement?.style.setProperty('height', '150.5px'))
  // 150.5 times 2 is 301: a height rounded to whole CSS pixels first would give 300 or 302.
  await expect.poll(picture).toEqual([20, 301, true])

  const lose = (element: Element) => {
    const canvas = element as HTMLCanvasElement
    canvas.getContext('2d')?.clearRect(0, 0, canvas.width, canvas.height)
  }
  await meter.evaluate(lose)
  await page.waitForTimeout(100)
  // After a tenth of a second the foot is still empty, so the repaint below is owed to the event
  // and not to a running loop.
  expect(await picture()).toEqual([20, 301, false])
  await meter.dispatchEvent('contextrestored')
  await expect.poll(picture).toEqual([20, 301, true])
})

test('the analyser reads out the band under the pointer', async () => {
  const page = await gallery.show({ family: 'Meters', story: 'Analyser' })
  const analyser = page.getByRole('img', { name: 'Real-time analyser' }).first()
  const readAt = async (x: number) => {
    await analyser.hover({ position: { x, y: 100 } })
    return page.getByText(' Hz · ').textContent()
  }
  expect(await readAt(0)).toMatch(/^20 Hz · -\d\d\.\d dB$/)
  expect(await readAt(699)).toMatch(/^19\.3k Hz · -\d\d\.\d dB$/)
  await page.mouse.move(0, 0)
  await expect.poll(() => page.getByText(' Hz · ').count()).toBe(0)
})

/**
 * The colon ends the number, so Band 1 does not match Band 10, and the values after it may change
 * without losing the handle.
 */
const handle = (place: Page | Locator, name: string) => place.getByRole('button', { name: new RegExp(`^${name}: `) })
const asked = (page: Page) => page.evaluate(() => globalThis.eqLog.splice(0))

test('an EQ band stays in the hand that drags it, comes to the top and keeps the focus', async () => {
  const page = await gallery.show({ family: 'EqGraph', story: 'Voice' })
  const band = handle(page, 'Band 1')
  const at = await middleOf(band)
  await page.mouse.move(at.x, at.y)
  await page.mouse.down()
  await page.mouse.move(at.x, at.y - 30)
  // Back down to about 8.9 px above the start: the gain goes by where the pointer is now, not by
  // the farthest it went.
  await page.mouse.move(at.x, at.y - 268 / 30)
  await page.mouse.up()
  // With the button up, this move must leave the -4.5 dB alone.
  await page.mouse.move(at.x, at.y)
  expect(await band.getAttribute('aria-label')).toBe('Band 1: 420 Hz, -4.5 dB, Q 2.40')
  expect(await band.getAttribute('aria-pressed')).toBe('true')
  const calls = await asked(page)
  // How many changes lie between is left open; the start, the last change and the end are what
  // count.
  expect([calls[0], calls.at(-2), calls.at(-1)]).toEqual([
    ['start', '1'],
    ['change', '1', { gain: -4.5 }],
    ['end', '1'],
  ])

  // Selecting a band must not change the order in which Tab goes through them.
  await page.keyboard.press('Tab')
  await page.keyboard.press('Tab')
  await page.keyboard.press('ArrowUp')
  await page.keyboard.press('Control+0')
  await page.keyboard.type('10')
  // The arrow key, the shortcut and the digits together leave a single commit, and it is on band
  // 3, two Tabs on from band 1.
  expect(await asked(page)).toEqual([['commit', '3', { gain: 2.5 }]])
})

test('two quick taps flatten a band, and the wheel over it turns Q and not the page', async () => {
  const page = await gallery.show({ family: 'EqGraph' })
  const band = handle(page, 'Band 2').first()
  const at = await middleOf(band)
  await page.mouse.move(at.x, at.y)
  // In one go: a busy computer would make them too slow.
  await Promise.all([page.mouse.down(), page.mouse.up(), page.mouse.down(), page.mouse.up()])
  expect(await asked(page)).toEqual([['commit', '2', { gain: 0 }]])
  // Gain 0 has moved the handle, so its place is measured again before the wheel turns over it.
  const flat = await middleOf(band)
  await page.mouse.move(flat.x, flat.y)
  await page.mouse.wheel(0, -100)
  await expect.poll(() => asked(page)).toEqual([['commit', '2', { q: 1.08 }]])
  expect(await page.evaluate(() => scrollY)).toBe(0)

  // Whoever may not change the EQ can still look at its bands.
  const locked = handle(page.locator('article').filter({ hasText: 'Disabled' }), 'Band 1')
  // Forced, so that Playwright does not wait for a disabled control.
  await locked.click({ force: true })
  expect(await locked.getAttribute('aria-pressed')).toBe('true')
  expect(await asked(page)).toEqual([])
})

test.each([
  { where: 'on it and beside it', first: { x: 0, y: 0 }, second: { x: 0, y: 60 } },
  { where: 'beside it and on it', first: { x: 0, y: 60 }, second: { x: 0, y: 0 } },
  { where: 'left and right of it', first: { x: -40, y: 0 }, second: { x: 40, y: 0 } },
  { where: 'close together on it', first: { x: -17, y: 0 }, second: { x: 17, y: 0 } },
])('two fingers, $where, widen a band, and move it nowhere', async ({ first, second }) => {
  const page = await gallery.show({ family: 'EqGraph', story: 'Voice' }, { hasTouch: true })
  const at = await middleOf(handle(page, 'Band 2'))
  const screen = await page.context().newCDPSession(page)
  /** On the line through both, in spans from the first to the second. */
  const finger = (id: number, spans: number) => ({
    id,
    x: at.x + first.x + spans * (second.x - first.x),
    y: at.y + first.y + spans * (second.y - first.y),
  })
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...touchPoints: ReturnType<typeof finger>[]) =>
    screen.send('Input.dispatchTouchEvent', { type, touchPoints })
  await touch('touchStart', finger(0, 0))
  await touch('touchStart', finger(0, 0), finger(1, 1))
  await touch('touchMove', finger(0, 0), finger(1, 2))
  // The gap is now 1.5 times the first one, after 2 times in the step before. Q goes by the
  // inverse: 1 / 2 is 0.5, and 1 / 1.5 is 0.67. The midpoint shifts too, which must add no gain or
  // frequency.
  await touch('touchMove', finger(0, 0.5), finger(1, 2))
  // Nobody lifts both at once.
  await touch('touchEnd', finger(0, 0.5))
  // The finger that is left moves alone, which must give no further change.
  await touch('touchMove', finger(1, 1))
  await touch('touchEnd')
  expect(await asked(page)).toEqual([
    ['start', '2'],
    ['change', '2', { q: 0.5 }],
    ['change', '2', { q: 0.67 }],
    ['end', '2'],
  ])
})

test('a band is let go when its graph is taken away', async () => {
  const page = await gallery.show({ family: 'EqGraph', story: 'Leaving' })
  const at = await middleOf(handle(page, 'Band 2'))
  await page.mouse.move(at.x, at.y)
  await page.mouse.down()
  await page.mouse.move(at.x, at.y - 10)
  expect((await asked(page))[0]).toEqual(['start', '2'])
  // Sent as an event, because the mouse is still held down on the band.
  await page.getByRole('button', { name: 'Away' }).dispatchEvent('click')
  await expect.poll(() => asked(page)).toEqual([['end', '2']])
})
