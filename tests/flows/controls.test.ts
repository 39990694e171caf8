/*
 * Handles the app's controls with mouse, touch, wheel and keys, each shown by `gallery.show` as a
 * story without the rest of the app. `slider` and `pointAt` find a control and put the pointer on
 * it, `held` gives the value that a parameter then has, and the log of the page's `computer` shows
 * what was sent. Where the result depends on timing, events go straight to the browser's debugging
 * protocol with timestamps of their own. Many fader tests begin with `openStrip`, where channel 1
 * stands at -20.37 dB.
 */
import type { Locator, Page } from 'playwright-core'
import { describe, expect, test } from 'vitest'
import { gallery, held } from '../gallery/gallery'
import { middleOf, slider } from '../hands'

// Sound engineers feel a control before they read a manual: this is what their hands would notice.

const asked = (page: Page) => page.evaluate(() => window.gallery.computer.log)

/** Puts the mouse on the middle of a control and gives that point. */
async function pointAt(page: Page, control: Locator) {
  const point = await middleOf(control)
  await page.mouse.move(point.x, point.y)
  return point
}

describe('a fader of the console', () => {
  const openStrip = async () => {
    const page = await gallery.show({ family: 'BoundControls', story: 'Strip' })
    const fader = slider(page, 'Fader')
    const { x, y } = await pointAt(page, fader)
    // At the starting level the cap lies 30 px below the middle of the fader. The taps that reset
    // it have to land there.
    const at = { x, y: y + 30 } // its cap
    await page.mouse.move(at.x, at.y)
    return { page, fader, at }
  }

  test('follows the hand, tells the console once a frame, and lets go', async () => {
    const { page, fader, at } = await openStrip()
    await page.mouse.down()
    // A hand that trembles sideways must not round the -20.37 dB that the console holds.
    await page.mouse.move(at.x + 9, at.y)
    // The held value is a 32-bit float, which differs slightly from the number -20.37. An
    // untouched value therefore compares with `Math.fround`, a moved one with a rounded tenth.
    expect(await held(page, 'ch.1/fader')).toBe(Math.fround(-20.37))

    await page.mouse.move(at.x + 400, at.y - 30, { steps: 5 })
    expect(await fader.getAttribute('aria-valuetext')).toBe('-12.4 dB')
    await page.mouse.up()
    // Moves back after the release. If the fader still followed, it would leave -12.4.
    await page.mouse.move(at.x, at.y)
    expect(await held(page, 'ch.1/fader')).toBe(-12.4)

    const calls = await asked(page)
    expect([calls[0], calls.at(-1)]).toEqual(['params.beginTouch', 'params.endTouch'])
    // `calls` gives a list of calls, each a list of arguments, and the argument is itself a list
    // of changes. Flattening twice leaves the changes.
    const sent = await page.evaluate(() => window.gallery.computer.calls('params.setFast').flat(2))
    expect(sent.at(-1)).toEqual({ key: 'ch.1/fader', value: -12.4 })

    await page.evaluate(() => window.gallery.useUiStore.getState().setFineMode(true))
    // The press lands where the cap was before the first pull, yet the value doesn't jump there.
    // The same 30 px now give 2 dB, from -12.4 to -10.4, instead of about 8.
    await page.mouse.down()
    await page.mouse.move(at.x, at.y - 30)
    expect(await held(page, 'ch.1/fader')).toBe(-10.4)
  })

  // The number at the end of each row is the level expected. With the defaults the second press
  // comes 40 ms after the first. In the third row it comes after 20 + 250 = 270 ms, so the two
  // single pixels count as moves and add up to -19.8 instead of a reset.
  test.each<[string, { upPx: number; holdMs?: number; restMs?: number; thenUpPx: number }, number]>([
    ['two quick taps reset it', { upPx: 0, thenUpPx: 0 }, 0],
    ['a double click that moves the mouse a little resets it, too', { upPx: 1, thenUpPx: 1 }, 0],
    ['two of the smallest corrections do not', { upPx: 1, restMs: 250, thenUpPx: 1 }, -19.8],
    ['nor does a quick second grab after a move', { upPx: 30, thenUpPx: 0 }, -12.4],
    ['nor one after a small correction', { upPx: 3, thenUpPx: 0 }, -19.6],
    ['nor one after a long, still hold', { upPx: 0, holdMs: 300, thenUpPx: 0 }, Math.fround(-20.37)],
    ['a quick second grab that pulls is a pull', { upPx: 0, thenUpPx: 30 }, -12.4],
  ])('%s', async (_, { upPx, holdMs = 20, restMs = 20, thenUpPx }, expected) => {
    const { page, at } = await openStrip()
    const screen = await page.context().newCDPSession(page)
    // The protocol counts in seconds. The browser takes these times for the events, however late
    // the messages arrive.
    const start = Date.now() / 1000
    // A busy computer would send them too late.
    const send = (type: 'mousePressed' | 'mouseMoved' | 'mouseReleased', ms: number, y: number) =>
      screen.send('Input.dispatchMouseEvent', {
        ...{ type, x: at.x, y, button: 'left', buttons: 1, clickCount: 1, timestamp: start + ms / 1000 },
      })
    // A still tap sends no move at all, as a real mouse wouldn't.
    const press = (ms: number, from: number, to: number) => [
      send('mousePressed', ms, from),
      ...(from === to ? [] : [send('mouseMoved', ms + 10, to)]),
      send('mouseReleased', ms + holdMs, to),
    ]
    const [first, second] = [at.y - upPx, at.y - upPx - thenUpPx]
    // The second press starts where the first let go. All events are sent without waiting for
    // replies and keep the order of sending.
    await Promise.all([...press(0, at.y, first), ...press(holdMs + restMs, first, second)])
    expect(await held(page, 'ch.1/fader')).toBe(expected)
  })

  // `asidePx` shifts the second touch down the screen, or up if negative. A finger may roll 3 px
  // and still tap, but 4 px is neither a tap nor enough to move the fader, and in fine mode 3 px
  // is already too much. Touches 100 ms apart count as trembling, and ones 40 px apart as two
  // fingers.
  test.each<[string, { upPx: number; everyMs: number; asidePx: number; isFine?: boolean }, number]>([
    ['taps of a thick finger, which rolls, reset it', { upPx: 3, everyMs: 150, asidePx: 2 }, 0],
    ['corrections that were too small to move it do not', { upPx: 4, everyMs: 150, asidePx: 2 }, Math.fround(-20.37)],
    ['smaller ones in fine mode do not', { upPx: 3, everyMs: 150, asidePx: 2, isFine: true }, Math.fround(-20.37)],
    ['touches of a trembling one do not', { upPx: 0, everyMs: 100, asidePx: 2 }, Math.fround(-20.37)],
    ['touches of two fingers do not', { upPx: 0, everyMs: 150, asidePx: -40 }, Math.fround(-20.37)],
  ])('two quick %s', async (_, { upPx, everyMs, asidePx, isFine = false }, expected) => {
    const page = await gallery.show({ family: 'BoundControls', story: 'Strip' }, { hasTouch: true })
    await page.evaluate((isOn) => window.gallery.useUiStore.getState().setFineMode(isOn), isFine)
    const { x, y } = await pointAt(page, slider(page, 'Fader'))
    const screen = await page.context().newCDPSession(page)
    const start = Date.now() / 1000
    const press = (atMs: number, down: { x: number; y: number }) => {
      // The protocol wants no touch points with `touchEnd`, so the rest parameter is left empty
      // there.
      const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', ms: number, ...touchPoints: (typeof down)[]) =>
        screen.send('Input.dispatchTouchEvent', { type, touchPoints, timestamp: start + (atMs + ms) / 1000 })
      return [
        touch('touchStart', 0, down),
        touch('touchMove', 10, { ...down, y: down.y - upPx }),
        touch('touchEnd', 20),
      ]
    }
    await Promise.all([...press(0, { x, y: y + 30 }), ...press(everyMs, { x, y: y + 30 + asidePx })])
    expect(await held(page, 'ch.1/fader')).toBe(expected)
  })

  test('two quick taps on another level leave it alone', async () => {
    const { page, at } = await openStrip()
    // This is 45 px above the cap, so the taps hit the track.
    await page.mouse.move(at.x, at.y - 45)
    await Promise.all([page.mouse.down(), page.mouse.up(), page.mouse.down(), page.mouse.up()])
    expect(await held(page, 'ch.1/fader')).toBe(Math.fround(-20.37))
  })

  test('goes on from where somebody else has moved it meanwhile', async () => {
    const { page, at } = await openStrip()
    await page.mouse.down()
    await page.mouse.move(at.x, at.y - 30)
    await page.evaluate(() => window.gallery.useConsoleStore.getState().apply([{ key: 'ch.1/fader', value: -40 }]))
    // One pixel further gives -39.5, half a decibel up from the -40 set by somebody else. Counting
    // from the start of the pull would throw the fader back to about -12 dB.
    await page.mouse.move(at.x, at.y - 31)
    expect(await held(page, 'ch.1/fader')).toBe(-39.5)
  })

  test('moves no faster when it is tiny', async () => {
    const page = await gallery.show({ family: 'Fader', story: 'Levels' })
    const tiny = slider(page, 'Vox fader').last()
    const { x, y } = await pointAt(page, tiny)
    await page.mouse.down()
    // If the travel shrank with the size of the fader, these 15 px would change the level far
    // more.
    await page.mouse.move(x, y - 15)
    expect(await tiny.getAttribute('aria-valuetext')).toBe('-1.0 dB')
  })

  test.each(['Bank', 'Away'])('lets go of the old channel when "%s" takes it from under the hand', async (button) => {
    const { page, at } = await openStrip()
    await page.mouse.down()
    await page.mouse.move(at.x, at.y - 30)
    // The event is dispatched directly because the mouse is busy holding the fader and must not
    // leave it.
    await page.getByRole('button', { name: button }).dispatchEvent('click')
    await page.mouse.move(at.x, at.y - 60)
    await page.mouse.up()

    // The touch ends once, for the old channel only. The further 30 px must reach neither channel:
    // the first stays at -12.4 and the second at its own -40.
    expect(await page.evaluate(() => window.gallery.computer.calls('params.endTouch'))).toEqual([[['ch.1/fader']]])
    expect(await held(page, 'ch.1/fader')).toBe(-12.4)
    expect(await held(page, 'ch.2/fader')).toBe(-40)
  })

  test('each finger moves its own fader, and a second one on a held fader nothing', async () => {
    const page = await gallery.show({ family: 'BoundControls', story: 'Strip' }, { hasTouch: true })
    const first = await pointAt(page, slider(page, 'Fader'))
    const second = await pointAt(page, slider(page, 'Silent'))
    const screen = await page.context().newCDPSession(page)
    const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...fingers: { x: number; y: number }[]) =>
      screen.send('Input.dispatchTouchEvent', { type, touchPoints: fingers.map((finger, id) => ({ ...finger, id })) })
    const up = ({ x, y }: { x: number; y: number }, px: number) => ({ x, y: y - px })

    await touch('touchStart', first)
    await touch('touchStart', first, second)
    await touch('touchStart', first, second, up(first, 80))
    await touch('touchMove', up(first, 30), up(second, 118), up(first, 80))
    // Only the third finger moves here, by 70 px on the first fader, which the first finger holds.
    // The level must stay at -12.4.
    await touch('touchMove', up(first, 30), up(second, 118), up(first, 10))
    await touch('touchEnd')
    expect(await held(page, 'ch.1/fader')).toBe(-12.4)
    expect(await held(page, 'ch.9/fader')).toBe(-10)
  })

  test('can be taken hold of again when the browser never told of the release', async () => {
    const { page, fader, at } = await openStrip()
    const lost = { pointerId: 77, pointerType: 'mouse', isPrimary: true, clientX: at.x, clientY: at.y + 50 }
    // No release ever follows for pointer 77. A fader that went on waiting for it would ignore the
    // real mouse, and one that counted from its press, 50 px lower, would end too high.
    await fader.dispatchEvent('pointerdown', lost)
    await page.mouse.down()
    await page.mouse.move(at.x, at.y - 30)
    expect(await held(page, 'ch.1/fader')).toBe(-12.4)
  })

  test('is not reset by the next grab after the tablet took the finger for a gesture of its own', async () => {
    const page = await gallery.show({ family: 'BoundControls', story: 'Strip' }, { hasTouch: true })
    const finger = await pointAt(page, slider(page, 'Fader'))
    const screen = await page.context().newCDPSession(page)
    const touch = (type: 'touchStart' | 'touchCancel', ...touchPoints: { x: number; y: number }[]) =>
      screen.send('Input.dispatchTouchEvent', { type, touchPoints })
    // The cancelled touch must not count as the first of two taps, although the next one follows
    // at once on the same spot.
    await Promise.all([touch('touchStart', finger), touch('touchCancel'), touch('touchStart', finger)])
    expect(await held(page, 'ch.1/fader')).toBe(Math.fround(-20.37))
  })

  test('obeys its keys, and leaves the window its own', async () => {
    const { page, fader } = await openStrip()
    await fader.focus()
    // With Control held, 0 belongs to the window and must not reset the fader as the plain key
    // does below.
    await page.keyboard.press('Control+0')
    expect(await held(page, 'ch.1/fader')).toBe(Math.fround(-20.37))
    await page.keyboard.press('Shift+ArrowUp')
    // The fine step of 0.1 from -20.37 gives -20.27, which is rounded to -20.3.
    expect(await held(page, 'ch.1/fader')).toBe(-20.3)
    await page.keyboard.press('0')
    expect(await held(page, 'ch.1/fader')).toBe(0)
    await page.keyboard.press('ArrowDown')
    // The zeros belong to a typed number here and must not send the fader to 0 as the single key
    // did.
    await page.keyboard.type('-100')
    expect(await held(page, 'ch.1/fader')).toBe(-1)
    await page.keyboard.press('Home')
    expect(await held(page, 'ch.1/fader')).toBe(10)
  })

  test('leaves the keys that scroll to the page after a press by hand', async () => {
    const { page, fader } = await openStrip()
    await fader.click()
    // After focus by keyboard, Home sends the fader to 10, as the test above shows. After a click
    // it must not.
    for (const key of ['Home', 'End', 'PageUp']) await page.keyboard.press(key)
    expect(await held(page, 'ch.1/fader')).toBe(Math.fround(-20.37))
  })
})

