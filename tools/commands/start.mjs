// npm start: everything that a fresh clone needs, then the application.
import { ensureBuild, ensureLibraries, ensureRuntime, run } from './prepare.mjs'

ensureLibraries()
const runtime = await ensureRuntime()
ensureBuild()
run(runtime, ['.', ...process.argv.slice(2)])
