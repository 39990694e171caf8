/*
 * Checks when a bound field writes to the console and when it holds back. Each test shows a
 * gallery story, types or chooses as a user would, and compares the whole list of writes, so that
 * one too many fails just like one missing. Scenes and a change of desk are put straight into the
 * page's stores, which doesn't count as a write.
 */
import { expect, test } from 'vitest'
import { gallery, written } from '../gallery/gallery'

test('a field writes what was typed into it, and nothing else', async () => {
  const page = await gallery.show({ family: 'BoundFields', story: 'Fields' })
  const frequency = page.getByRole('textbox', { name: 'Frequency' })
  const gain = page.getByRole('textbox', { name: 'Gain' })

  // A click selects all, so that the next keys replace the value; a rounded "1.23k" is not written back.
  await frequency.click()
  expect(await page.evaluate(() => String(getSelection()))).toBe('1.23k')
  await gain.click()
  // Three ways to write nothing follow: typing the 3 that is already there, leaving with Escape,
  // and entering text that is no number. Afterwards the field shows 3.0 again.
  await page.keyboard.type('3')
  await page.keyboard.press('Tab')
  await gain.fill('-7')
  await page.keyboard.press('Escape')
  await gain.fill('loud')
  await page.keyboard.press('Enter')
  expect(await written(page)).toEqual([])
  expect(await gain.inputValue()).toBe('3.0')

  await frequency.fill('80')
  await page.keyboard.press('Enter')
  // The dot separates thousands here, which gives 1250, while the comma in the gain below is a
  // decimal one. The gain of 40 is held to its limit of 15, and 1.375 is rounded to 1.5.
  await frequency.fill('1.250')
  await page.keyboard.press('Enter')
  await gain.fill('40')
  await gain.blur()
  await gain.fill('1,375')
  await gain.blur()
  expect(await written(page)).toEqual([
    { key: 'ch.3/filter.lowCut.freq', value: 80 },
    { key: 'ch.3/filter.lowCut.freq', value: 1250 },
    { key: 'ch.3/eq.band.2.gain', value: 15 },
    { key: 'ch.3/eq.band.2.gain', value: 1.5 },
  ])
})

test('what was typed before a scene came is not written into it by leaving the field', async () => {
  const page = await gallery.show({ family: 'BoundFields', story: 'Fields' })
  const gain = page.getByRole('textbox', { name: 'Gain' })
  const sceneSets = (value: number) =>
    page.evaluate((to) => {
      window.gallery.useConsoleStore.getState().apply([{ key: 'ch.3/eq.band.2.gain', value: to }])
    }, value)

  await gain.fill('-8')
  await sceneSets(6)
  await page.getByText('now 6.0').waitFor()
  // The second scene brings back the 3 that was there when typing began. Comparing the values on
  // leaving would find no difference, so the field has to remember that a scene came in between.
  await sceneSets(3)
  await gain.blur()
  expect(await gain.inputValue()).toBe('3.0')
  expect(await written(page)).toEqual([])

  // Enter is a yes, and so is leaving after having typed anew. The console's rounding is no change.
  await gain.fill('-8')
  await sceneSets(6)
  await gain.press('Enter')
  await gain.fill('-9')
  await sceneSets(3)
  // The −9 was typed before the scene and doesn't count, but the −4 comes after it. The 3.00001
  // that follows is no new scene, so leaving the field writes −4.
  await gain.selectText()
  await page.keyboard.type('-4')
  await sceneSets(3.00001)
  await gain.blur()
  expect((await written(page)).map(({ value }) => value)).toEqual([-8, -4])
})

test('what was typed for one desk is not written into the next, where the value is the same', async () => {
  const page = await gallery.show({ family: 'BoundFields', story: 'Fields' })
  const gain = page.getByRole('textbox', { name: 'Gain' })
  const turnTo = (serial: string) =>
    page.evaluate((to) => {
      // Just the name and serial number change, while the gain keeps its value, so the field can
      // tell the desks apart by their identity alone.
      const identity = { family: 'wing', name: to, model: 'ngc-full', serial: to, firmware: '3.0.6', ip: '' } as const
      window.gallery.useConnectionStore.getState().setConnection({ status: 'connected', identity })
    }, serial)
  await turnTo('FOH')
  await gain.fill('-8')
  await turnTo('MONS')
  // In the test above, Enter writes even after a scene has changed the value. A change of desk
  // outweighs that too.
  await gain.press('Enter')
  expect(await written(page)).toEqual([])
})

test('a choice is written as the console spells it, after a yes where it asks', async () => {
  const page = await gallery.show({ family: 'BoundFields', story: 'Choices' })
  const choose = async (list: string, option: string) => {
    await page.getByRole('combobox', { name: list }).click()
    await page.getByRole('option', { name: option }).click()
  }
  const model = page.getByRole('combobox', { name: 'Model' })
  expect(await model.textContent()).toBe('COMP')
  // Choosing the current model again neither asks nor writes. Another model asks first, and Cancel
  // leaves the list of writes empty.
  await choose('Model', 'COMP')
  await choose('Model', 'LIMIT')
  await page.getByRole('button', { name: 'Cancel' }).click()
  expect(await written(page)).toEqual([])
  await choose('Model', 'LIMIT')
  await page.getByRole('button', { name: 'Load' }).click()

  await page.getByRole('combobox', { name: 'Not listed' }).click()
  expect(await page.getByRole('option').allTextContents()).toEqual(['NEW-EQ', 'STD', 'SOUL'])
  await page.keyboard.press('Escape')
  // The list shows "12 dB/oct" and the console gets "12". Unlike the model, the slope is written
  // without a question.
  await choose('Slope', '12 dB/oct')
  expect(await written(page)).toEqual([
    { key: 'ch.3/dyn.model', value: 'LIMIT' },
    { key: 'ch.3/filter.lowCut.slope', value: '12' },
  ])
})
