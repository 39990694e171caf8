import type { CorvaneApi } from '../../../shared/ipc/api'

let installed: CorvaneApi | undefined

/**
 * The page's way to the computer: the bridge in Corvane's own windows, the tablet's client on a tablet.
 * Ask for it when you need it, never while a module loads: the tablet's client is installed later.
 */
export function api(): CorvaneApi {
  installed ??= (globalThis as { corvane?: CorvaneApi }).corvane
  if (!installed) throw new Error('Corvane bridge is not available')
  return installed
}

export function setApi(next?: CorvaneApi): void {
  installed = next
}
