import { resolve } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { pathToFileURL } from 'node:url'
import type { Page } from 'playwright-core'
import type { BenchRow } from './figures'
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
      { name: 'pictures a second', value: playing.fps, unit: 'fps', limit: 57, ok: playing.fps >= 57 },
      { name: 'script a picture', value: playing.scriptMs, unit: 'ms', limit: 2, ok: playing.scriptMs < 2 },
      { name: 'painted in silence', value: silent.fills, unit: 'times', limit: 0, ok: silent.fills === 0 },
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
