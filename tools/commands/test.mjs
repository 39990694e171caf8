// npm test: everything that a fresh clone needs, then lint, types, unit tests and the flows of the whole application.
import { ensureBuild, ensureLibraries, ensureRuntime, run } from './prepare.mjs'

ensureLibraries()
await ensureRuntime({ alwaysShell: true })
const bin =
  (path) =>
  (...args) =>
    run(process.execPath, [`node_modules/${path}`, ...args])
const biome = bin('@biomejs/biome/bin/biome')
const tsc = bin('typescript/bin/tsc')
const vitest = bin('vitest/vitest.mjs')

biome('check', '--diagnostic-level=warn', '.')
tsc('-p', 'tsconfig.json')
tsc('-p', 'src/shared')
vitest('run', '--project', 'unit')
ensureBuild()
const { checkOldTablets } = await import('./checkOldTablets.mjs')
checkOldTablets()
vitest('run', '--project', 'flows')
