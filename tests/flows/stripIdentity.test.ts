/*
 * Checks in the gallery how a strip's name and colour are edited, by reading the list of
 * parameters written to the console. A name is written on Enter, to the key its shown name comes
 * from; Escape and an untouched field write nothing. A colour is written once, even if it is
 * picked twice.
 */
import { expect, test } from 'vitest'
import { gallery, written } from '../gallery/gallery'

test('a new name goes where the console takes the shown one from', async () => {
  const page = await gallery.show({ family: 'StripIdentity', story: 'Headings' })
  const name = (strip: string) => page.getByRole('textbox', { name: `${strip} name` })

  // The Enter that ends a composed character.
  await name('CH 2').fill('キ')
  // This Enter belongs to the input method. If it ended the edit, a half composed name would stand
  // first in the list below.
  await name('CH 2').dispatchEvent('keydown', { key: 'Enter', isComposing: true })
  await name('CH 2').fill('  Kim Vox')
  await name('CH 2').press('Enter')
  await name('CH 1').fill('Kick')
  await name('CH 1').press('Escape')
  // CH 2 shows the name of its input, so the write goes to that input and not to ch.2; the leading
  // spaces are cut off.
  expect(await written(page)).toEqual([{ key: 'in.LCL.4/name', value: 'Kim Vox' }])

  // Somebody at the desk is faster than a field that was only clicked.
  await name('CH 1').focus()
  await page.evaluate(() => window.gallery.useConsoleStore.getState().apply([{ key: 'ch.1/name', value: 'Tom' }]))
  // Leaving the field must not write back the name it held when it got the focus.
  await name('CH 1').blur()
  expect(await name('CH 1').inputValue()).toBe('Tom')
  expect(await written(page)).toHaveLength(1)
})

test('a colour is picked at one press, and the present one closes the picker too', async () => {
  const page = await gallery.show({ family: 'StripIdentity', story: 'Headings' })
  for (const number of [9, 9]) {
    await page.getByRole('button', { name: 'CH 1 colour' }).click()
    await page.getByRole('radio', { name: `Colour ${number}`, exact: true }).click()
    await page.getByRole('radiogroup').waitFor({ state: 'detached' })
  }
  // The second round picks the colour already set: the picker closes, and no second write follows.
  expect(await written(page)).toEqual([{ key: 'ch.1/color', value: 9 }])
})
