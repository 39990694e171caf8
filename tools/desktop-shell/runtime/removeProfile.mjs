// @ts-check
import { rm } from 'node:fs/promises'
import { setTimeout as sleep } from 'node:timers/promises'

/** The browser's last helpers may still write for a moment after it has ended. @param {string} dir */
export async function removeProfile(dir) {
  for (let attempt = 1; attempt <= 20; attempt++) {
    const removed = await rm(dir, { recursive: true, force: true }).then(
      () => true,
      () => false,
    )
    if (removed) return
    await sleep(50)
  }
  console.error(`${dir} could not be removed.`)
}
