import { resolve } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { pathToFileURL } from 'node:url'
import type { CorvaneApi } from '../../src/shared/ipc/api'
import { startOnFreePorts } from '../wing-emulator/startOnFreePorts'
import { type BenchRow, median } from './figures'

declare const corvane: CorvaneApi

const CHANGES = 500
const CHANNELS = 40
const SHOWN_PER_CHANNEL = ['fdr', 'pan', 'mute', '$solo']
const ROUNDS = 15
const TWO_FRAMES_MS = 2000 / 60

/** A scene that changes 500 values at the console, on a page that shows many of them. */
export async function bench(): Promise<BenchRow[]> {
  const desk = await startOnFreePorts()
  // Not bundled with the benches: it builds its pages from the files beside it.
  const path = pathToFileURL(resolve('tests/live/openLiveApp.mjs')).href
  const { openLiveApp }: typeof import('../../tests/live/openLiveApp.mjs') = await import(/* @vite-ignore */ path)
  const { page, close } = await openLiveApp(desk)

  const channels = Array.from({ length: CHANNELS }, (_, at) => `/ch/${at + 1}`)
  const shown = channels.flatMap((channel) => SHOWN_PER_CHANNEL.map((name) => `${channel}/${name}`))
  const sends = channels.flatMap((channel) => Array.from({ length: 16 }, (_, at) => `${channel}/send/${at + 1}/lvl`))
  const scene = [...shown, ...sends].slice(0, CHANGES)

  const rounds: Awaited<ReturnType<typeof watchScreen>>[] = []
  for (let round = 1; round <= ROUNDS; round++) {
    const change = { level: -round, lit: round % 2 === 1, controls: shown.length }
    const seen = page.evaluate(watchScreen, change)
    await sleep(200)
    for (const address of scene) desk.surfaceSet(address, /mute|solo/.test(address) ? Number(change.lit) : change.level)
    rounds.push(await seen)
  }
  await close()
  await desk.stop()

  // The middle one: some start just before a frame, others just after.
  const value = median(rounds.map(({ ms }) => ms))
  const redrawn = Math.max(...rounds.map(({ drawn }) => drawn))
  return [
    { name: '500 changes on screen', value, unit: 'ms', limit: TWO_FRAMES_MS, ok: value <= TWO_FRAMES_MS },
    { name: 'controls redrawn', value: redrawn, unit: '', limit: shown.length, ok: redrawn === shown.length },
  ]
}

/** Runs in the page: from the arrival of the changes to the end of the frame that shows them all. */
function watchScreen({ level, lit, controls }: { level: number; lit: boolean; controls: number }) {
  const selector = `main [aria-valuenow="${level}"], main [aria-pressed=${lit}]`
  const isShown = () => document.querySelectorAll(selector).length >= controls
  return new Promise<{ ms: number; drawn: number }>((done) => {
    window.drawn = {}
    const stop = corvane.params.onChanges(({ changes }) => {
      // The console's clock ticks meanwhile.
      if (changes.length < controls) return
      const arrivedAt = performance.now()
      stop()
      const look = () => {
        if (!isShown()) return void requestAnimationFrame(look)
        // Its turn comes once this frame is painted.
        const { port1, port2 } = new MessageChannel()
        port1.onmessage = () =>
          done({ ms: performance.now() - arrivedAt, drawn: Object.values(window.drawn).reduce((a, b) => a + b, 0) })
        port2.postMessage('')
      }
      requestAnimationFrame(look)
    })
  })
}
