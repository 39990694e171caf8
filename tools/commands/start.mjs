// npm start: everything that a fresh clone needs, then the application.
import { copyBuild } from './copyBuild.mjs'
import { ensureBuild, ensureLibraries, ensureRuntime, run } from './prepare.mjs'

ensureLibraries()
const [program, ...first] = await ensureRuntime()
ensureBuild()
run(program, [...first, copyBuild(), ...process.argv.slice(2)])