test('a mute does not flutter while Enter is held', async () => {
  const page = await gallery.show({ family: 'BoundControls', story: 'Strip' })
  await page.getByRole('button', { name: 'Vox mute' }).focus()
  // Without a release in between, each press after the first is a key repeat. Only the first may
  // toggle the mute.
  for (let repeat = 0; repeat < 4; repeat++) await page.keyboard.down('Enter')
  expect(await page.evaluate(() => window.gallery.computer.calls('params.set').length)).toBe(1)
})

test('a knob turns with the hand, and by the wheel without the row scrolling away under it', async () => {
  const page = await gallery.show({ family: 'Knob', story: 'KnobsInARow' })
  const row = page.getByTestId('row')
  const knob = slider(page, 'Pan 2')
  const at = await pointAt(page, knob)
  const value = async () => Number(await knob.getAttribute('aria-valuenow'))

  // As a pinch on a trackpad, which zooms.
  await knob.dispatchEvent('wheel', { deltaY: 120, ctrlKey: true })
  await page.mouse.wheel(0, 100)
  // `mouse.wheel` doesn't wait until the page has handled the event, so the value is polled.
  await expect.poll(value).toBe(-2)
  await page.mouse.down()
  await page.mouse.move(at.x, at.y - 20)
  await page.mouse.up()
  // The drag turns one unit per pixel, from -2 to 18, and the arrow key then adds 4.
  expect(await value()).toBe(18)
  await knob.press('ArrowRight')
  expect(await value()).toBe(22)
  expect(await row.evaluate((element) => element.scrollLeft)).toBe(0)

  // Beside the knob but still in the row, the same turn of the wheel scrolls the row sideways.
  await page.mouse.move(at.x, at.y + 100)
  await page.mouse.wheel(0, 100)
  await expect.poll(() => row.evaluate((element) => element.scrollLeft)).toBe(100)

  // The knobs that the row brings under the pointer are not meant.
  await knob.evaluate(async (element) => {
    const inRow = element.closest('[data-testid=row]')
    const turnOver = (place: Element | null) =>
      place?.dispatchEvent(new WheelEvent('wheel', { deltaY: 50, bubbles: true, cancelable: true }))
    // The listener has to be there before the wheel turns, or the scroll could pass unnoticed and
    // the wait would never end.
    const scrolled = new Promise((done) => inRow?.addEventListener('scroll', done, { once: true }))
    turnOver(inRow)
    await scrolled
    turnOver(element)
  })
  // The row stood at 100 and both turns of 50 scroll it, the second one too, although it hits the
  // knob. The knob keeps its 22.
  expect([await value(), await row.evaluate((element) => element.scrollLeft)]).toEqual([22, 200])

  // A swipe on a trackpad: where all is in sight its way counts, elsewhere it scrolls.
  const swipe = () =>
    knob.evaluate((element) => {
      for (let turn = 0; turn < 20; turn++) {
        element.dispatchEvent(new WheelEvent('wheel', { deltaY: -11, bubbles: true, cancelable: true }))
      }
    })
  // The pause ends the scrolling before it. Without it the swipe would count as more of the same
  // movement and show nothing about how a new one is judged.
  await page.waitForTimeout(400)
  await swipe()
  expect(await value()).toBe(22)
  await row.evaluate((element) => {
    element.style.overflow = 'visible'
  })
  await page.waitForTimeout(400)
  await swipe()
  // With nothing left to scroll, the swipe turns the knob. Its 20 small events together make 2,
  // not a step each.
  await expect.poll(value).toBe(24)
})

