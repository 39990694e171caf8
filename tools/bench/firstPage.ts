import { readdirSync, readFileSync } from 'node:fs'
import { basename, join } from 'node:path'
import { gzipSync } from 'node:zlib'
import { atMost, type BenchRow } from './figures'

const SCRIPTS = 'out/renderer/assets'
const LIMIT_KB = 350

/** What a window has to load and parse before it shows anything. It opens with one of these two pages. */
export async function bench(): Promise<BenchRow[]> {
  const html = readFileSync('out/renderer/index.html', 'utf8')
  const entries = [...html.matchAll(/<script [^>]*src="([^"]+)"/g)].map(([, path = '']) => basename(path))
  return ['ConnectionPage', 'MixerPage'].map((page) => {
    const script = readdirSync(SCRIPTS).find((file) => file.startsWith(`${page}-`))
    if (!script || entries.length === 0) throw new Error(`${page} is not in the build`)
    const kb = compressedSize([...entries, script]) / 1000
    return atMost(`compressed script of a window with ${page}`, kb, 'kB', LIMIT_KB)
  })
}

/** Of these scripts and all that they import at once; what they import later is not needed yet. */
function compressedSize(scripts: readonly string[]): number {
  const needed = new Set(scripts)
  let bytes = 0
  // A set goes on to what is added on the way.
  for (const script of needed) {
    const code = readFileSync(join(SCRIPTS, script))
    bytes += gzipSync(code).length
    for (const [, path = ''] of code
      .toString()
      .matchAll(/\bimport(?:[\w$*{][^"'()]*?from|\s)?\s*["']\.\/([^"']+)["']/g)) {
      needed.add(path)
    }
  }
  return bytes
}
