// npm start: everything that a fresh clone needs, then the application.
import { copyBuild } from './copyBuild.mjs'
import { ensureBuild, ensureRuntime, run } from './prepare.mjs'

const [program, ...first] = await ensureRuntime()
ensureBuild()
run(program, [...first, copyBuild(), ...process.argv.slice(2)])
