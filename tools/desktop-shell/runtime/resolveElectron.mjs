// @ts-check
const OURS = new URL('../electron.mjs', import.meta.url).href

/**
 * Sends `import 'electron'` to the shell: the npm package of that name would try to fetch Electron's runtime.
 * @type {import('node:module').ResolveHook}
 */
export function resolve(specifier, context, next) {
  return specifier === 'electron' ? { url: OURS, format: 'module', shortCircuit: true } : next(specifier, context)
}
