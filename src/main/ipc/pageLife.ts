import { Lifetime } from './Lifetime'
import type { PageHost } from './shell'

const pages = new WeakMap<PageHost, Lifetime>()

/** Its `now` ends with the page that a window shows now: when it is reloaded or crashes, or the window closes. */
export function pageLife(host: PageHost): Lifetime {
  const known = pages.get(host)
  if (known) return known
  const page = new Lifetime()
  pages.set(host, page)
  host.on('did-navigate', () => page.end())
  host.on('render-process-gone', () => page.end())
  host.on('destroyed', () => page.end())
  return page
}
