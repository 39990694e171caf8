/*
 * Pulls the handles of drawn controls in the gallery and checks which parameter values the console
 * then holds. Distances are worked out from the scale of each drawing, so an expected value
 * follows from pixels, through units of the drawing, to dB, seconds or semitones. Mouse, finger
 * and arrow keys are all tried, and the last test takes the right to write away.
 */
import type { Page } from 'playwright-core'
import { describe, expect, test } from 'vitest'
import { gallery, held } from '../gallery/gallery'
import { drag, slider } from '../hands'

// Drawings that are controls: what is pulled on the picture is what the console gets.

const pull = (page: Page, handle: string, x: number, y: number) => drag(slider(page, handle), { x, y })

test('threshold, ratio and range are pulled on the curve itself', async () => {
  const page = await gallery.show({ family: 'TransferCurve', story: 'Dragged' })
  // 147 px are 60 dB on the compressor and 80 dB on the gate.
  await pull(page, 'Threshold', -24.5, 0)
  // 24.5 px to the left are 24.5 * 60 / 147 = 10 dB less, so the threshold came from -20.
  expect(await held(page, 'ch.3/dyn.threshold')).toBe(-30)
  await pull(page, 'Ratio', 0, -(2.5 * 147) / 60)
  expect(await held(page, 'ch.3/dyn.ratio')).toBe(3)
  // One press of the key is a step of 2 dB here, from -30 to -28.
  await page.getByRole('slider', { name: 'Threshold' }).press('ArrowRight')
  expect(await held(page, 'ch.3/dyn.threshold')).toBe(-28)

  // Its point lies 10 dB below the plot, and doesn't jump to the edge where its dot stands.
  await pull(page, 'Range', 0, -1)
  // A pixel is 80 / 147, about 0.54 dB. A handle that jumped to the edge first would be off by
  // some 10 dB instead.
  expect(await held(page, 'ch.3/gate.range')).toBe(39.5)
})

test('a finger pulls handles and draws across bands, and the page doesn’t scroll away with it', async () => {
  const page = await gallery.show({ family: 'FxVisual', story: 'GraphicEq' }, { hasTouch: true })
  const screen = await page.context().newCDPSession(page)
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...touchPoints: { x: number; y: number }[]) =>
    screen.send('Input.dispatchTouchEvent', { type, touchPoints })
  // Begins upPx above the middle of the handle. The steps are offsets from that start and not from
  // each other, so the last one alone says where the finger ends.
  const strokeFrom = async (band: string, upPx: number, steps: { x: number; y: number }[]) => {
    const box = await page
      .getByRole('slider', { name: `${band} Hz band handle`, exact: true })
      .first()
      .boundingBox()
    const from = { x: (box?.x ?? 0) + (box?.width ?? 0) / 2, y: (box?.y ?? 0) + (box?.height ?? 0) / 2 - upPx }
    await touch('touchStart', from)
    for (const { x, y } of steps) await touch('touchMove', { x: from.x + x, y: from.y + y })
    await touch('touchEnd')
  }
  // 61 units of the drawing are 15 dB.
  const drawing = await page.locator('svg').first().boundingBox()
  // The drawing is 640 units wide whatever its size on the page. At 640 px a dB is 61 / 15, about
  // 4.07 px.
  const pxForDb = ((61 / 15) * (drawing?.width ?? 0)) / 640
  await strokeFrom('1k', 0, [
    { x: 0, y: -2 * pxForDb },
    { x: 0, y: -4 * pxForDb },
    { x: 0, y: -6 * pxForDb },
  ])
  expect(await held(page, 'fx.9/param.1k')).toBe(6)
  // Starts 9 dB above the handle of 50 and only goes left, so the height of the finger is what the
  // bands on its way should take, down to the last one at 20.
  await strokeFrom('50', 9 * pxForDb, [
    { x: -10, y: 0 },
    { x: -30, y: 0 },
    { x: -200, y: 0 },
  ])
  expect(await held(page, 'fx.9/param.20')).toBe(9)
})

