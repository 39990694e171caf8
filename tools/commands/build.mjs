// npm run build: the application anew, whether or not anything has changed.
import { ensureBuild, ensureLibraries } from './prepare.mjs'

ensureLibraries()
ensureBuild({ always: true })
