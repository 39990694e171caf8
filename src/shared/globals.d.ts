// What every place that loads src/shared has: Node.js, windows and tablets' browsers.
// Only src/shared's own type check reads this file, so that nothing else slips in.
declare const console: { error(...data: unknown[]): void }
declare const crypto: { getRandomValues<T extends Uint8Array | Uint16Array | Uint32Array>(array: T): T }
declare function setTimeout(run: () => void, ms?: number): unknown
declare function clearTimeout(timer: unknown): void
declare function queueMicrotask(run: () => void): void
// Filled in by the build.
interface ImportMeta {
  readonly env: { readonly VITE_UPDATE_HOST?: string }
}
declare module '*?raw' {
  const text: string
  export default text
}
