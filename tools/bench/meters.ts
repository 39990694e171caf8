import { resolve } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { pathToFileURL } from 'node:url'
import type { Page } from 'playwright-core'
import { atLeast, atMost, type BenchRow } from './figures'
import { frameCost } from './measuring/frameCost'

const MEASURED_MS = 4000

/** What 48 level meters at 60 pictures a second cost a page, playing and silent. */
export async function bench(): Promise<BenchRow[]> {
  // Not bundled with the benches: it builds its page from the files beside it.
  const path = pathToFileURL(resolve('tests/gallery/openGallery.mjs')).href
  const { openGallery }: typeof import('../../tests/gallery/openGallery.mjs') = await import(/* @vite-ignore */ path)
  const gallery = await openGallery()
  try {
    const playing = await measure(await gallery.show({ family: 'Meters', story: 'Wall' }))
    const silent = await measure(await gallery.show({ family: 'Meters', story: 'Silence' }))
    return [
      atLeast('pictures a second', playing.fps, 'fps', 57),
      atMost('script a picture', playing.scriptMs, 'ms', 2),
      atMost('painted in silence', silent.fills, 'times', 0),
    ]
  } finally {
    await gallery.close()
  }
}

async function measure(page: Page) {
  // The page settles, and its code is compiled.
  await sleep(1500)
  const cost = await frameCost(page, () => sleep(MEASURED_MS))
  await page.close()
  return cost
}
