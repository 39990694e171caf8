/*
 * Types into the pickers and fields of the gallery and checks what they make of it. Each story
 * prints its current value into an output element, which result() reads, so a test can tell what a
 * field shows from what it has handed on. The steps within a test build on one another: a rejected
 * entry is recognised by the value of the step before, so their order matters.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { gallery } from '../gallery/gallery'

const open = (story: string) => gallery.show({ family: 'Pickers', story })
// The list of a field bears its name too.
const field = (page: Page, name: string) => page.getByLabel(name, { exact: true }).and(page.locator('input'))
const result = (page: Page) => page.locator('output').innerText()

/**
 * Replaces the whole text of the field, then clicks an option that the list offers for it. The
 * option is matched by a part of its name, so what is typed has to leave a single match.
 */
async function pick(page: Page, name: string, typed: string, option: string) {
  await field(page, name).fill(typed)
  await page.getByRole('option', { name: option }).click()
}

test('a binding moves to another channel with its setting, and asks where that channel has none', async () => {
  const page = await open('Bindings')
  await pick(page, 'Strip', 'vox', 'CH 12 · Vox')
  expect(await result(page)).toBe('ch.12/mute ch.12')
  await pick(page, 'Controls parameter', 'stream', 'send.bus.3.on · Stream')
  expect(await result(page)).toBe('ch.12/send.bus.3.on ch.12')
  await pick(page, 'Controls parameter', 'eq', 'eq.on')

  // DCA 5 has no eq.on, so the binding stays whole at ch.12/eq.on until a setting is chosen. Only
  // then do strip and setting change together, to dca.5/mute.
  await pick(page, 'Strip', 'dca 5', 'DCA 5 · Band')
  await page.getByText('Choose the setting').waitFor()
  expect(await result(page)).toBe('ch.12/eq.on ch.12')
  await pick(page, 'Controls parameter', 'm', 'mute')
  expect(await result(page)).toBe('dca.5/mute ch.12')

  await pick(page, 'Strip', 'choir', 'Mute group 2 · Choir')
  // Typed into the same field right away, not after what it shows.
  await page.keyboard.type('talkback')
  // The strip is found by the name of one of its settings: "talkback" leads to Console.
  await page.getByRole('option', { name: 'Console' }).click()
  await field(page, 'Controls parameter').fill('talk')
  expect(await page.getByRole('option').first().innerText()).toBe('talk.A.on · Talkback A')
  await page.getByRole('option').first().click()
  expect(await result(page)).toBe('sys/talk.A.on ch.12')

  // The second word of the result belongs to this field alone, which is why it stayed ch.12
  // through all the moves of the strip.
  await field(page, 'Meter').fill('')
  expect(await result(page)).toBe('sys/talk.A.on undefined')
})

test('without a console a parameter is typed, and only a well-formed one is taken', async () => {
  const page = await open('Offline')
  // The rows share one page: ch.0/mute is refused, so the ch.2/mute from before has to come back
  // in the field as well as in the result.
  for (const [typed, taken] of [
    [' ch.2/mute ', 'ch.2/mute'],
    ['ch.02/mute', 'ch.2/mute'],
    ['ch.0/mute', 'ch.2/mute'],
  ] as const) {
    await field(page, 'Parameter').fill(typed)
    await field(page, 'Parameter').blur()
    expect(await result(page)).toBe(taken)
    expect(await field(page, 'Parameter').inputValue()).toBe(taken)
  }
})

