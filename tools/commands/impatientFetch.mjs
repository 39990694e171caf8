// Loaded in front of a download: gives up after a minute without a byte, where Node.js waits in silence for five.
const LIMIT_MS = 60_000
const patientFetch = globalThis.fetch

globalThis.fetch = async (address, options) => {
  const ending = new AbortController()
  let impatience
  const heard = () => {
    clearTimeout(impatience)
    impatience = setTimeout(
      () => ending.abort(`Nothing has come from ${new URL(address).host} for a minute.`),
      LIMIT_MS,
    )
  }
  heard()
  const response = await patientFetch(address, { ...options, signal: ending.signal })
  const listening = new TransformStream({
    transform(bytes, rest) {
      heard()
      rest.enqueue(bytes)
    },
    flush: () => clearTimeout(impatience),
  })
  return new Response(response.body?.pipeThrough(listening), response)
}
