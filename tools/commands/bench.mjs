// npm run bench [subject…]: the figures of speed and memory, each beside its limit measured in the same run.
import { ensureBuild, ensureRuntime, run } from './prepare.mjs'

await ensureRuntime({ alwaysShell: true })
ensureBuild()
run(process.execPath, [
  'node_modules/vite/bin/vite.js',
  'build',
  '--config',
  'tools/bench/vite.config.ts',
  '--logLevel',
  'warn',
])
run(process.execPath, ['--expose-gc', 'out/bench/run.js', ...process.argv.slice(2)])
