/*
 * Drives the layout designer in a browser page and checks both what it shows and what it asks the
 * computer behind it to store. The page carries a global `computer` that records calls, lets a
 * test replace answers and emits events as if another window had acted. Most tests start from a
 * fresh layout named “Stage”, edit it through accessible names, mouse and keys, and then read the
 * result back from the status line or from the last recorded `profiles.save`. That record is read
 * once without retrying, so a test first waits for something on the page that shows the save is
 * through.
 */
import type { BrowserContextOptions, Page } from 'playwright-core'
import { expect, test } from 'vitest'
import type { LayoutDocument, Rect } from '../../src/shared/schemas/layout'
import { button, middleOf } from '../hands'
import { windows } from '../window/windows'

const widget = (page: Page, name: string) => page.getByRole('option', { name, exact: true })
/**
 * A label can match elements other than inputs, so the second locator narrows the match to the
 * input itself.
 */
const field = (page: Page, name: string) => page.getByLabel(name, { exact: true }).and(page.locator('input'))
const canvas = (page: Page) => page.getByRole('listbox', { name: /^Canvas/ })

/** What has been saved last. */
const saved = (page: Page): Promise<LayoutDocument[]> =>
  page.evaluate(() => computer.calls('profiles.save').at(-1)?.[0].layouts ?? [])

/** Of all layouts of the profile: the computer isn't sent again what it has. */
const savedIds = (page: Page) => page.evaluate(() => computer.calls('profiles.save').at(-1)?.[0].known?.layoutIds)

/** Another window has saved the profile, or switched to another one. */
const elsewhere = (page: Page, layouts: LayoutDocument[], other: { id?: string; name?: string } = {}) =>
  page.evaluate(
    async ([all, changes]) => {
      const active = await computer.api.profiles.getActive()
      // The order of the spreads matters: `changes` overrides the id or name of the active
      // profile, and the given layouts replace its own. If the active profile can't be read, no
      // event goes out.
      if (active.ok) computer.emit('profiles.onChanged', { ...active.value, ...changes, layouts: all })
    },
    [layouts, other] as const,
  )

/**
 * Expects the name form to be open already. Waiting for the canvas means that the next step finds
 * the editor there.
 */
async function newLayout(page: Page, name: string) {
  await page.getByLabel('Layout name').fill(name)
  await button(page, 'Create').click()
  await canvas(page).waitFor()
}

/**
 * Creating a layout saves it at once, so `saved` gives “Stage” right after this returns, before
 * any edit. Several tests take their starting layouts that way.
 */
async function openNewLayout(options?: BrowserContextOptions) {
  const page = await windows.open('/designer', options)
  await button(page, 'Create layout').click()
  await newLayout(page, 'Stage')
  return page
}

/** In cells, as the status line tells it of the one that is selected. */
async function place(page: Page): Promise<Rect> {
  // The first entry of the match is the whole text and is skipped: “x 13 y 4 · 5×3” gives 13, 4, 5
  // and 3. With nothing selected there is no match, and the defaults of -1 make the comparison
  // fail with readable numbers instead of throwing.
  const [, ...numbers] = /x (\d+) y (\d+) · (\d+)×(\d+)/.exec(await page.locator('main').innerText()) ?? []
  const [x = -1, y = -1, w = -1, h = -1] = numbers.map(Number)
  return { x, y, w, h }
}

/** Drags by whole cells from the middle of what bears the name. */
async function drag(page: Page, from: { x: number; y: number }, dx: number, dy: number) {
  const sheet = await canvas(page).boundingBox()
  // The canvas is 48 cells wide and the same size serves for the height. At a width of 960 pixels
  // a cell is 20, so a `dx` of 10 moves the mouse by 200. Without a box the size is 0 and the drag
  // goes nowhere.
  const cell = (sheet?.width ?? 0) / 48
  await page.mouse.move(from.x, from.y)
  await page.mouse.down()
  // Intermediate moves let the page see a drag under way and not a single jump.
  await page.mouse.move(from.x + dx * cell, from.y + dy * cell, { steps: 4 })
  await page.mouse.up()
}

