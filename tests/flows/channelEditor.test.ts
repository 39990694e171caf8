/*
 * Works the channel editor of the running application against a simulated desk and reads the
 * results at the desk's own addresses. Hands on the page are mixed with surfaceSet, which changes
 * a value as somebody at the desk would. Many of the cases are about targets that move: the strip,
 * its input, an effect's place or a window changes while a gesture or a question is under way.
 * Writes take time to reach the desk, so they are polled for, and an absent write is checked after
 * something later has arrived.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { FULL_SCENE_SCOPE } from '../../src/shared/domain/scenes'
import type { CorvaneApi } from '../../src/shared/ipc/api'
import { openAtDesk, startDesk } from '../atDesk'
import { button, drag, middleOf, slider } from '../hands'

declare const corvane: CorvaneApi

async function openEditor(address: string) {
  const desk = await startDesk()
  const { app, page } = await openAtDesk(desk)
  await go(page, address)
  return { desk, app, page }
}

/**
 * Changes only the hash, so the page is not loaded anew and keeps its state, as it does when a
 * link is followed.
 */
const go = (page: Page, address: string) =>
  page.evaluate((hash) => {
    location.hash = hash
  }, address)
const tab = (page: Page, name: string) => page.getByRole('tab', { name, exact: true })

test('what is set on a tab arrives at the console, and the tabs follow it', async () => {
  const { desk, page } = await openEditor('/channel/ch.1?section=eq')
  // Returns a polling assertion, which has to be awaited together with its matcher.
  const at = (address: string) => expect.poll(() => desk.getValue(address))
  const tabs = () => page.getByRole('tab').allInnerTexts()

  await button(page, 'CH 1 EQ on').click()
  await at('/ch/1/eq/on').toBe(1)
  await page.getByRole('button', { name: /^Band 2:/ }).press('ArrowUp')
  await at('/ch/1/eq/2g').toBe(0.5)
  await page.getByRole('textbox', { name: 'Band 3 frequency' }).fill('2.5k')
  await page.keyboard.press('Enter')
  await at('/ch/1/eq/3f').toBe(2500)
  // Editing band 3 has also selected it. The next strip starts at band 1 again instead of taking
  // the selection over.
  await page.getByRole('group', { name: 'Band 3 controls' }).waitFor()
  await button(page, 'Next strip').click()
  await page.getByRole('group', { name: 'Band 1 controls' }).waitFor()
  await button(page, 'Previous strip').click()

  await tab(page, 'COMPRESSOR').click()
  const threshold = slider(page, 'Compressor threshold on the curve')
  // The start is read from the page, so that the check is about how far the drag moved it and not
  // about the model's default.
  const before = Number(await threshold.getAttribute('aria-valuenow'))
  await drag(threshold, { x: -60 })
  await at('/ch/1/dyn/thr').toBeLessThan(before - 3)
  // The end of the line pulled below the threshold: as flat as it gets.
  await drag(slider(page, 'Compressor ratio on the curve'), { y: 300 })
  await at('/ch/1/dyn/ratio').toBe(100)

  // The order of processing is changed at the desk, and the open page has to sort its tabs by it
  // without being reloaded.
  desk.surfaceSet('/ch/1/proc', 'IEGD')
  await expect
    .poll(tabs)
    .toEqual([...['CONFIG', 'PREAMP', 'INSERT 1', 'EQ', 'GATE', 'COMPRESSOR', 'INSERT 2', 'SENDS', 'ROUTING']])

  await tab(page, 'SENDS').click()
  await slider(page, 'CH 1 send to BUS 2 level').press('0')
  await at('/ch/1/send/2/lvl').toBe(0)
  await button(page, 'Next strip').click()
  await slider(page, 'CH 2 send to BUS 2 level').waitFor()
  await button(page, 'CH 2 mute').click()
  await at('/ch/2/mute').toBe(1)

  await go(page, '/channel/mtx.1')
  await expect.poll(tabs).toEqual(['CONFIG', 'EQ', 'COMPRESSOR', 'INSERT 1', 'INSERT 2'])
  // 400 is more than this delay allows, and the limit of 150 is written instead of the entry being
  // refused.
  await page.getByRole('textbox', { name: 'Delay (m)' }).fill('400')
  await page.keyboard.press('Enter')
  await at('/mtx/1/dly/dly').toBe(150)
  // There is no Enter here: going back right after typing must not lose the name.
  await page.getByRole('textbox', { name: 'MTX 1 name' }).fill('Foyer')
  await page.goBack()
  await at('/mtx/1/name').toBe('Foyer')
})

