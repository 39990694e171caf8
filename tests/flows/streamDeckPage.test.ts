/*
 * Drives the Stream Deck settings by themselves in the gallery, without an application or a
 * device. The gallery's computer records the calls the page makes, and the tests read the last
 * stored layout from there; statuses of the device are emitted the other way. Each test opens the
 * story anew, so calls counted in one don't show up in another. Keys and pages are numbered from
 * one on the screen and from zero in the calls and the layout: "Key 3" is index 2.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import type { StreamDeckConfig, StreamDeckStatus } from '../../src/shared/schemas/streamDeck'
import { gallery } from '../gallery/gallery'
import { button, choose } from '../hands'

const open = () => gallery.show({ family: 'StreamDeck', story: 'Small' })
const field = (page: Page, name: string) => page.getByRole('textbox', { name, exact: true })

/** The layout as it was stored last. */
const stored = (page: Page) =>
  page.evaluate(() => window.gallery.computer.calls('streamDeck.setConfig').at(-1)?.[0] as StreamDeckConfig)
/**
 * Gives undefined for an empty key and for a page that doesn't exist. It needs at least one stored
 * layout: before the first edit there is no call to read.
 */
const storedKey = async (page: Page, index: number, shown = 0) => (await stored(page)).pages[shown]?.keys[index]
const report = (page: Page, status: Partial<StreamDeckStatus>) =>
  page.evaluate((next) => {
    // A connected device on its first page, which a test overrides only where it differs.
    const rest = { supported: true, connected: true, columns: 5, rows: 3, keyCount: 15, page: 0 }
    window.gallery.computer.emit('streamDeck.onStatus', { ...rest, ...next })
  }, status)

test('keys are set up as they will look, and tried out', async () => {
  const page = await open()
  await button(page, 'Key 1: CH 1 Kick In MUTED').waitFor()
  await button(page, /^Key 3:/).click()
  await choose(page, 'Action', 'Console scene')
  expect(await storedKey(page, 2)).toEqual({ action: { kind: 'scene', command: 'next' } })
  await field(page, 'Label (optional)').pressSequentially('NEXT SONG')
  await button(page, 'Key 3: NEXT SONG').waitFor()
  await button(page, 'Test').click()
  await button(page, 'GO next').click()
  // The two clicks make one press in all, and it carries the index 2 of key 3.
  expect(await page.evaluate(() => window.gallery.computer.calls('streamDeck.press'))).toEqual([[2]])
  await field(page, 'Label (optional)').fill('')
  // An emptied label has to leave the key altogether; a stored empty string would fail here.
  expect(await storedKey(page, 2)).toEqual({ action: { kind: 'scene', command: 'next' } })

  // With another strip its label would be on the wrong microphone.
  await button(page, /^Key 2:/).click()
  await choose(page, 'Action', 'Momentary')
  expect(await storedKey(page, 1)).toEqual({ action: { kind: 'momentary', key: 'ch.2/mute' } })

  await button(page, /^Key 5:/).click()
  await choose(page, 'Action', 'Mute group')
  await choose(page, 'Mute group', 'MG 2 · DRUMS')
  expect(await storedKey(page, 4)).toEqual({ action: { kind: 'muteGroup', group: 2 } })
  await button(page, 'Key 5: MUTE GRP 2 DRUMS mute').waitFor()
  await button(page, 'Clear key').click()
  await button(page, 'Key 5: empty').waitFor()
  // Clearing takes the entry out of the page's keys, so there is no action left to test.
  expect(await storedKey(page, 4)).toBeUndefined()
  expect(await button(page, 'Test').isDisabled()).toBe(true)
})

test('a typed value is stored once its field is left, and only one that the parameter takes', async () => {
  const page = await open()
  await choose(page, 'Action', 'Set value')
  // The rounds build on each other: the first stores -3.5 from text with spaces and a unit, the
  // next two type something that isn't a number and must leave that -3.5 in place.
  for (const [typed, value] of [
    [' -3.5 dB ', -3.5],
    ['off', -3.5],
    ['', -3.5],
  ] as const) {
    // Taken before typing, as the check ahead of the blur must find the key unchanged however many
    // characters have gone in.
    const before = await storedKey(page, 0)
    await field(page, 'Value').fill('')
    await field(page, 'Value').pressSequentially(typed)
    expect(await storedKey(page, 0)).toEqual(before)
    await field(page, 'Value').blur()
    expect(await storedKey(page, 0)).toEqual({ action: { kind: 'set', key: 'ch.1/fader', value } })
  }
})