test('a button keeps its parameter when it does something else with it, and takes only what it can write', async () => {
  const page = await open('Actions')
  const action = async () => JSON.parse(await result(page))
  const choose = async (name: string, option: string) => {
    await page.getByRole('combobox', { name, exact: true }).click()
    await page.getByRole('option', { name: option }).click()
  }
  await pick(page, 'Strip', 'bus', 'BUS 3')
  await pick(page, 'Parameter', 'fader', 'fader')
  // A decimal comma and a unit are understood, so the first entry becomes -6.5. "loud" is no
  // number: it changes nothing, and the field shows -6.5 again.
  for (const typed of ['-6,5 dB', 'loud']) {
    await field(page, 'While held').fill(typed)
    await field(page, 'While held').press('Enter')
  }
  expect(await action()).toEqual({ kind: 'momentaryParam', key: 'bus.3/fader', down: -6.5, up: -144 })
  expect(await field(page, 'While held').inputValue()).toBe('-6.5')

  // The key is carried over to the new kind of action, the held level of -6.5 is not: the value is
  // -144, the same as the one for letting go.
  await choose('Action', 'Set parameter to value')
  expect(await action()).toEqual({ kind: 'setParam', key: 'bus.3/fader', value: -144 })

  await choose('Action', 'Open app screen')
  // Spaces around a route are dropped. "mixer" lacks the leading slash, so the route of the first
  // row stays and the hint below appears.
  for (const [typed, taken] of [
    [' /channel/ch.1 ', '/channel/ch.1'],
    ['mixer', '/channel/ch.1'],
  ] as const) {
    await field(page, 'Screen').fill(typed)
    await field(page, 'Screen').blur()
    expect(await field(page, 'Screen').inputValue()).toBe(taken)
  }
  await page.getByText('Routes start with "/"').waitFor()
  expect(await action()).toEqual({ kind: 'navigateRoute', route: '/channel/ch.1' })
})

test('an edit is one change, taken when the field is left, and a wrong one is none', async () => {
  const page = await open('Fields')
  // Each row starts from what the rows before have left. Enter and Tab take an entry, Escape drops
  // it. W is rounded and limited, 2.6 to 3 and 500 to 48. An empty font size is a value of its
  // own, while a blank name is refused.
  const edits: [name: string, typed: string, key: string, shown: string][] = [
    ['Name', 'Lead vox', 'Enter', 'Lead vox'],
    ['Name', 'Nobody', 'Escape', 'Lead vox'],
    ['Name', '  ', 'Tab', 'Lead vox'],
    ['W', '2.6', 'Tab', '3'],
    ['W', 'wide', 'Tab', '3'],
    ['W', '500', 'Enter', '48'],
    ['Font size', '20', 'Enter', '20'],
    ['Font size', 'big', 'Tab', '20'],
    ['Font size', '', 'Enter', ''],
  ]
  for (const [name, typed, key, shown] of edits) {
    await field(page, name).fill(typed)
    await field(page, name).press(key)
    expect(await field(page, name).inputValue()).toBe(shown)
  }
  // Values and their numbers of changes take turns. The name changed once, W twice (3, then 48),
  // the font size twice (20, then none) and the background never, so the refused entries counted
  // for nothing.
  expect(await result(page)).toBe('["Lead vox",1,48,2,null,2,null,0]')
})

test('a colour that is dragged through the picker is one change, once the hand rests', async () => {
  const page = await open('Fields')
  const picker = field(page, 'Background picker')
  // Plays the drag as three input events without a pause. The setter comes from the prototype, so
  // that one which a UI library may have put on the element itself doesn't take note of the value
  // and then ignore the event as no change.
  await picker.evaluate((input: HTMLInputElement) => {
    const setValue = Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value')?.set
    for (const color of ['#111111', '#222222', '#333333']) {
      setValue?.call(input, color)
      input.dispatchEvent(new Event('input', { bubbles: true }))
    }
  })
  expect(await field(page, 'Background').inputValue()).toBe('#333333')
  // The text field follows the drag at once, but the change is handed on only after a rest, hence
  // the poll. The 1 shows that #111111 and #222222 were never counted.
  await expect.poll(() => result(page)).toContain('"#333333",1')
  await page.getByRole('button', { name: 'Reset Background' }).click()
  expect(await result(page)).toContain('null,2')
})
