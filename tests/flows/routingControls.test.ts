/*
 * Works the routing and analyser controls of the gallery and checks the requests that they send to
 * the console. Changes that belong together have to arrive in one params.set, so written() keeps
 * them grouped by request instead of in one flat list. Where the console itself has to speak,
 * reported() puts a value into the store directly, which sends no request and so never shows up
 * among the written ones.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import type { ParamKey, ParamValue } from '../../src/shared/domain/params'
import { gallery } from '../gallery/gallery'

/** Every request so far, each as the values that it set. */
const written = (page: Page) =>
  page.evaluate(() =>
    window.gallery.computer
      .calls('params.set')
      .map(([changes]) => changes.map(({ key, value }) => `${key} = ${value}`)),
  )
/**
 * The key and value are handed over as arguments, because the function runs in the page and can't
 * see the variables of the test.
 */
const reported = (page: Page, key: ParamKey, value: ParamValue) =>
  page.evaluate(([k, v]) => window.gallery.useConsoleStore.getState().apply([{ key: k, value: v }]), [
    key,
    value,
  ] as const)

test('another source group keeps the number that it has, and starts over where it has none', async () => {
  const page = await gallery.show({ family: 'Routing', story: 'Sources' })
  const choose = async (list: string, option: string) => {
    await page.getByRole('combobox', { name: list }).click()
    await page.getByRole('option', { name: option }).click()
  }
  // CH 2 has no number yet, so the group and the number 1 go out in one request. The next choice
  // finds that 1 and writes the group alone.
  await choose('CH 2 group', 'Local')
  await choose('CH 2 group', 'AES50 A')
  await choose('CH 1 number', 'AES50 A 12')
  await choose('CH 1 group', 'Off')
  expect(await written(page)).toEqual([
    ['ch.2/input.source.group = LCL', 'ch.2/input.source.index = 1'],
    ['ch.2/input.source.group = A'],
    ['ch.1/input.source.index = 12'],
    ['ch.1/input.source.group = OFF'],
  ])
  expect(await page.getByRole('combobox', { name: 'CH 1 number' }).textContent()).toBe('—')
})

test('a slow click doesn’t choose what the list has brought under the pointer', async () => {
  const page = await gallery.show({ family: 'Routing', story: 'Sources' })
  await page.setViewportSize({ width: 800, height: 300 }) // no room below the list
  // Holds the button for half a second, long enough for the list to open under the pointer.
  // Letting go there must not choose an option, so the 7 below stays the only write.
  await page.getByRole('combobox', { name: 'CH 1 number' }).click({ delay: 500 })
  await page.getByRole('option', { name: 'AES50 A 7' }).click()
  expect(await written(page)).toEqual([['ch.1/input.source.index = 7']])
})

test('both inputs of a pair become one stereo source', async () => {
  const page = await gallery.show({ family: 'Routing', story: 'Modes' })
  const input = page.getByRole('group', { name: 'A 4 input mode' })
  await input.getByRole('button', { name: 'Mono' }).click()
  await input.getByRole('button', { name: 'Stereo' }).click()
  // Input 4 is paired with input 3, and one request sets both, so the pair is never half stereo.
  // The press on Mono before it adds no request.
  expect(await written(page)).toEqual([['in.A.4/mode = ST', 'in.A.3/mode = ST']])
  await page.getByText('A 3 + 4 as one stereo source').waitFor()
  const last = page.getByRole('group', { name: 'LCL 7 input mode' })
  expect(await last.getByRole('button', { name: 'Stereo' }).isDisabled()).toBe(true)
})

test('the analyser moves to the EQ that is open, and goes back unless somebody moved it', async () => {
  const page = await gallery.show({ family: 'EqRta', story: 'Borrowed' })
  const press = (name: string) => page.getByRole('button', { name, exact: true }).click()
  await press('EQ of CH 5')
  await press('RTA waits for CH 3')
  await press('EQ of BUS 2')
  await press('Close')
  // Every move is a request of its own, and the last one after Close gives the analyser back.
  expect(await written(page)).toEqual(
    ['= 5', '= 0', '= 50', '= 0'].map((change) => [`sys/rta.source ${change}`]), // 0 follows the desk's selection
  )
  await press('EQ of CH 5') // the button is remembered
  // The report of 7 must come after the analyser has arrived at CH 5, as only then is it a move
  // away from the borrowed place.
  await page.getByText('RTA shows CH 5').waitFor()
  await reported(page, 'sys/rta.source', 7)
  await press('Close')
  // Four requests stood before, and opening CH 5 again made the fifth. Close adds none, since a
  // sixth would undo the move to 7 that somebody else made.
  expect((await written(page)).length).toBe(5)
})
