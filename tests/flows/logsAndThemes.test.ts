/*
 * Tests three pages through the in-page object computer, which plays the rest of the app: emit
 * pushes an event to the page, answer sets what a request returns, and calls lists the requests
 * made. A test opens its page, feeds it, and compares what is shown with what was asked for.
 */
import { expect, test } from 'vitest'
import { LIGHT_THEME } from '../../src/shared/defaults/themes'
import type { LogEntry } from '../../src/shared/domain/logs'
import { windows } from '../window/windows'

test('the log stands still while it is paused, and older entries undo a cleared view', async () => {
  const page = await windows.open('/logs')
  const press = (name: string) => page.getByRole('button', { name, exact: true }).click()
  const entry = (seq: number, message: string): LogEntry => {
    return { seq, ts: 0, level: 'info', category: 'scene', message }
  }
  const log = (seq: number, message: string) =>
    page.evaluate((next) => computer.emit('logs.onEntry', next), entry(seq, message))
  const shown = () => page.getByRole('log').innerText()

  await log(11, 'Recalled')
  await page.getByText('Recalled').waitFor()
  await press('Pause')
  await log(12, 'Renamed')
  // The count covers entry 12, which came during the pause and is not drawn until this press.
  await press('Resume (1 new)')
  await page.getByText('Renamed').waitFor()
  await press('Clear view')
  expect(await shown()).toContain('No entries match the current filters.')

  await page.evaluate(
    (older) => computer.answer({ logs: { query: async () => ({ ok: true, value: older }) } }),
    [entry(10, 'Started'), entry(11, 'Recalled')],
  )
  // The reply holds 10 and 11 but not 12, so Renamed can come back only from what the page kept
  // through the clearing. The pattern needs its s flag to reach across line breaks between the
  // entries.
  await press('Load older')
  await expect.poll(shown).toMatch(/Started.*Recalled.*Renamed/s)
  expect(await page.evaluate(() => computer.calls('logs.query').at(-1))).toEqual([{ limit: 1002 }])
})

test('a theme is copied, edited, used at once, and joins the others from its file', async () => {
  const page = await windows.open('/settings?tab=themes')
  const field = (name: string) => page.getByRole('textbox', { name, exact: true })
  const save = page.getByRole('button', { name: 'Save theme' })
  // Two clicks in a row must make one copy, hence one save.
  await page.getByRole('button', { name: 'Duplicate Dark to edit' }).dblclick()
  expect(await page.evaluate(() => computer.calls('profiles.save').length)).toBe(1)
  await field('Theme name').fill('light')
  await page.getByText('Another theme has this name').waitFor()
  await field('Theme name').fill('Festival')
  await field('Text').fill('white')
  // A colour by name is refused in this field. The hex form below is taken, and ffddaa reads back
  // as 255, 221, 170.
  expect(await save.isDisabled()).toBe(true)
  await field('Text').fill('#ffddaa')
  await save.click()
  await page.getByRole('radio', { name: 'Use Festival' }).check()
  await expect.poll(() => page.evaluate(() => getComputedStyle(document.body).color)).toBe('rgb(255, 221, 170)')

  const theme = await page.evaluate(() => computer.calls('profiles.save').at(-1)?.[0].themes.at(-1))
  // The original is still in the list, so the import has to take another name.
  await page.locator('input[type=file]').setInputFiles({
    name: 'festival.json',
    mimeType: 'application/json',
    buffer: Buffer.from(JSON.stringify(theme)),
  })
  await page.getByText('Imported theme “Festival 2”').waitFor()
})

test('a light theme may call its solo colour by name', async () => {
  const page = await windows.open('/monitor')
  await page.evaluate(async (light) => {
    const profile = await computer.api.profiles.getActive()
    if (!profile.ok) throw new Error(profile.error.message)
    const theme = { ...light, id: 'day', colors: { ...light.colors, solo: 'gold' } }
    computer.emit('profiles.onChanged', { ...profile.value, themes: [theme], activeThemeId: 'day' })
    const strips = { ch: 1, aux: 0, bus: 0, main: 1, mtx: 0, dca: 0 }
    const topology = { strips, fxSlots: 0, muteGroups: 0, sourceGroups: {} }
    const snapshot = { values: { 'ch.1/solo': true }, topology, fromCache: false }
    // Set before the connected state is sent, so a snapshot asked for on connecting finds its
    // answer.
    computer.answer({ params: { getSnapshot: async () => ({ ok: true, value: snapshot }) } })
    computer.emit('connection.onState', { status: 'connected', topology })
  }, LIGHT_THEME)
  await page.getByText('1 strip soloed').waitFor()
})