test('what a hand does to one strip ends with it when the other hand goes on to the next', async () => {
  const { desk, page } = await openEditor('/channel/ch.1?section=eq')
  // Playwright's own touchscreen only taps. Holding one finger while another one taps takes raw
  // touch events, in which the ids keep the two apart.
  const screen = await page.context().newCDPSession(page)
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...touchPoints: { x: number; y: number }[]) =>
    screen.send('Input.dispatchTouchEvent', { type, touchPoints })
  const held = { id: 0, ...(await middleOf(button(page, /^Band 2:/))) }
  const other = { id: 1, ...(await middleOf(button(page, 'Next strip'))) }
  await touch('touchStart', held)
  // A finger that doesn't rest first scrolls the page.
  await page.waitForTimeout(200)
  await touch('touchMove', { ...held, y: held.y - 30 })
  await touch('touchStart', { ...held, y: held.y - 30 }, other)
  await touch('touchEnd', other)
  await page.getByRole('textbox', { name: 'CH 2 name' }).waitFor()
  // The held finger goes 60 pixels further, but CH 2 is now under it. CH 1 keeps what the first 30
  // pixels gave, and CH 2 stays at 0.
  await touch('touchMove', { ...held, y: held.y - 90 })
  await touch('touchEnd')

  await tab(page, 'COMPRESSOR').click()
  await slider(page, 'Compressor threshold on the curve').focus()
  // The editor is on CH 2 now, and this press takes its threshold from −10 to −8. The key is not
  // released, so the second down on CH 3 is a repeat of the same press and must change nothing
  // there.
  await page.keyboard.down('ArrowRight')
  // Dispatched instead of clicked, so that neither the mouse nor a change of focus ends the press
  // of the key.
  await button(page, 'Next strip').dispatchEvent('click')
  await page.getByRole('textbox', { name: 'CH 3 name' }).waitFor()
  await page.keyboard.down('ArrowRight')

  // The mute is sent after everything else. Once it has arrived, stray writes have had their time,
  // and the values below can be read without polling.
  await button(page, 'CH 3 mute').click()
  await expect.poll(() => desk.getValue('/ch/3/mute')).toBe(1)
  const onDesk = (address: string) => [1, 2, 3].map((channel) => desk.getValue(`/ch/${channel}/${address}`))
  // With 0 digits, closeTo accepts anything less than 0.5 away, as the exact gain depends on the
  // pixels of the drag.
  expect(onDesk('eq/2g')).toEqual([expect.closeTo(3.4, 0), 0, 0])
  expect(onDesk('dyn/thr')).toEqual([-10, -8, -10])
})

test('an effect works on the strip that it was moved to last, and a scene brings it back there', async () => {
  const { desk, page } = await openEditor('/channel/ch.1?section=insert1')
  const slot = page.getByRole('combobox', { name: 'Effect slot' })
  const insert = (root: string) => [desk.getValue(`${root}/ins`), desk.getValue(`${root}/on`)]
  // What the desk itself says about where the effect works: [2, 0] is the pre insert of CH 2, and
  // a channel of 0 means nowhere. This can differ from the strips' own inserts, several of which
  // may name the same effect.
  const host = () => [desk.getValue('/fx/1/$a_chn'), desk.getValue('/fx/1/$a_pos')]
  const choose = async (effect: string) => {
    await slot.click()
    await page.getByRole('option', { name: effect, exact: true }).click()
  }
  desk.surfaceSet('/ch/2/preins/ins', 'FX1')
  desk.surfaceSet('/ch/2/preins/on', 1)

  // The option names the strip that has the effect now, and taking it from there needs a yes.
  // Moving it within CH 1 further down goes without one.
  await choose('FX 1 · Hall Reverb · on CH 2')
  await button(page, 'Move it here').click()
  await expect.poll(() => insert('/ch/1/preins')).toEqual(['FX1', 1])
  expect(insert('/ch/2/preins')).toEqual(['NONE', 0])
  // What is switched off stays so.
  await button(page, 'CH 1 pre insert on').click()
  await tab(page, 'INSERT 2').click()
  await choose('FX 1 · Hall Reverb')
  // The insert was switched off before the move, so it has to arrive switched off; an effect that
  // comes on by itself would be heard.
  await expect.poll(() => insert('/ch/1/postins')).toEqual(['FX1', 0])
  expect(insert('/ch/1/preins')).toEqual(['NONE', 0])

  // The console goes on naming it where a hand at the desk has taken it from.
  desk.surfaceSet('/ch/2/preins/ins', 'FX1')
  await page.getByText('No effect inserted.').waitFor()
  // Saved while CH 1 and CH 2 both name FX 1, but CH 2 is where it works. The recall has to give
  // it back to CH 2 and clear the leftover on CH 1, or the strip written last would win.
  const saved = await page.evaluate((scope) => corvane.scenes.save({ name: 'Song', scope }), FULL_SCENE_SCOPE)
  desk.surfaceSet('/ch/3/preins/ins', 'FX1')
  await page.evaluate((id) => corvane.scenes.recall({ id, confirmed: true }), saved.ok ? saved.value.id : '')
  await expect.poll(host).toEqual([2, 0])
  expect(insert('/ch/1/postins')[0]).toBe('NONE')

  // As a button of a layout does.
  await page.evaluate(() => corvane.params.set([{ key: 'ch.4/insert.pre.slot', value: 'FX1' }]))
  await expect.poll(() => insert('/ch/2/preins')).toEqual(['NONE', 0])
  expect(host()).toEqual([4, 0])

  // Taken out at the desk, it works nowhere, though CH 4 goes on naming it.
  desk.surfaceSet('/ch/3/preins/ins', 'FX1')
  // CH 3 takes the effect and lets it go again, so no strip has it. A scene saved now must not
  // hand it to CH 4 just because that strip still names it.
  desk.surfaceSet('/ch/3/preins/ins', 'NONE')
  const dry = await page.evaluate((scope) => corvane.scenes.save({ name: 'Dry', scope }), FULL_SCENE_SCOPE)
  await page.evaluate((id) => corvane.scenes.recall({ id, confirmed: true }), dry.ok ? dry.value.id : '')
  await expect.poll(() => insert('/ch/4/preins')[0]).toBe('NONE')
  expect(host()[0]).toBe(0)
})