test('a surface is built by clicks, drags and keys, and each edit can be taken back', async () => {
  const page = await openNewLayout()
  await button(page, 'Add Fader').click()
  await button(page, 'Add Mute').click()
  // Mute was added last and is therefore the one selected; it lands beside the fader, not on top
  // of it.
  expect(await place(page)).toEqual({ x: 3, y: 0, w: 3, h: 2 })

  await drag(page, await middleOf(widget(page, 'Mute: ch.1')), 10, 4)
  expect(await place(page)).toEqual({ x: 13, y: 4, w: 3, h: 2 })
  // The south-east handle leaves the origin alone: 3×2 grows by 2 and 1 to 5×3.
  await drag(page, await middleOf(button(page, 'Resize se')), 2, 1)
  expect(await place(page)).toEqual({ x: 13, y: 4, w: 5, h: 3 })
  // Between them the two keys take x from 13 to 17 and the width from 5 to 4, so one moves and the
  // other resizes.
  await page.keyboard.press('Shift+ArrowRight')
  await page.keyboard.press('Alt+ArrowLeft')
  expect(await place(page)).toEqual({ x: 17, y: 4, w: 4, h: 3 })
  // Four edits followed the two additions: a drag, a resize and two key presses. Four steps back
  // must therefore end where Mute was first put, with both widgets still there. The click selects
  // Mute again, because `place` can only read what is selected.
  for (let step = 0; step < 4; step++) await page.keyboard.press('Control+z')
  await widget(page, 'Mute: ch.1').click()
  expect(await place(page)).toEqual({ x: 3, y: 0, w: 3, h: 2 })

  // A box around both, which then move as one and keep their places to each other at the edge.
  const sheet = await canvas(page).boundingBox()
  // Starts on an empty spot below the widgets and pulls towards the top left corner, far enough to
  // reach past it.
  await drag(page, { x: (sheet?.x ?? 0) + 200, y: (sheet?.y ?? 0) + 300 }, -20, -40)
  await page.getByText('2 selected').waitFor()
  // The fader already stands at x 0, so nine cells to the left are refused for both. Only the
  // three cells down remain, and Mute ends at x 3, y 3 instead of sliding into the fader.
  await drag(page, await middleOf(widget(page, 'Mute: ch.1')), -9, 3)
  await widget(page, 'Mute: ch.1').click()
  expect(await place(page)).toMatchObject({ x: 3, y: 3 })

  await button(page, 'Save').click()
  await page.getByText('Saved “Stage”').waitFor()
  const [stage] = await saved(page)
  expect(stage?.pages[0]?.widgets.map(({ type, rect }) => [type, rect.x, rect.y])).toEqual([
    ['fader', 0, 3],
    ['muteButton', 3, 3],
  ])
  // Once nothing is left to save, the button changes its name and can't be pressed.
  expect(await button(page, 'Saved').isDisabled()).toBe(true)
})

test('a finger moves a small widget that is selected, and resizes it by its corner', async () => {
  const page = await openNewLayout({ hasTouch: true, isMobile: true })
  await button(page, 'Add Mute').click()
  // Playwright's own touchscreen only taps, so the drag is sent as raw touch events over the
  // DevTools protocol, which ties this test to Chromium.
  const finger = await page.context().newCDPSession(page)
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...touchPoints: { x: number; y: number }[]) =>
    finger.send('Input.dispatchTouchEvent', { type, touchPoints })
  const pull = async ({ x, y }: { x: number; y: number }) => {
    await touch('touchStart', { x, y })
    await touch('touchMove', { x: x + 90, y: y + 90 })
    // The end of a touch lists no points, since no finger is left on the glass.
    await touch('touchEnd')
  }
  await pull(await middleOf(widget(page, 'Mute: ch.1')))
  const moved = await place(page)
  expect(moved).toMatchObject({ w: 3, h: 2 })
  expect(moved.x).toBeGreaterThan(3)
  await pull(await middleOf(button(page, 'Resize se')))
  // Both pulls cover the same 90 pixels. Mute began at x 0, y 0, so its new place is also the
  // number of cells that distance is worth: moved to x 5, y 5, it would grow from 3×2 to 8×7.
  expect(await place(page)).toEqual({ ...moved, w: moved.w + moved.x, h: moved.h + moved.y })
})

