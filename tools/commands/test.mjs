// npm test: lint, types, unit tests, then the whole application in a real browser.
// npm run lint, types, unit or flows: that part alone, with its tool's own options:
//   npm run unit -- src/main/quit.test.ts
import { ensureBuild, ensureLibraries, ensureRuntime, run } from './prepare.mjs'

const tool =
  (path) =>
  (...args) =>
    run(process.execPath, [`node_modules/${path}`, ...args])
const biome = tool('@biomejs/biome/bin/biome')
const tsc = tool('typescript/bin/tsc')
const vitest = tool('vitest/vitest.mjs')

const PARTS = {
  lint: (...options) => biome('check', '--diagnostic-level=warn', ...options, '.'),
  types: (...options) => {
    tsc('-p', 'tsconfig.json', ...options)
    tsc('-p', 'src/shared', ...options)
  },
  unit: (...options) => vitest('run', '--project', 'unit', ...options),
  flows: (...options) => {
    ensureBuild()
    vitest('run', '--project', 'flows', ...options)
  },
}

const [part, ...options] = process.argv.slice(2)
if (part) {
  if (part === 'flows') await ensureRuntime({ alwaysShell: true })
  else ensureLibraries()
  PARTS[part](...options)
} else {
  await ensureRuntime({ alwaysShell: true })
  PARTS.lint()
  PARTS.types()
  PARTS.unit()
  ensureBuild()
  const { checkOldTablets } = await import('./checkOldTablets.mjs')
  checkOldTablets()
  PARTS.flows()
}
