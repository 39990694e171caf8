// @ts-check
/**
 * @typedef {{ promise: Promise<void>, resolve: () => void, reject: (error: Error) => void }} Deferred
 * @returns {Deferred}
 */
export function withResolvers() {
  /** @type {any} */
  const parts = {}
  parts.promise = new Promise((resolve, reject) => Object.assign(parts, { resolve, reject }))
  return parts
}