test('a handle on a drawing moves from where its value is, wherever it was grabbed', async () => {
  const page = await gallery.show({ family: 'DragHandle', story: 'Threshold' })
  const handle = slider(page, 'Threshold')
  const threshold = () => held(page, 'ch.1/dyn.threshold')
  // The value lies off the drawing, which is shown at twice its size; the dot stands pinned at the edge.
  await page.evaluate(() =>
    window.gallery.useConsoleStore.getState().apply([{ key: 'ch.1/dyn.threshold', value: -50 }]),
  )
  const at = await pointAt(page, handle)
  await page.mouse.move(at.x + 8, at.y + 8)
  await page.mouse.down()
  // Pressing 8 px beside the dot changes nothing yet. Taking the value from the pointer or from
  // the pinned dot would lose the -50.
  expect(await threshold()).toBe(-50)
  await page.mouse.move(at.x + 8, at.y - 12)
  // At twice the size, 20 px on the screen are 10 on the drawing, so -50 becomes -40.
  expect(await threshold()).toBe(-40)
  await page.mouse.up()

  // It keeps the focus, so that the keys work on from here.
  await page.keyboard.press('ArrowUp')
  expect(await threshold()).toBe(-38)
  await handle.dblclick()
  // A double click resets the handle, as it does a fader.
  expect(await threshold()).toBe(-12)
})

