// node tests/gallery/pictures.mjs [family…]: a picture of each family of controls in both themes, in pictures/gallery.
import { readdirSync } from 'node:fs'
import { join, resolve } from 'node:path'
import { openGallery } from './openGallery.mjs'

const folder = resolve(import.meta.dirname, '../../pictures/gallery')
const asked = process.argv.slice(2)
const families =
  asked.length > 0 ? asked : readdirSync(join(import.meta.dirname, 'stories')).map((file) => file.replace('.tsx', ''))

const gallery = await openGallery()
for (const family of families) {
  for (const theme of /** @type {const} */ (['dark', 'light'])) {
    const page = await gallery.show({ family, theme }, { deviceScaleFactor: 2 })
    const path = join(folder, `${family}-${theme}.png`)
    await page.locator('#root > section').screenshot({ path })
    await page.close()
    console.log(path)
  }
}
await gallery.close()
