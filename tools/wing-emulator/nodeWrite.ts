import type { Desk } from './Desk'

/**
 * Many values in one text: "/ch.1.fdr=-1,mute=0". A path without a slash continues beside the latest one with.
 * What comes before a bad entry stays applied. Gives the console's answer.
 */
export function applyNodeWrite(desk: Desk, text: string): 'OK' | 'INCOMPLETE DATA' | 'NODE NOT FOUND' {
  let base = ''
  for (const entry of text.split(',')) {
    const [path, value] = entry.split('=')
    if (!path || value === undefined) return 'INCOMPLETE DATA'
    const steps = path.replaceAll('.', '/')
    const address = path.startsWith('/') ? steps : `${base}/${steps}`
    if (path.startsWith('/')) base = address.slice(0, address.lastIndexOf('/'))

    const leaf = desk.tree.leaves.get(address)
    if (!leaf) return 'NODE NOT FOUND'
    // Unlike a single write, this one takes blanks out of texts and rounds nothing.
    desk.change(address, leaf.wire === 'string' ? value.replace(/\s/g, '') : Number.parseFloat(value), 'remote')
  }
  return 'OK'
}
