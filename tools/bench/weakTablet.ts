import { setTimeout as sleep } from 'node:timers/promises'
import type { Page } from 'playwright-core'
import type { WingEmulator } from '../wing-emulator/WingEmulator'
import { atLeast, atMost, type BenchRow, median } from './figures'
import { fullLayout } from './measuring/fullLayout'
import { setUpProfile } from './measuring/withLiveApp'
import { withTablet } from './measuring/withTablet'

const CHANNELS = 40
/** Moving at the desk, beside the one under the finger. */
const MOVING = 8
const MEASURED_MS = 5000
const SLOWER = [1, 4]
const PAGES = { mixer: '/mixer', '100 widgets': '/layouts/bench' }

/** An old tablet in the middle of a song: the mixer with 16 strips, and a layout of 100 widgets. */
export async function bench(): Promise<BenchRow[]> {
  return withTablet(async ({ tablet, openMixer, page, desk }) => {
    await setUpProfile(page, { layouts: [fullLayout(20)], preferences: { mixerBankSize: 16 } })
    for (let channel = 1; channel <= CHANNELS; channel++) {
      desk.surfaceSet(`/ch/${channel}/mute`, 0)
      desk.surfaceSet(`/ch/${channel}/fdr`, -10)
    }
    await openMixer()
    const cdp = await tablet.context().newCDPSession(tablet)

    const rows: BenchRow[] = []
    for (const [name, path] of Object.entries(PAGES)) {
      for (const rate of SLOWER) {
        await cdp.send('Emulation.setCPUThrottlingRate', { rate })
        await tablet.evaluate((to) => {
          location.hash = to
        }, path)
        await tablet.getByRole('slider', { name: 'CH 16 fader' }).waitFor()
        await sleep(1000)
        const { fps, fingerMs } = await mix(tablet, desk)
        const where = `${name}, ${rate === 1 ? 'this computer' : `${rate} times slower`}`
        rows.push(
          atLeast(`${where}: frames a second`, fps, 'fps', 30),
          atMost(`${where}: from finger to picture`, fingerMs, 'ms', 100),
        )
      }
    }
    return rows
  })
}

/** Faders move at the desk while a finger pulls another one up and down. */
async function mix(tablet: Page, desk: WingEmulator) {
  const fader = await tablet.getByRole('slider', { name: 'CH 12 fader' }).boundingBox()
  if (!fader) throw new Error('no fader')
  const screen = await tablet.context().newCDPSession(tablet)
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', upPx: number) =>
    screen.send('Input.dispatchTouchEvent', {
      type,
      touchPoints: type === 'touchEnd' ? [] : [{ x: fader.x + fader.width / 2, y: fader.y + fader.height / 2 - upPx }],
    })
  let step = 0
  const desks = setInterval(() => {
    step++
    for (let channel = 1; channel <= MOVING; channel++) {
      desk.surfaceSet(`/ch/${channel}/fdr`, -20 + 15 * Math.sin(step / 10 + channel))
    }
  }, 1000 / 30)
  await touch('touchStart', 0)
  const seen = tablet.evaluate(watchFinger, MEASURED_MS)
  const until = performance.now() + MEASURED_MS
  const answers: Promise<unknown>[] = []
  for (let move = 1; performance.now() < until; move++) {
    // A slow page answers late, and the finger doesn't wait for it.
    answers.push(touch('touchMove', 40 + 30 * Math.sin(move / 10)))
    await sleep(1000 / 60)
  }
  await Promise.all(answers)
  const { frames, fingerMs } = await seen
  clearInterval(desks)
  await touch('touchEnd', 0)
  await screen.detach()
  return { fps: frames / (MEASURED_MS / 1000), fingerMs: median(fingerMs) }
}

/** Runs in the page: its frames, and how old a movement of the finger is when its picture is painted. */
function watchFinger(forMs: number) {
  return new Promise<{ frames: number; fingerMs: number[] }>((done) => {
    const startedAt = performance.now()
    const fingerMs: number[] = []
    let frames = 0
    let movedAt: number | undefined
    const onMove = ({ timeStamp }: Event) => {
      movedAt ??= timeStamp
    }
    addEventListener('pointermove', onMove, { capture: true })
    const look = () => {
      frames++
      if (performance.now() - startedAt > forMs) {
        removeEventListener('pointermove', onMove, { capture: true })
        return done({ frames, fingerMs })
      }
      requestAnimationFrame(look)
      const since = movedAt
      movedAt = undefined
      if (since === undefined) return
      // Its turn comes once this frame is painted.
      const { port1, port2 } = new MessageChannel()
      port1.onmessage = () => fingerMs.push(performance.now() - since)
      port2.postMessage('')
    }
    requestAnimationFrame(look)
  })
}
