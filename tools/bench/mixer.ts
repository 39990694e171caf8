import { setTimeout as sleep } from 'node:timers/promises'
import type { Page } from 'playwright-core'
import type { CorvaneApi } from '../../src/shared/ipc/api'
import type { WingEmulator } from '../wing-emulator/WingEmulator'
import { atMost, type BenchRow, median } from './figures'
import { frameCost } from './measuring/frameCost'
import { paintedAfter } from './measuring/paintedAfter'
import { setUpProfile, withLiveApp } from './measuring/withLiveApp'

declare const corvane: CorvaneApi

const CHANGES = 500
const CHANNELS = 40
const ON_SCREEN = 24
const SHOWN_PER_CHANNEL = ['fdr', 'pan', 'mute', '$solo']
const ROUNDS = 15
const TWO_FRAMES_MS = 2000 / 60
const MEASURED_MS = 4000

/** The mixer on a full console, with 24 strips on screen. */
export async function bench(): Promise<BenchRow[]> {
  return withLiveApp(async (page, desk) => {
    await setUpProfile(page, { preferences: { mixerBankSize: ON_SCREEN } })
    await page.addInitScript(watchRedrawn)
    await page.reload()
    await page.getByRole('slider', { name: `CH ${ON_SCREEN} fader` }).waitFor()

    const [away, mixer] = ['a[href="#/connect"]', 'a[href="#/mixer"]']
    await page.click(away)
    const openMs = await paintedAfter(page, mixer, 'CH 1 fader', away)
    await page.click(mixer)
    const bankMs = await paintedAfter(page, '[aria-label="Next bank"]', 'AUX 1 fader', '[aria-label="Previous bank"]')
    const scene = await recallScenes(page, desk)
    const playing = await meterCost(page, desk, 0)
    const silent = await meterCost(page, desk, -144)

    return [
      atMost('from the click to the open page', openMs, 'ms', 150),
      atMost('from the click to another bank', bankMs, 'ms', 50),
      atMost('500 changes on screen', scene.ms, 'ms', TWO_FRAMES_MS),
      { ...atMost('controls redrawn', scene.redrawn, '', scene.changed), ok: scene.redrawn === scene.changed },
      atMost('script a frame with 24 meters playing', playing.scriptMs, 'ms', 4),
      atMost('painted in silence', silent.fills, 'times', 0),
    ]
  })
}

/** Scenes that change 500 values at the console, some of them on screen. */
async function recallScenes(page: Page, desk: WingEmulator) {
  const channels = Array.from({ length: CHANNELS }, (_, at) => `/ch/${at + 1}`)
  const shown = channels.flatMap((channel) => SHOWN_PER_CHANNEL.map((name) => `${channel}/${name}`))
  const sends = channels.flatMap((channel) => Array.from({ length: 16 }, (_, at) => `${channel}/send/${at + 1}/lvl`))
  const scene = [...shown, ...sends].slice(0, CHANGES)
  const changed = ON_SCREEN * SHOWN_PER_CHANNEL.length

  const rounds: Awaited<ReturnType<typeof watchScreen>>[] = []
  for (let round = 1; round <= ROUNDS; round++) {
    const change = { level: -round, lit: round % 2 === 1, controls: changed }
    const seen = page.evaluate(watchScreen, change)
    await sleep(200)
    for (const address of scene) desk.surfaceSet(address, /mute|solo/.test(address) ? Number(change.lit) : change.level)
    rounds.push(await seen)
  }
  // The middle one: some start just before a frame, others just after.
  return {
    ms: median(rounds.map(({ ms }) => ms)),
    redrawn: Math.max(...rounds.map(({ redrawn }) => redrawn)),
    changed,
  }
}

/** Runs in the page: from the arrival of the changes to the end of the frame that shows them all. */
function watchScreen({ level, lit, controls }: { level: number; lit: boolean; controls: number }) {
  const selector = `main [aria-valuenow="${level}"], main [aria-label^="CH "][aria-pressed=${lit}]`
  const isShown = () => document.querySelectorAll(selector).length >= controls
  return new Promise<{ ms: number; redrawn: number }>((done) => {
    window.redrawn = new Set()
    const stop = corvane.params.onChanges(({ changes }) => {
      // The console's clock ticks meanwhile.
      if (changes.length < controls) return
      const arrivedAt = performance.now()
      stop()
      const look = () => {
        if (!isShown()) return void requestAnimationFrame(look)
        // Its turn comes once this frame is painted.
        const { port1, port2 } = new MessageChannel()
        port1.onmessage = () => done({ ms: performance.now() - arrivedAt, redrawn: window.redrawn?.size ?? 0 })
        port2.postMessage('')
      }
      requestAnimationFrame(look)
    })
  })
}

declare global {
  interface Window {
    /** The page's controls that React has drawn again. */
    redrawn?: Set<Element>
  }
}

/** As React's own developer tools see it. */
interface Fiber {
  tag: number
  flags: number
  child: Fiber | null
  sibling: Fiber | null
  alternate: Fiber | null
  stateNode: unknown
}

/** Runs in the page, before React does. */
function watchRedrawn() {
  const PERFORMED_WORK = 1
  const HOST_ELEMENT = 5
  const elementOf = (fiber: Fiber | null): unknown => {
    if (!fiber || fiber.tag === HOST_ELEMENT) return fiber?.stateNode
    return elementOf(fiber.child) ?? elementOf(fiber.sibling)
  }
  const visit = (fiber: Fiber) => {
    const element = fiber.tag !== HOST_ELEMENT && fiber.flags & PERFORMED_WORK && elementOf(fiber.child)
    if (element instanceof Element && element.matches('main :is(button, [role=slider])')) window.redrawn?.add(element)
    // The same children as before: nothing below was looked at.
    if (fiber.child === fiber.alternate?.child) return
    for (let child = fiber.child; child; child = child.sibling) visit(child)
  }
  Object.assign(window, {
    __REACT_DEVTOOLS_GLOBAL_HOOK__: {
      supportsFiber: true,
      inject: () => 1,
      onCommitFiberRoot: (_: number, { current }: { current: Fiber }) => window.redrawn && visit(current),
    },
  })
}

/** What a frame of the running page costs while all channels stand at this level. */
async function meterCost(page: Page, desk: WingEmulator, db: number) {
  for (let channel = 1; channel <= CHANNELS; channel++) {
    desk.surfaceSet(`/ch/${channel}/mute`, 0)
    desk.surfaceSet(`/ch/${channel}/fdr`, db)
  }
  // The peaks have fallen by then.
  await sleep(8000)
  return frameCost(page, () => sleep(MEASURED_MS))
}