test('what is dropped into a group belongs to it, and a locked group keeps everything in its place', async () => {
  const page = await openNewLayout()
  await button(page, 'Add Group').click()
  const group = await middleOf(widget(page, 'Group: Group'))
  const tile = await middleOf(button(page, 'Add Button'))
  // A click on the tile would add the widget by itself; pressing, moving and releasing over the
  // group drops it there instead.
  await page.mouse.move(tile.x, tile.y)
  await page.mouse.down()
  await page.mouse.move(group.x, group.y, { steps: 4 })
  await page.mouse.up()
  // The drop leaves the new widget selected, and its parent shows that it has joined the group.
  // Only then is its place worth reading.
  await page.getByRole('combobox', { name: 'Parent group' }).getByText('Group').waitFor()
  const dropped = await place(page)

  // Button lies in the middle of the group and would catch a click there, so the group is taken by
  // its corner.
  await widget(page, 'Group: Group').click({ position: { x: 4, y: 4 } })
  await field(page, 'X').fill('20')
  await field(page, 'X').press('Enter')
  await widget(page, 'Button: Button').click()
  const inside = await place(page)
  // The group stood at x 0, so typing 20 shifts its content by 20 too: a Button dropped at x 5
  // would now be at 25, with the rest unchanged.
  expect(inside).toEqual({ ...dropped, x: dropped.x + 20 })

  await widget(page, 'Group: Group').click({ position: { x: 4, y: 4 } })
  await button(page, 'Lock').click()
  await widget(page, 'Button: Button')
    .last()
    .click({ modifiers: ['Shift'] })
  // Pulls at the group after Button has been clicked with Shift as well. The place read afterwards
  // must equal the one taken before the lock.
  await drag(page, await middleOf(widget(page, 'Group: Group')), 5, 5)
  await widget(page, 'Button: Button').click()
  expect(await place(page)).toEqual(inside)
})

test('a text that is still being typed is saved with the rest, and typing moves no widget', async () => {
  const page = await openNewLayout()
  await button(page, 'Add Label').click()
  await field(page, 'Text').fill('Encore')
  // In a field the arrow belongs to the caret. Had it reached the canvas, the label would have
  // moved; the rect at 0, 0 below shows that it didn't.
  await field(page, 'Text').press('ArrowLeft')
  // Neither Enter nor a change of focus comes before the shortcut, so saving itself has to take
  // over the unfinished text.
  await field(page, 'Text').press('Control+s')
  await widget(page, 'Label: Encore').waitFor()
  const [stage] = await saved(page)
  expect(stage?.pages[0]?.widgets).toMatchObject([{ text: 'Encore', rect: { x: 0, y: 0 } }])

  await field(page, 'X').fill('500')
  await field(page, 'X').press('Enter')
  // A place beyond the canvas is pulled back to the last one that fits: 42 leaves 6 of the 48
  // columns for the label.
  expect(await field(page, 'X').inputValue()).toBe('42')
})

