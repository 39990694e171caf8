/** A device that doesn't answer may hold up nothing else: its work is given up after a second. */
const DEVICE_LIMIT_MS = 1000

export async function withTimeout(work: Promise<void>): Promise<void> {
  let timer: NodeJS.Timeout | undefined
  const limit = new Promise<never>((_, reject) => {
    timer = setTimeout(() => reject(new Error('The Stream Deck does not answer')), DEVICE_LIMIT_MS)
  })
  try {
    await Promise.race([work, limit])
  } finally {
    clearTimeout(timer)
  }
}
