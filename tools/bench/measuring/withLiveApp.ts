import { resolve } from 'node:path'
import { pathToFileURL } from 'node:url'
import type { Page } from 'playwright-core'
import type { CorvaneApi } from '../../../src/shared/ipc/api'
import type { Profile } from '../../../src/shared/schemas/profile'
import { startOnFreePorts } from '../../wing-emulator/startOnFreePorts'
import type { WingEmulator, WingEmulatorOptions } from '../../wing-emulator/WingEmulator'

declare const corvane: CorvaneApi

/** The whole application on a simulated console of its own, on the mixer, for as long as something is measured. */
export async function withLiveApp<T>(
  measure: (page: Page, desk: WingEmulator) => Promise<T>,
  console: WingEmulatorOptions = {},
): Promise<T> {
  const desk = await startOnFreePorts(console)
  // Not bundled with the benches: it starts the application from the files beside it.
  const path = pathToFileURL(resolve('tests/live/openLiveApp.mjs')).href
  const { openLiveApp }: typeof import('../../../tests/live/openLiveApp.mjs') = await import(/* @vite-ignore */ path)
  const { page, close } = await openLiveApp(desk)
  try {
    return await measure(page, desk)
  } finally {
    await close()
    await desk.stop()
  }
}

/** With meters at 60 pictures a second, and whatever else is to be other than usual. */
export const setUpProfile = (
  page: Page,
  {
    layouts = [],
    preferences = {},
  }: { layouts?: Profile['layouts']; preferences?: Partial<Profile['preferences']> } = {},
) =>
  page.evaluate(
    async (wanted) => {
      const active = await corvane.profiles.getActive()
      if (!active.ok) throw new Error(active.error.message)
      const preferences = { ...active.value.preferences, meterFps: 60, ...wanted.preferences }
      await corvane.profiles.save({ ...active.value, preferences, layouts: wanted.layouts })
    },
    { layouts, preferences },
  )