test('a strip joins a group at a press, and a musician only sees who belongs where', async () => {
  const page = await gallery.show({ family: 'BoundControls', story: 'Groups' })
  const groups = page.getByRole('group', { name: 'Mute group assignment' })
  expect(await page.getByRole('button', { name: 'DCA 1 (Band)' }).getAttribute('aria-pressed')).toBe('true')
  expect(await groups.getByRole('button').count()).toBe(8)
  await groups.getByRole('button', { name: 'Mute group 2' }).click()
  // Pressing a mute group touches no other tag: the DCA and the word "encore" are still there.
  expect(await held(page, 'ch.1/tags')).toBe('#D1,encore')

  await page.evaluate(() => window.gallery.useSessionStore.setState({ canWrite: () => false }))
  // Without the right to write, all eight buttons stay in sight but are disabled, so the
  // assignment can still be read.
  expect(await groups.getByRole('button', { disabled: true }).count()).toBe(8)
})

test('icons are found by name, and one that nobody knows stays until another is chosen', async () => {
  const page = await gallery.show({ family: 'BoundControls', story: 'Icons' })
  const source = page.getByRole('combobox', { name: 'Source icon' })
  expect(await source.inputValue()).toBe('177 · Unknown icon')
  await source.click()
  // Opening the list shows all icons. If it were filtered by the text already in the field, hardly
  // one would be left.
  expect(await page.getByRole('option').count()).toBeGreaterThan(100)
  await source.fill('CHOIR')
  await page.getByRole('option', { name: '112 · Choir' }).click()
  expect(await held(page, 'ch.2/icon')).toBe(112)
})

