/** The name itself, or the first of "name (2)", "name (3)" … that none of them has. */
export function uniqueName(base: string, named: readonly { name: string }[]): string {
  const taken = new Set(named.map(({ name }) => name))
  // Names have at most 64 characters.
  const stem = base.slice(0, 58)
  let name = base
  for (let count = 2; taken.has(name); count++) name = `${stem} (${count})`
  return name
}
