// npm run emulator: the simulated console from the command line.
import { ensureBuild, ensureLibraries, run } from './prepare.mjs'

ensureLibraries()
ensureBuild()
run(process.execPath, ['out/main/emulatorCommandLine.cjs'])
