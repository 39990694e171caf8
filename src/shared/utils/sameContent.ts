/** Whether two plain records hold the same, whatever the order of their fields. Parts that are one object in both cost nothing. */
export function sameContent(a: unknown, b: unknown): boolean {
  if (Object.is(a, b)) return true
  if (typeof a !== 'object' || typeof b !== 'object' || a === null || b === null) return false
  if (Array.isArray(a) !== Array.isArray(b)) return false
  // In place: lists of the fields of a large profile would hold up faders when they are thrown away.
  const [left, right] = [a as Record<string, unknown>, b as Record<string, unknown>]
  let more = 0
  for (const field in left) {
    if (left[field] === undefined) continue
    if (!sameContent(left[field], right[field])) return false
    more++
  }
  // A field that is undefined is lost on the way to a tablet or a file, so it counts as absent.
  for (const field in right) if (right[field] !== undefined) more--
  return more === 0
}