describe('the drawing of an effect', () => {
  const open = async (story: string) => {
    const page = await gallery.show({ family: 'FxVisual', story }, { viewport: { width: 664 + 32, height: 900 } })
    const svg = page.locator('svg').first()
    /** Pixels for a unit of the drawing. */
    const scale = ((await svg.boundingBox())?.width ?? 0) / 640
    // Tests multiply units by scale to get pixels. It is 0 if the drawing has no box, and then no
    // pull would move anything.
    return { page, svg, scale }
  }

  test('a delay is pulled by its echoes, and its axis stands still meanwhile', async () => {
    const { page, scale } = await open('Delays')
    const time = page.getByRole('slider', { name: 'Delay time handle' }).first()
    const at = await time.boundingBox()
    if (!at) throw new Error('No handle for the time')
    // Taken 6 px beside its middle on purpose: a handle that snapped to the pointer would change
    // the time at once.
    const [x, y] = [at.x + at.width / 2 + 6, at.y + at.height / 2]
    await page.mouse.move(x, y)
    await page.mouse.down()
    // Straight down, so that the drag is under way while the time must still be 300.
    await page.mouse.move(x, y + 3)
    expect(await held(page, 'fx.3/param.time')).toBe(300)
    // 1.65 s are 584 units wide, and stay so while the delay gets longer.
    for (const seconds of [0.05, 0.1, 0.2]) await page.mouse.move(x + ((seconds * 584) / 1.65) * scale, y)
    // The offsets count from x and don't add up: 300 ms and the last 0.2 s make 500. Had the axis
    // been rescaled on the way, the same pixels would have meant another time.
    expect(await held(page, 'fx.3/param.time')).toBe(500)
    await page.mouse.up()
    await page.getByText('500 ms · 5 echoes').waitFor()

    // Its time is only a knob's position, drawn as if 10 were a second: 4 echoes after 0.6 reach 2.7 s.
    const knob = page.getByRole('slider', { name: 'Delay time handle' }).nth(1)
    expect(await knob.getAttribute('aria-valuetext')).toBe('time 6')
    await knob.press('Shift+ArrowRight')
    // With Shift the step is 0.01.
    expect(await held(page, 'fx.4/param.time')).toBe(6.01)
  })

  test('one stroke across a graphic EQ sets every band that it passes, and no other', async () => {
    const { page, svg, scale } = await open('GraphicEq')
    const box = await svg.boundingBox()
    if (!box) throw new Error('No drawing of the EQ')
    // Turns a frequency and a level into a point on the page. 20 Hz to 20 kHz are three decades
    // over 584 units from 44 on, and 0 dB lies at 75. So 200 Hz at 9 dB is 44 + 584 / 3 = 238.7
    // across and 75 - 36.6 = 38.4 down.
    const at = (hz: number, db: number) =>
      [box.x + (44 + (Math.log10(hz / 20) / 3) * 584) * scale, box.y + (75 - (db / 15) * 61) * scale] as const
    const bands = () =>
      page.evaluate(() => {
        const { values } = window.gallery.useConsoleStore.getState()
        // 160 and 500 lie just outside the stroke, and show that it doesn't spill over its ends.
        return ['160', '200', '250', '315', '400', '500'].map((band) => values[`fx.9/param.${band}`])
      })
    const before = await bands()

    await page.mouse.move(...at(200, 9))
    await page.mouse.down()
    // Two units sideways are too little to set a band, although the pointer is already at 9 dB.
    await page.mouse.move(at(200, 9)[0] + 2 * scale, at(200, 9)[1])
    expect(await bands()).toEqual(before)
    // However fast the hand starts.
    await page.mouse.move(...at(400, 9))
    // 250 and 315 had no event of their own: the way between two pointer positions has to be
    // filled in.
    expect(await bands()).toEqual([0, 9, 9, 9, 9, -4])
    // 40 dB is far above the scale and ends at its limit of 15. The way back begins at 400, so
    // that band goes up as well.
    await page.mouse.move(...at(315, 40))
    await page.mouse.up()
    expect(await bands()).toEqual([0, 9, 9, 15, 15, -4])
    const [began, ended] = await page.evaluate(() =>
      (['params.beginTouch', 'params.endTouch'] as const).map((call) => window.gallery.computer.calls(call)),
    )
    // One call at each end, with all 31 keys in it: the stroke takes hold of the whole EQ once,
    // not of band after band.
    expect([began, ended].map((calls) => calls?.map(([keys]) => keys.length))).toEqual([[31], [31]])

    await page.getByRole('slider', { name: '315 Hz band handle' }).dblclick()
    expect((await bands())[3]).toBe(0)
    await page.getByRole('button', { name: 'Flatten all' }).first().click()
    await page.getByRole('dialog').getByRole('button', { name: 'Flatten all' }).click()
    await expect.poll(bands).toEqual([0, 0, 0, 0, 0, 0])
  })

  test('a voice is shifted by whole semitones, and a key turns its note off and on', async () => {
    const { page, scale } = await open('Pitch')
    await pull(page, 'Voice 2 pitch handle', ((-2.2 * 584) / 24) * scale, 0)
    // 24 semitones are 584 units. The pull of 2.2 ends on a whole number, and the cents stay at 50
    // instead of taking up the remaining 0.2.
    expect(await held(page, 'fx.7/param.semi2')).toBe(-7)
    expect(await held(page, 'fx.7/param.cent2')).toBe(50)

    await page.getByRole('button', { name: 'D on' }).click()
    expect(await held(page, 'fx.8/param.sw_d')).toBe(1)
    await page.getByRole('button', { name: 'D♭ off' }).press('Enter')
    expect(await held(page, 'fx.8/param.sw_db')).toBe(0)
  })

  test('whoever may not change effects sees a picture', async () => {
    const { page } = await open('Reverbs')
    expect(await page.getByRole('slider').count()).toBe(8)
    // Swapped while the page stands open, so the handles have to go without a reload.
    await page.evaluate(() => window.gallery.useSessionStore.setState({ canWrite: () => false }))
    expect(await page.getByRole('slider').count()).toBe(0)
    expect(await page.getByRole('img', { name: 'Reverb decay' }).count()).toBe(1)
  })
})
