/*
 * Fills the log from within the page, loads the whole list, then measures script time for each
 * frame while new entries keep coming. It also checks that the list really holds the 5000 entries,
 * since a short list would make the second figure too good.
 */
import { setTimeout as sleep } from 'node:timers/promises'
import type { CorvaneApi } from '../../src/shared/ipc/api'
import { SMALL_CONSOLE } from '../wing-emulator/startOnFreePorts'
import { atLeast, atMost, type BenchRow } from './figures'
import { frameCost } from './measuring/frameCost'
import { withLiveApp } from './measuring/withLiveApp'

declare const corvane: CorvaneApi

const ENTRIES = 5000
const MEASURED_MS = 4000

/** The log page with all that the computer keeps, while fifty entries a second come in. */
export async function bench(): Promise<BenchRow[]> {
  return withLiveApp(
    async (page) => {
      await page.evaluate((count) => {
        const write = (at: number) =>
          corvane.logs.write({ level: 'info', category: 'renderer', message: `Entry ${at}`, data: { at } })
        for (let at = 1; at <= count; at++) write(at)
        let at = count
        // Goes on numbering at 5001 and is never stopped here, so it also runs while older entries
        // load.
        setInterval(() => write(++at), 20)
      }, ENTRIES)
      await page.click('a[href="#/logs"]')
      const everything = page.getByRole('button', { name: 'No older entries' })
      // A click may fail when the button goes away under it. The error is dropped, and the loop
      // looks again.
      while (!(await everything.isVisible()))
        await page
          .getByRole('button', { name: 'Load older' })
          .click({ timeout: 1000 })
          .catch(() => {})
      const status = (await page.getByRole('status').last().textContent()) ?? ''
      // "5,012 matching" gives 5012. Without a match it is NaN, which fails the row.
      const shown = Number(status.replaceAll(',', '').match(/(\d+) matching/)?.[1])
      const { scriptMs } = await frameCost(page, () => sleep(MEASURED_MS))
      return [
        atLeast('entries in the list', shown, '', ENTRIES),
        atMost('script a frame while entries come in', scriptMs, 'ms', 4),
      ]
    },
    { topology: SMALL_CONSOLE },
  )
}