test('a question gets one answer: a button, Escape, or no when the next question comes', async () => {
  const page = await gallery.show({ family: 'Confirm' })
  const dialog = page.getByRole('dialog')
  const answers: string[] = []
  // Makes a function in the page that writes into the array of this test, so answers can be read
  // after the dialog is gone.
  await page.exposeFunction('note', (answer: string) => answers.push(answer))
  const ask = (title: string) =>
    page.evaluate((text) => {
      const { note } = window as unknown as { note(answer: string): void }
      // The promise is deliberately not returned. `evaluate` would otherwise wait for the answer,
      // and `ask` would not come back while the dialog is open.
      void window.gallery.confirm({ title: text, message: '' }).then((yes) => note(`${text}: ${yes}`))
    }, title)

  await ask('Recall')
  await ask('Delete')
  await expect.poll(() => answers).toEqual(['Recall: false'])
  expect(await dialog.textContent()).toContain('Delete')
  await page.keyboard.press('Escape')
  await expect.poll(() => answers).toEqual(['Recall: false', 'Delete: false'])
  expect(await dialog.count()).toBe(0)

  // The Enter key that opens a dialog, held a moment too long or pressed twice, must not answer it.
  await ask('Blank')
  await dialog.waitFor()
  const yes = dialog.getByRole('button', { name: 'Confirm' })
  // Clicks through the DOM because Playwright's own click would wait until the button is enabled.
  // If it is enabled already, nothing matches and no click is made.
  await page.evaluate(() => document.querySelector<HTMLElement>('[role=dialog] [aria-disabled=true]')?.click())
  await expect.poll(() => yes.isEnabled()).toBe(true)
  expect(answers.at(-1)).toBe('Delete: false')
  await page.keyboard.press('Enter')
  await expect.poll(() => answers.at(-1)).toBe('Blank: true')
  await page.getByRole('button', { name: 'Recall' }).focus()
  await page.keyboard.down('Enter')
  await dialog.waitFor()
  // The key was not released, so this is a repeat of the press that opened the dialog. It must
  // leave the dialog open.
  await page.keyboard.down('Enter')
  expect(await dialog.count()).toBe(1)
})