test('a microphone that plays on another strip joins a pair only after a yes', async () => {
  const { desk, page } = await openEditor('/channel/ch.1?section=preamp')
  const modes = () => [1, 2].map((input) => desk.getValue(`/io/in/LCL/${input}/mode`))
  await button(page, 'Stereo').click()
  await page.getByText('LCL 2 feeds CH 2, which then plays both.').waitFor()
  // The question alone changes nothing: both inputs stay mono until Join is pressed, and then they
  // change together.
  expect(modes()).toEqual(['M', 'M'])
  await button(page, 'Join').click()
  await expect.poll(modes).toEqual(['ST', 'ST'])
})

test('a yes to phantom power and a pull on the gain never reach another microphone than the one they are for', async () => {
  const { desk, page } = await openEditor('/channel/ch.1?section=preamp')
  const phantom = button(page, 'CH 1 phantom power')
  await phantom.click()
  await page.getByRole('dialog').getByText('applied to LCL 1 (CH 1)').waitFor()
  // The question was asked about LCL 1, and CH 1 is patched to LCL 2 while it is open. The yes
  // then fits neither input, so both stay without phantom power.
  desk.surfaceSet('/ch/1/in/conn/in', 2)
  // Waits until the page knows of the new patch; otherwise the yes could come before it.
  await expect.poll(() => page.getByLabel('Source input').textContent()).toMatch(/^2\b/)
  await button(page, 'Turn on 48V').click()
  await page.getByText('CH 1 has been patched to another input').waitFor()
  expect([1, 2].map((input) => desk.getValue(`/io/in/LCL/${input}/vph`))).toEqual([0, 0])

  await phantom.click()
  await button(page, 'Turn on 48V').click()
  await expect.poll(() => desk.getValue('/io/in/LCL/2/vph')).toBe(1)
  // Switching it off needs no yes.
  await phantom.click()
  await expect.poll(() => desk.getValue('/io/in/LCL/2/vph')).toBe(0)

  const gains = () => [1, 2].map((input) => Number(desk.getValue(`/io/in/LCL/${input}/g`)))
  const [first, second = 0] = gains()
  const { x, y } = await middleOf(slider(page, 'Gain'))
  await page.mouse.move(x, y)
  await page.mouse.down()
  await page.mouse.move(x, y - 20)
  await expect.poll(() => gains()[1]).toBeGreaterThan(second)
  // The patch goes back to LCL 1 with the mouse still down. The next 40 pixels were meant for LCL
  // 2 and must not turn up another microphone.
  desk.surfaceSet('/ch/1/in/conn/in', 1)
  await expect.poll(() => page.getByLabel('Source input').textContent()).toMatch(/^1\b/)
  await page.mouse.move(x, y - 60)
  await page.mouse.up()
  // The trim is written after the pull. When it has arrived, a wrong gain would have arrived too,
  // so a single comparison is enough.
  await slider(page, 'Trim').press('ArrowUp')
  await expect.poll(() => desk.getValue('/ch/1/in/set/trim')).toBeGreaterThan(0)
  expect(gains()[0]).toBe(first)
})

