/*
 * Opens stories of the gallery that show the parameter panels of device models, and works them by
 * role and accessible name, as a hand at the screen would. Each test loads its own page, acts on
 * it and then compares what the controls show with the key and value pairs that written(page)
 * returns. Those lists are compared whole and in order, so a write too many fails a test just as a
 * missing one does.
 */
import { expect, test } from 'vitest'
import { gallery, written } from '../gallery/gallery'

test('a number that takes certain values only is chosen as a number, and what nobody knows is not offered', async () => {
  const page = await gallery.show({ family: 'ModelParams', story: 'Kinds' })
  const ratio = page.getByRole('combobox', { name: 'Ratio' })
  expect(await ratio.textContent()).toBe('3.5')
  await ratio.click()
  // A name matches as a part of the text unless it is exact, so a plain "20" could also hit a
  // longer number, and a click on several matches throws.
  await page.getByRole('option', { name: '20', exact: true }).click()
  await page.getByRole('button', { name: 'LOAD' }).click()
  // The choice arrives as the number 20, not as the text "20" that the option shows: toEqual tells
  // the two apart.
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
  // The press lands 150 px below the top of the slider and the release 43 px higher, at 107 px.
  // Only the way between the two may count, since the press itself must not make the band jump to
  // the pointer.
  await page.mouse.move((box?.x ?? 0) + 9, (box?.y ?? 0) + 150)
  await page.mouse.down()
  await page.mouse.move((box?.x ?? 0) + 9, (box?.y ?? 0) + 150 - 43)
  await page.mouse.up()
  expect(await band.getAttribute('aria-valuetext')).toBe('+12.0 dB')
  // The outer list holds the calls, the next one the arguments of a call, the innermost the keys.
  // So the whole drag ends in a single endTouch with one key.
  expect(await page.evaluate(() => window.gallery.computer.calls('params.endTouch'))).toEqual([[['fx.1/param.125']]])
})

test('a front panel reads and switches as the device does', async () => {
  const page = await gallery.show({ family: 'FacePanel', story: 'E88' })
  const panel = page.getByRole('group', { name: 'Even 88-Formant EQ controls' })
  expect(await panel.getByRole('slider', { name: 'Freq' }).first().getAttribute('aria-valuetext')).toBe('≈ 200 Hz')
  // Reads every key of that name at once, in document order. The panel has two of each, hence the
  // pairs below, and ariaPressed is a text, not a boolean.
  const pressed = (name: string) =>
    panel.getByRole('button', { name }).evaluateAll((keys) => keys.map((key) => key.ariaPressed))
  expect([await pressed('Shelf'), await pressed('Hi-Q')]).toEqual([
    ['false', 'false'],
    ['false', 'true'],
  ])
  // The first press turns the band to SHELV, the second back to BELL, so the key has to follow its
  // own last change.
  for (let press = 0; press < 2; press++) await panel.getByRole('button', { name: 'Shelf' }).first().click()
  expect(await written(page)).toEqual([
    { key: 'ch.10/eq.param.lt', value: 'SHELV' },
    { key: 'ch.10/eq.param.lt', value: 'BELL' },
  ])
})

test('a panel spreads its controls sideways while there is room, and none is ever cut off', async () => {
  const page = await gallery.show({ family: 'FacePanel', story: 'Gate' })
  // Counts the rows at a given width: cells with the same top edge share a row, and the set keeps
  // each top once.
  const rowsAt = async (width: number) => {
    await page.locator('#room').evaluate((room, px) => room.style.setProperty('width', `${px}px`), width)
    await page.waitForTimeout(100)
    const boxes = await page.locator('#gate-model-params [data-kind]').evaluateAll((cells) =>
      cells.map((cell) => {
        // Rounded, so that a fraction of a pixel between two cells doesn't count as another row.
        const { top, right } = cell.getBoundingClientRect()
        return { top: Math.round(top), right }
      }),
    )
    const inner = await page.locator('#gate-model-params').evaluate((panel) => panel.getBoundingClientRect().right)
    // With no cells at all the maximum is -Infinity and this passes, but the row count is then 0
    // and the last comparison fails.
    expect(Math.max(...boxes.map(({ right }) => right))).toBeLessThan(inner)
    return new Set(boxes.map(({ top }) => top)).size
  }
  expect([await rowsAt(1060), await rowsAt(400)]).toEqual([1, 2])
})

test('a section that is switched out says so, and comes in at a press', async () => {
  const page = await gallery.show({ family: 'FacePanel', story: 'SwitchedOut' })
  const knob = page.getByRole('slider', { name: 'Depth' })
  // Opacity isn't inherited, so the knob would report its own value. The nearest element with an
  // inline opacity is the one that dims it.
  const shade = () =>
    knob.evaluate((element) => getComputedStyle(element.closest('[style*=opacity]') ?? element).opacity)
  expect(await shade()).toBe('0.5')
  await page.getByRole('button', { name: 'Modulation on' }).click()
  await expect.poll(shade).toBe('1')
  expect(await written(page)).toEqual([{ key: 'fx.4/param.on', value: 1 }])
})

test('another model is loaded after a yes, and its panel takes the place of the old one', async () => {
  const page = await gallery.show({ family: 'FacePanel', story: 'Model' })
  const select = page.getByRole('combobox', { name: 'CH 12 gate model' })
  const choose = async (model: string) => {
    await select.click()
    await page.getByRole('option', { name: model }).click()
  }
  await choose('DBX 902 De-Esser')
  // This model is chosen without a question, and the empty list further down shows that it wrote
  // nothing either.
  expect(await page.getByRole('dialog').count()).toBe(0)
  await choose('Standard Gate/Expander')
  expect(await page.getByRole('dialog').textContent()).toContain('Load Standard Gate/Expander into the CH 12 gate?')
  expect(await written(page)).toEqual([])
  await page.getByRole('button', { name: 'Change model' }).click()
  expect(await written(page)).toEqual([{ key: 'ch.12/gate.model', value: 'GATE' }])

  // Takes away the descriptors that the panel is built from. count() doesn't wait, so the panel
  // must be gone as soon as this call has returned.
  await page.evaluate(() => window.gallery.useConsoleStore.getState().setDescriptors([]))
  expect(await page.locator('#gate-model-params').count()).toBe(0)
})
