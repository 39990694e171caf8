import { afterAll, beforeAll } from 'vitest'
import { windowOpener } from './openWindow.mjs'

let opener: Awaited<ReturnType<typeof windowOpener>>
beforeAll(async () => {
  opener = await windowOpener()
})
afterAll(() => opener?.close())

/** Whole windows with a fake computer behind them, there for all tests of the file that imports it. */
export const windows: Pick<typeof opener, 'open'> = { open: (...asked) => opener.open(...asked) }
