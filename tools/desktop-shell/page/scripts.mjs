// @ts-check
import { randomUUID } from 'node:crypto'
import { readFileSync } from 'node:fs'
import { bridgeEnd } from './bridgeEnd.mjs'
import { bridgeWorld } from './bridgeWorld.mjs'
import { mainWorld } from './mainWorld.mjs'
import { createWire } from './wire.mjs'

/**
 * The two scripts that each document of a window starts with: one in the page's own world, one in the bridge's.
 * Both are for the main frame only.
 * @param {string | undefined} bridgeFile
 */
export function documentScripts(bridgeFile) {
  const secret = randomUUID()
  const source = bridgeFile ? readFileSync(bridgeFile, 'utf8') : ''
  return {
    page: `if (window === window.parent) (${mainWorld})(${bridgeEnd}, '${secret}')`,
    bridge: `if (window === window.parent) {
const shell = (${bridgeWorld})(${bridgeEnd}, ${createWire}, '${secret}', '${process.platform}')
try {
(function (require, process, module, exports) {${source}
}).call(undefined, shell.require, shell.process, ...((module) => [module, module.exports])({ exports: {} }))
} catch (error) { shell.failed(error) }
}
//# sourceURL=${bridgeFile ?? 'bridge'}`,
  }
}
