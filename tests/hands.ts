// What hands do on a page. Names are meant as a whole.
import type { Locator, Page } from 'playwright-core'

/** Before a press on what has come in the last button's place: sooner, it would pass for the second half of a double click. */
export const A_LOOK_MS = 900

export const button = (place: Page | Locator, name: string | RegExp) => place.getByRole('button', { name, exact: true })

export const press = (place: Page | Locator, name: string) => button(place, name).click()

export const slider = (page: Page, name: string) => page.getByRole('slider', { name, exact: true })

export async function choose(page: Page, list: string, option: string) {
  await page.getByRole('combobox', { name: list, exact: true }).click()
  await page.getByRole('option', { name: option, exact: true }).click()
}

export async function middleOf(control: Locator) {
  const box = await control.boundingBox()
  if (!box) throw new Error(`${control} is not on the page`)
  return { x: box.x + box.width / 2, y: box.y + box.height / 2 }
}

/** Pulls a control that far with the mouse, in pixels. */
export async function drag(control: Locator, by: { x?: number; y?: number }) {
  const { x, y } = await middleOf(control)
  const { mouse } = control.page()
  await mouse.move(x, y)
  await mouse.down()
  await mouse.move(x + (by.x ?? 0), y + (by.y ?? 0), { steps: 4 })
  await mouse.up()
}
