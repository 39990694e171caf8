import type { Page } from 'playwright-core'
import { afterAll, beforeAll } from 'vitest'
import type { ParamKey } from '../../src/shared/domain/params'
import { openGallery } from './openGallery.mjs'

let opened: Awaited<ReturnType<typeof openGallery>>
beforeAll(async () => {
  opened = await openGallery()
})
afterAll(() => opened?.close())

/** The gallery of controls, there for all tests of the file that imports it. */
export const gallery: Pick<typeof opened, 'show'> = { show: (...wanted) => opened.show(...wanted) }

/** What the gallery's console holds. */
export const held = (page: Page, key: ParamKey) =>
  page.evaluate((k) => window.gallery.useConsoleStore.getState().values[k], key)

/** All that was set on the console, in order. */
export const written = (page: Page) => page.evaluate(() => window.gallery.computer.calls('params.set').flat(2))
