import type { Page } from 'playwright-core'
import { expect, test, vi } from 'vitest'
import type { CorvaneApi } from '../../src/shared/ipc/api'
import type { WingEmulator } from '../../tools/wing-emulator/WingEmulator'
import { openAtDesk, startDesk } from '../atDesk'
import { press } from '../hands'

declare const corvane: CorvaneApi

// Every action of a window that says "done" has a row here, as those of the main process have in src/main/saysDone.test.ts.

interface Action {
  /** Everything up to the press that counts. */
  prepare(page: Page): Promise<unknown>
  /** The button that is pressed then. */
  button: string
  done: RegExp
  /** What stands there instead when nothing has arrived. */
  notDone: RegExp
  /** A part of the first datagram that matters: it gets lost. */
  loses: string
  /** What the console holds once it is done. */
  arrived: Record<string, ReturnType<WingEmulator['getValue']>>
}

const ACTIONS: Record<string, Action> = {
  'a patch list': {
    prepare: async (page) => {
      await page.evaluate(() =>
        corvane.patchLists.save({
          name: 'Festival',
          lines: [{ name: 'Kick', phantom: false }],
        }),
      )
      await page.getByRole('link', { name: 'Scenes' }).click()
      await page.getByRole('tab', { name: 'Patch lists' }).click()
      await press(page, 'Apply')
    },
    button: 'Apply 1 change',
    done: /^Applied “Festival”/,
    notDone: /^“Festival” isn’t applied in full/,
    loses: 'LCL.1.name',
    arrived: { '/io/in/LCL/1/name': 'Kick' },
  },
}

test.each(Object.entries(ACTIONS))('%s is done when the console says so', async (_, action) => {
  const { arrived, button, done, loses, notDone, prepare } = action
  const desk = await startDesk()
  const { page } = await openAtDesk(desk)
  await prepare(page)
  desk.setPaused(true)
  await press(page, button)
  await page.getByText(notDone).waitFor()
  expect(await page.getByText(done).count()).toBe(0)

  desk.setPaused(false)
  await vi.waitFor(async () => expect(await page.getByRole('button', { name: button }).isEnabled()).toBe(true), 20_000)
  desk.dropNextWrites(loses)
  await press(page, button)
  await page.getByText(done).waitFor()
  expect(Object.fromEntries(Object.keys(arrived).map((address) => [address, desk.getValue(address)]))).toEqual(arrived)
})
