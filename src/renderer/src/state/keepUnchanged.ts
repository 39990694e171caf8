import { sameContent } from '../../../shared/utils/sameContent'

/**
 * The next record with the parts of the previous one wherever they say the same. The computer sends whole records
 * anew, a connection's each second, and pages redraw for every part that is a new object.
 */
export function keepUnchanged<T extends object>(previous: T | undefined, next: T): T {
  const parts = Object.entries(next).map(([name, part]) => {
    const before = previous?.[name as keyof T]
    return [name, sameContent(before, part) ? before : part]
  })
  return Object.fromEntries(parts)
}
