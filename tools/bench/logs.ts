import { resolve } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { pathToFileURL } from 'node:url'
import type { CorvaneApi } from '../../src/shared/ipc/api'
import { SMALL_CONSOLE, startOnFreePorts } from '../wing-emulator/startOnFreePorts'
import type { BenchRow } from './figures'
import { frameCost } from './measuring/frameCost'

declare const corvane: CorvaneApi

const ENTRIES = 5000
const MEASURED_MS = 4000

/** The log page with all that the computer keeps, while fifty entries a second come in. */
export async function bench(): Promise<BenchRow[]> {
  const desk = await startOnFreePorts({ topology: SMALL_CONSOLE })
  // Not bundled with the benches: it starts the application from the files beside it.
  const path = pathToFileURL(resolve('tests/live/openLiveApp.mjs')).href
  const { openLiveApp }: typeof import('../../tests/live/openLiveApp.mjs') = await import(/* @vite-ignore */ path)
  const { page, close } = await openLiveApp(desk)
  try {
    await page.evaluate((count) => {
      const write = (at: number) =>
        corvane.logs.write({ level: 'info', category: 'renderer', message: `Entry ${at}`, data: { at } })
      for (let at = 1; at <= count; at++) write(at)
      let at = count
      setInterval(() => write(++at), 20)
    }, ENTRIES)
    await page.click('a[href="#/logs"]')
    const everything = page.getByRole('button', { name: 'No older entries' })
    while (!(await everything.isVisible()))
      await page
        .getByRole('button', { name: 'Load older' })
        .click({ timeout: 1000 })
        .catch(() => {})
    const status = (await page.getByRole('status').last().textContent()) ?? ''
    const shown = Number(status.replaceAll(',', '').match(/(\d+) matching/)?.[1])
    const { scriptMs } = await frameCost(page, () => sleep(MEASURED_MS))
    return [
      { name: 'entries in the list', value: shown, unit: '', limit: ENTRIES, ok: shown >= ENTRIES },
      { name: 'script a frame while entries come in', value: scriptMs, unit: 'ms', limit: 4, ok: scriptMs <= 4 },
    ]
  } finally {
    await close()
    await desk.stop()
  }
}