test('unsaved edits are asked about before they are left, and never kept for the next user', async () => {
  const page = await openNewLayout()
  const question = page.getByRole('dialog', { name: 'Unsaved changes' })
  await button(page, 'Add Text').click()
  await page.getByRole('link', { name: 'Mixer' }).click()
  // Cancel must leave the user in the designer with the edit intact.
  await button(page, 'Cancel').click()
  await widget(page, 'Text: Text').waitFor()

  await button(page, 'Run').click()
  await question.waitFor()
  // Enter gives the question's default answer, which saves and then goes on to the running layout.
  await page.keyboard.press('Enter')
  await page.waitForURL('**/#/layouts/**')
  expect((await saved(page))[0]?.pages[0]?.widgets).toHaveLength(1)

  await button(page, 'Edit').click()
  await button(page, 'Add Text').click()
  await page.getByRole('link', { name: 'Mixer' }).click()
  await button(page, 'Discard').click()
  await page.waitForURL('**/#/mixer')
  // `dispatchEvent` returns false when a listener prevents a cancelable event. True means that
  // nothing holds the page back any more, so the discarded edit no longer counts as unsaved.
  const mayClose = () => page.evaluate(() => dispatchEvent(new Event('beforeunload', { cancelable: true })))
  expect(await mayClose()).toBe(true)
})

test('edits outlive a page that is gone before they were saved', async () => {
  const page = await openNewLayout()
  // Taken before the edit, this is the layout without the fader. It is handed to the reloaded page
  // later, so the fader can only come from the kept edits.
  const layouts = await saved(page)
  await button(page, 'Add Fader').click()
  await page.reload()
  await button(page, 'Go on').waitFor()
  await elsewhere(page, layouts)
  // Found by attribute and not by role, because role queries skip what is hidden from assistive
  // technology, as a page behind an open question can be.
  await page.locator('[aria-label^=Canvas]').waitFor()
  await button(page, 'Go on').click()
  await widget(page, 'Fader: ch.1/fader').waitFor()
  await button(page, 'Save').click()
  await page.getByText('Saved “Stage”').waitFor()
  expect((await saved(page)).map(({ pages }) => pages[0]?.widgets.length)).toEqual([1])
})

test('two windows that edit one layout both keep what they saved', async () => {
  const page = await openNewLayout()
  const [stage] = await saved(page)
  const [first] = stage?.pages ?? []
  if (!stage || !first) throw new Error('no layout')
  // Same id but a later `updatedAt`: this is how a save from the other window looks.
  const theirs = { ...stage, updatedAt: stage.updatedAt + 5, pages: [{ ...first, name: 'Theirs' }] }
  // Without edits of its own this window follows.
  await elsewhere(page, [theirs])
  await page.getByRole('tab', { name: 'Theirs' }).waitFor()

  await button(page, 'Add Fader').click()
  // Built on the same page as before but renamed, so the name tells which version a saved layout
  // descends from.
  const newer = { ...theirs, updatedAt: theirs.updatedAt + 5, pages: [{ ...first, name: 'Newer' }] }
  await elsewhere(page, [newer])
  await button(page, 'Save').click()
  await page.getByText('“Stage” was changed in another window. Your version is saved as “Stage (2)”.').waitFor()
  const [own] = await saved(page)
  // The other window's layout is only named as known and keeps its id; the content sent is the
  // copy alone.
  expect(await savedIds(page)).toEqual([newer.id, own?.id])
  // The copy holds “Theirs”, the version this window was editing, plus its fader. Nothing of
  // “Newer” is mixed in.
  expect(own).toMatchObject({ name: 'Stage (2)', pages: [{ name: 'Theirs', widgets: [{ type: 'fader' }] }] })
  await widget(page, 'Fader: ch.1/fader').waitFor()

  await button(page, 'Add Fader').click()
  await widget(page, 'Fader: ch.2/fader').waitFor()
  await button(page, 'Save').click()
  await page.getByText('Saved “Stage (2)”').waitFor()
  // Editing goes on in the copy, so the second save updates “Stage (2)” and makes no third layout.
  expect((await saved(page)).map(({ name }) => name)).toEqual(['Stage (2)'])
})

test('edits are never saved into another profile that a window has switched to meanwhile', async () => {
  const page = await openNewLayout()
  const layouts = await saved(page)
  await button(page, 'Add Fader').click()
  await elsewhere(page, layouts, { id: 'festival', name: 'Festival' })
  await button(page, 'Save').click()
  await page.getByText('belong to another profile, and “Festival” is active now').waitFor()
  // Still the save from creating the layout: the refused one sent nothing.
  expect(await saved(page)).toEqual(layouts)
  // Without other fields the event carries the original profile again, and the edit that was held
  // back can now be saved.
  await elsewhere(page, layouts)
  await button(page, 'Save').click()
  await page.getByText('Saved “Stage”').waitFor()
  expect((await saved(page)).map(({ pages }) => pages[0]?.widgets.length)).toEqual([1])
})

