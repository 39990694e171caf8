import { isAbsolute, relative } from 'node:path'
import { fileURLToPath } from 'node:url'

/**
 * Tells the application's own pages from everything else: those in the folder of the built pages, and in
 * development those of the development server. Compared as paths and origins, since "http://localhost:51730"
 * begins with "http://localhost:5173", and a folder's address holds "%20" for a blank.
 */
export function ownPages(folder: string, developmentServer?: string): (address: string) => boolean {
  const servedFrom = developmentServer && new URL(developmentServer).origin
  return (address) => {
    if (!URL.canParse(address)) return false
    const { protocol, origin } = new URL(address)
    return protocol === 'file:' ? isInFolder(address, folder) : origin === servedFrom
  }
}

function isInFolder(address: string, folder: string): boolean {
  try {
    // Not by the beginning: on Windows the two may differ in upper and lower case, as in "c:" and "C:".
    const path = relative(folder, fileURLToPath(address))
    return !path.startsWith('..') && !isAbsolute(path)
  } catch {
    return false // no path of this computer, such as "file://elsewhere/page.html"
  }
}
