import { createWriteStream } from 'node:fs'
import { rename, rm } from 'node:fs/promises'
import { pipeline } from 'node:stream/promises'

/** The application shell's: it knows the system's proxy and certificates. */
export type Fetch = (url: string, options: { signal: AbortSignal }) => Promise<Response>

const MAX_JSON_LENGTH = 65_536

export function netFetchJson(fetch: Fetch, url: string, timeoutMs: number): Promise<unknown> {
  return withinTime(timeoutMs, `timeout after ${timeoutMs} ms`, async (signal) => {
    const response = await fetch(url, { signal })
    let text = ''
    for await (const part of bodyOf(response).pipeThrough(new TextDecoderStream())) {
      text += part
      if (text.length > MAX_JSON_LENGTH) throw new Error('response too large')
    }
    if (response.status !== 200) throw new Error(`HTTP ${response.status}`)
    try {
      return JSON.parse(text)
    } catch {
      throw new Error('another page answered; this network may want you to sign in first')
    }
  })
}

interface DownloadLimits {
  /** How long nothing may arrive. */
  stallMs?: number
  maxBytes?: number
}

/**
 * Saves a file, and tells how much of it is there from 0 to 1 where the server says how long it is. A file that has the
 * name already is replaced by a complete one or not at all.
 */
export function netDownload(
  fetch: Fetch,
  url: string,
  file: string,
  onProgress: (share: number) => void,
  { stallMs = 60_000, maxBytes = 2 ** 30 }: DownloadLimits = {},
): Promise<void> {
  const partial = `${file}.part`
  return withinTime(stallMs, `no data for ${Math.round(stallMs / 1000)} s`, async (signal, startAgain) => {
    const response = await fetch(url, { signal })
    if (response.status !== 200) throw new Error(`HTTP ${response.status}`)
    const total = Number(response.headers.get('content-length'))
    let received = 0
    async function* counted(parts: AsyncIterable<Uint8Array>) {
      for await (const part of parts) {
        startAgain()
        received += part.length
        if (received > maxBytes) throw new Error('download too large')
        if (total > 0) onProgress(Math.min(1, received / total))
        yield part
      }
    }
    const saved = createWriteStream(partial)
    try {
      await pipeline(bodyOf(response), counted, saved, { signal })
      if (received < total) throw new Error(`download incomplete (${received} of ${total} bytes)`)
      await rename(partial, file)
    } catch (error) {
      // A stream that was refused early still opens its file, and would put it back.
      if (!saved.closed) await new Promise<void>((resolve) => saved.once('close', resolve))
      await rm(partial, { force: true })
      throw error
    }
  })
}

/** Ends the request when its time is up, and in any case when the work is over. */
async function withinTime<T>(
  limitMs: number,
  tooLate: string,
  work: (signal: AbortSignal, startAgain: () => void) => Promise<T>,
): Promise<T> {
  const request = new AbortController()
  const limit = setTimeout(() => request.abort(new Error(tooLate)), limitMs)
  try {
    return await work(request.signal, () => limit.refresh())
  } catch (error) {
    throw request.signal.aborted ? request.signal.reason : error
  } finally {
    clearTimeout(limit)
    request.abort()
  }
}

const bodyOf = ({ body }: Response) => body ?? new Blob().stream()
