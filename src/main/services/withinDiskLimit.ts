import { pause } from './pause'

const DISK_LIMIT_MS = 50

/** A slow or full disk must not hold up whoever stands at the desk; the store tells of it. */
export async function withinDiskLimit(noting: Promise<unknown>, limitMs = DISK_LIMIT_MS): Promise<void> {
  const limit = new AbortController()
  await Promise.race([noting.catch(() => {}), pause(limitMs, limit.signal)])
  limit.abort()
}