test('a processor in a window of its own follows the selection, or stays where it is locked', async () => {
  const { app, page } = await openEditor('/channel/ch.1?section=dyn')
  await button(page, 'Open Compressor in its own window').click()
  // While it starts.
  await go(page, '/channel/ch.2')
  const panel = await app.window('#/panel/')
  // A new window has its page to load first, so whatever is awaited in it gets more time.
  panel.setDefaultTimeout(20_000)
  const isShown = (strip: string) =>
    expect.poll(() => panel.getByRole('combobox', { name: 'Channel' }).textContent()).toBe(strip)
  await isShown('CH 2')
  await go(page, '/channel/ch.3')
  await isShown('CH 3')

  await button(panel, 'Lock channel').click()
  await go(page, '/channel/bus.1?section=dyn')
  // The main window has to show BUS 1 before the lock means anything: checked earlier, the panel
  // would still be on CH 3 merely because nothing had changed yet.
  await page.getByRole('slider', { name: 'BUS 1 fader' }).waitFor()
  await isShown('CH 3')
  // Opening the compressor again reuses the locked window and moves its lock to BUS 1. The panel
  // says so, because its strip changes in spite of the lock.
  await button(page, 'Open Compressor in its own window').click()
  await isShown('BUS 1')
  await panel.getByText('Now locked to BUS 1, no longer to CH 3.').waitFor()
  expect(await button(panel, 'Unlock channel').getAttribute('aria-pressed')).toBe('true')

  await go(page, '/channel/ch.4')
  await page.getByRole('slider', { name: 'CH 4 fader' }).waitFor()
  await isShown('BUS 1')
  await button(panel, 'Unlock channel').click()
  // Unlocking goes straight to the strip selected by now, without waiting for the next change.
  await isShown('CH 4')
})

test('the analyser stays with an EQ in a window of its own when the same one closes in the main window', async () => {
  const moves: unknown[] = []
  // Records the writes to the analyser's source in order, so that a detour shows even when the
  // final value is right.
  const onWrite = (address: string, value: unknown) => address === '/cfg/rta/rtasrc' && moves.push(value)
  const { app, page } = await openAtDesk(await startDesk({ onWrite }))
  await go(page, '/channel/ch.2?section=eq')
  await button(page, 'CH 2 RTA overlay').click()
  await button(page, 'Open EQ in its own window').click()
  const panel = await app.window('#/panel/')
  await panel.locator('[aria-label="CH 2 RTA overlay"][aria-pressed=true]').waitFor()

  await tab(page, 'CONFIG').click()
  // The overlay in the main window moves the analyser to CH 2, closing that tab puts it back to 1,
  // and the other window, which still shows it, claims it for CH 2 again.
  await expect.poll(() => moves).toEqual([2, 1, 2])
  await button(panel, 'Lock channel').click()
  await go(page, '/channel/ch.3?section=eq')
  await expect.poll(() => moves).toEqual([2, 1, 2, 3])
  // The locked window still shows CH 2, so the analyser returns there and not to where it was at
  // the start.
  await go(page, '/mixer')
  await expect.poll(() => moves.at(-1)).toBe(2)

  // Whichever closes last gives it back to where the first one found it.
  await go(page, '/channel/ch.3?section=eq')
  await expect.poll(() => moves.at(-1)).toBe(3)
  await app.main(({ BrowserWindow }) => BrowserWindow.getAllWindows().at(-1)?.close())
  // The window has to be gone before the main one leaves the EQ, so that the main one is really
  // the last to close and has to restore the 1.
  await expect.poll(() => app.main(({ BrowserWindow }) => BrowserWindow.getAllWindows().length)).toBe(1)
  await go(page, '/mixer')
  await expect.poll(() => moves.at(-1)).toBe(1)
})

test('an address without an editor says why, and leads back', async () => {
  // Three addresses fail for different reasons: "ch.01" is not how a strip is written, "ch.99" is
  // well formed but more than this console has, and "dca.1" exists but has a page of another kind.
  const { page } = await openEditor('/channel/ch.01')
  await page.getByText('Unknown strip').waitFor()
  await go(page, '/channel/ch.99')
  await page.getByText('This console has no Channel 99.').waitFor()
  await go(page, '/channel/dca.1')
  await page.getByRole('link', { name: 'Open DCA page' }).waitFor()
  await page.getByRole('link', { name: 'Back to mixer' }).click()
  await expect.poll(() => page.evaluate(() => location.hash)).toBe('#/mixer')
})