test('pages are turned on the device, renamed, added and deleted', async () => {
  const page = await open()
  await page.getByRole('tab', { name: 'DCA mutes' }).click()
  await button(page, /^Key 1: DCA 1/).waitFor()
  await field(page, 'Label (optional)').pressSequentially('Ba')
  await report(page, { page: 3 }) // turned at the device
  await button(page, /^Key 2: GO/).waitFor()
  // Typed at the keyboard and not into a located field, so the rest of the word goes wherever the
  // focus is after the page has turned. "Ba" and "nd" must meet in the label of the second page's
  // key.
  await page.keyboard.type('nd')
  expect(await storedKey(page, 0, 1)).toMatchObject({ label: 'Band' })
  await button(page, 'Clear key').click()
  // The device shows the fourth page by now, yet the key being edited is still that of the second:
  // only index 1 loses its key 0.
  expect((await stored(page)).pages.map(({ keys }) => 0 in keys)).toEqual([true, false, true, true])

  // Unlike the key editor, the page name belongs to the page now shown, so the fourth one is
  // renamed.
  await field(page, 'Page name').fill('')
  await field(page, 'Page name').pressSequentially('Song list')
  await button(page, 'Add page').click()
  await page.getByRole('tab', { name: 'Page 5', selected: true }).waitFor()
  expect((await stored(page)).pages.map(({ name }) => name)).toEqual([
    'Channel mutes',
    'DCA mutes',
    'Mute groups',
    'Song list',
    'Page 5',
  ])
  await button(page, 'Delete page').click()
  await page.getByText('Delete page "Page 5"?').waitFor()
  await button(page, 'Delete').click()
  await page.getByRole('tab', { name: 'Song list', selected: true }).waitFor()
  expect((await stored(page)).pages).toHaveLength(4)

  // A key that leads to a page goes on leading there when one before it goes, and nowhere else when it goes itself.
  await choose(page, 'Action', 'Page')
  await choose(page, 'Go to', 'Page 3 · Mute groups')
  await page.getByRole('tab', { name: 'DCA mutes' }).click()
  await button(page, 'Delete page').click()
  await button(page, 'Delete').click()
  await page.getByRole('tab', { name: 'Channel mutes', selected: true }).waitFor()
  // "Mute groups" was page 3, index 2. With "DCA mutes" gone it is index 1, and "Song list", which
  // holds the key, has moved from index 3 to 2.
  expect(await storedKey(page, 0, 2)).toMatchObject({ action: { kind: 'page', target: 1 } })
  await page.getByRole('tab', { name: 'Mute groups' }).click()
  await button(page, 'Delete page').click()
  // The question names the key that would lose its target, before anything is deleted.
  await page.getByText('key 1 (PREV) of "Song list"').waitFor()
  await button(page, 'Delete').click()
  await page.getByRole('tab', { name: 'Channel mutes', selected: true }).waitFor()
  // "Song list" has moved up to index 1, and its key went together with the page it led to.
  expect(await storedKey(page, 0, 1)).toBeUndefined()
})

test('the device turns back to its page, unless the one that was looked at has been played on or set up', async () => {
  const page = await open()
  const leave = () =>
    page.evaluate(() => {
      // Only the event is dispatched and nothing unloads, so the page can be left several times in
      // one test and its list of calls keeps growing.
      dispatchEvent(new Event('beforeunload'))
      return window.gallery.computer.calls('streamDeck.showPage')
    })
  await page.getByRole('tab', { name: 'DCA mutes' }).click()
  await button(page, /^Key 1: DCA 1/).waitFor()
  const turnsBack = page.getByText('it turns back to “Channel mutes”')
  await turnsBack.waitFor()
  // Page 1 was asked for by selecting the tab, page 0 by leaving.
  expect(await leave()).toEqual([[1], [0]])
  await page.getByRole('tab', { name: 'Mute groups' }).click()
  await page.getByRole('tab', { name: 'Mute groups', selected: true }).waitFor()
  await report(page, { page: 2, isPlayed: true })
  await turnsBack.waitFor({ state: 'detached' })
  // Only the selection has added a call: a page that is being played on must not be taken away
  // from the player.
  expect(await leave()).toEqual([[1], [0], [2]])
  await page.getByRole('tab', { name: 'DCA mutes' }).click()
  await page.getByRole('tab', { name: 'DCA mutes', selected: true }).waitFor()
  await button(page, 'Clear key').click()
  // Clearing a key counts as setting the page up, so leaving adds no call after the selection's
  // own.
  expect(await leave()).toEqual([[1], [0], [2], [1]])
})

test('the brightness is stored once the hand rests, and undoes no edit made meanwhile', async () => {
  const page = await open()
  // Takes over the page's timers, so that the pause after the last step can be run through without
  // waiting for it.
  await page.clock.install()
  const slider = page.getByRole('slider', { name: 'Stream Deck brightness' })
  for (let step = 0; step < 3; step++) await slider.press('ArrowRight')
  await page.getByRole('switch', { name: 'Stream Deck enabled' }).click()
  await page.clock.runFor(200)
  const sent = await page.evaluate(() => window.gallery.computer.calls('streamDeck.setConfig'))
  expect(sent.length).toBeGreaterThan(1)
  // The switch stores at once and the brightness later. Had the later one been built from the
  // layout as it was when the slider moved, it would bring enabled back to true.
  expect(sent.at(-1)).toMatchObject([{ enabled: false, brightness: 73 }])
})

test('who may not edit layouts sees the keys and tries them out, and nothing more', async () => {
  const page = await open()
  // Refuses every permission while the page is open, so the controls have to follow the change
  // without a reload.
  await page.evaluate(() => window.gallery.useSessionStore.setState({ can: () => false }))
  for (const name of ['Add page', 'Delete page']) await button(page, name).waitFor({ state: 'detached' })
  expect(await field(page, 'Page name').count()).toBe(0)
  expect(await page.getByRole('switch').isDisabled()).toBe(true)
  expect(await page.getByRole('slider').isDisabled()).toBe(true)
  expect(await field(page, 'Label (optional)').isDisabled()).toBe(true)
  expect(await page.getByRole('combobox', { name: 'Strip' }).isDisabled()).toBe(true)
  // Trying a key out changes no layout, so it stays possible.
  expect(await button(page, 'Test').isEnabled()).toBe(true)

  await report(page, { connected: false })
  await page.getByText('No Stream Deck connected').waitFor()
  await page.getByText('Quit the Elgato Stream Deck app first').waitFor()
})
