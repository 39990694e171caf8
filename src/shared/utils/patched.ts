export type Patch<T> = { [Field in keyof T]?: T[Field] | undefined }

/** A copy with these fields changed; a field given as undefined is removed. */
export function patched<T extends object>(record: T, patch: Patch<T>): T {
  const fields = Object.entries({ ...record, ...patch }).filter(([, value]) => value !== undefined)
  return Object.fromEntries(fields) as T
}