test('a layout leaves as a file and comes back beside the one that is there; a broken file says what is wrong', async () => {
  const page = await openNewLayout()
  await button(page, 'Add Scene').click()
  await page.evaluate(() => {
    const full = { code: 'INTERNAL', message: 'The disk is full' } as const
    computer.answer({ app: { exportFile: async () => ({ ok: false, error: full }) } })
  })
  await button(page, 'Export layout to file').click()
  await page.getByText('Export failed: The disk is full').waitFor()
  await page.evaluate(() =>
    computer.answer({ app: { exportFile: async (name) => ({ ok: true, value: `/stick/${name}` }) } }),
  )
  await button(page, 'Export layout to file').click()
  await page.getByText('Exported to /stick/stage.cvlayout.json').waitFor()
  // The second argument is the file's content. It was exported before saving, so it includes the
  // unsaved Scene.
  const [, text = ''] = await page.evaluate(() => computer.calls('app.exportFile').at(-1) ?? [])
  await button(page, 'Save').click()
  await page.getByText('Saved “Stage”').waitFor()
  const [first] = await saved(page)

  const chooser = page.locator('input[type=file][accept*=json]')
  const exported = {
    name: 'stage.json',
    mimeType: 'application/json',
    buffer: Buffer.from(text),
  }
  await chooser.setInputFiles(exported)
  await page.getByText('Imported “Stage (2)”').waitFor()
  await widget(page, 'Scene: Scene').waitFor()
  const [second] = await saved(page)
  // The import gets an id of its own, so it can't overwrite the layout it was exported from, while
  // its pages stay equal.
  expect(second?.id).not.toBe(first?.id)
  expect(second?.pages).toEqual(first?.pages)

  // Valid JSON that is no layout: the dialog has to name the field at fault, and the last save
  // must still be the good import.
  await chooser.setInputFiles({ name: 'x.json', mimeType: 'application/json', buffer: Buffer.from('{"pages":[]}') })
  const dialog = page.getByRole('dialog', { name: 'Couldn’t import layout' })
  await dialog.getByText(/^schemaVersion: /).waitFor()
  await button(page, 'OK').click()
  expect(await saved(page)).toEqual([second])

  await button(page, 'Delete layout').click()
  await button(page, 'Delete').click()
  await page.getByText('Deleted “Stage (2)”').waitFor()
  expect(await savedIds(page)).toEqual([first?.id])
})

test('pictures of a kind and size that every screen can show go into the layout', async () => {
  const page = await openNewLayout()
  await button(page, 'Add Image').click()
  // The content is only zeros, so type and size alone decide here.
  const choose = (mimeType: string, bytes: number) =>
    page.locator('input[type=file][accept*=png]').setInputFiles({ name: 'logo', mimeType, buffer: Buffer.alloc(bytes) })
  await choose('image/bmp', 10)
  await page.getByText('Unsupported file type. Use PNG, JPEG, GIF, WebP or SVG.').waitFor()
  // 1,572,864 bytes, which the message rounds to 1.5 MB against a limit of 1 MB.
  await choose('image/png', 1.5 * 1024 * 1024)
  await page.getByText('Image is 1.5 MB; the limit is 1 MB. Please resize or compress it.').waitFor()
  await choose('image/jpeg', 10)
  await button(page, 'Replace image').waitFor()
  await button(page, 'Save').click()
  const [stage] = await saved(page)
  // The picture itself is embedded as a data URL, so the layout depends on no separate file.
  expect(stage?.pages[0]?.widgets).toMatchObject([{ assetId: expect.stringMatching(/^data:image\/jpeg;base64,/) }])
})
