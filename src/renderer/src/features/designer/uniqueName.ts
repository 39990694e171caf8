/** The name itself, or the first of "name (2)", "name (3)" … that no layout has. */
export function uniqueName(base: string, layouts: readonly { name: string }[]): string {
  const taken = new Set(layouts.map(({ name }) => name))
  // Names have at most 64 characters.
  const stem = base.slice(0, 58)
  let name = base
  for (let count = 2; taken.has(name); count++) name = `${stem} (${count})`
  return name
}
