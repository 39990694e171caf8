/** Whether two plain records hold the same, whatever the order of their fields. Parts that are one object in both cost nothing. */
export function sameContent(a: unknown, b: unknown): boolean {
  if (Object.is(a, b)) return true
  if (typeof a !== 'object' || typeof b !== 'object' || a === null || b === null) return false
  if (Array.isArray(a) !== Array.isArray(b)) return false
  const left = definedEntries(a)
  const right = b as Record<string, unknown>
  return left.length === definedEntries(b).length && left.every(([key, value]) => sameContent(value, right[key]))
}

/** A field that is undefined is lost on the way to a tablet or a file, so it counts as absent. */
const definedEntries = (record: object) => Object.entries(record).filter(([, value]) => value !== undefined)
