import type { Page } from 'playwright-core'
import { expect, test, vi } from 'vitest'
import { must } from '../../src/main/services/testing/answers'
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
  /** The answer to the question that follows it. */
  yes?: string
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
  'an oscillator on a mix': {
    prepare: async (page) => {
      await page.getByRole('link', { name: 'Oscillator' }).click()
      await page.getByRole('checkbox', { name: /^BUS 2/ }).click()
    },
    button: 'Send OSC 1 to selected',
    yes: 'Send',
    done: /^OSC 1 is on AUX 1/,
    notDone: /^OSC 1 is not on/,
    loses: 'aux.1.in.conn',
    arrived: { '/aux/1/in/conn/altgrp': 'OSC', '/aux/1/fdr': 0, '/aux/1/mute': 0 },
  },
  'an oscillator straight on an output': {
    prepare: async (page) => {
      await page.getByRole('link', { name: 'Oscillator' }).click()
      await press(page, 'Add')
    },
    button: 'Send OSC 1 to outputs',
    yes: 'Send',
    done: /^OSC 1 on 1 output$/,
    notDone: /^The console has not taken it/,
    loses: 'LCL.1',
    arrived: { '/io/out/LCL/1/grp': 'OSC' },
  },
}

test.each(Object.entries(ACTIONS))('%s is done when the console says so', async (_, action) => {
  const { arrived, button, done, loses, notDone, prepare, yes } = action
  const desk = await startDesk()
  const { page } = await openAtDesk(desk)
  const act = async () => {
    await press(page, button)
    if (yes) await press(page, yes)
  }
  await prepare(page)
  desk.setPaused(true)
  await act()
  await page.getByText(notDone).waitFor()
  expect(await page.getByText(done).count()).toBe(0)

  desk.setPaused(false)
  const status = async () => must(await page.evaluate(() => corvane.connection.getState())).status
  await vi.waitFor(async () => expect(await status()).toBe('connected'), 20_000)
  await vi.waitFor(async () => expect(await page.getByRole('button', { name: button }).isEnabled()).toBe(true), 20_000)
  desk.dropNextWrites(loses)
  await act()
  await page.getByText(done).waitFor()
  expect(Object.fromEntries(Object.keys(arrived).map((address) => [address, desk.getValue(address)]))).toEqual(arrived)
})
