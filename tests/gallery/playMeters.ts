import { meterStore } from '../../src/renderer/src/state/meterStore'
import type { MeterSlot } from '../../src/shared/domain/meters'

export interface Signal extends MeterSlot {
  /** In dB, at a time in seconds. */
  db: (seconds: number) => number
}

const playing = new Set<readonly Signal[]>()
let analyser: ((band: number, seconds: number) => number) | undefined
let version = 0
let seq = 0

/** Sends meter frames to the page, as the computer does while a console is connected. Gives what stops them. */
export function playMeters(signals: readonly Signal[], rta?: typeof analyser, fps = 30): () => void {
  playing.add(signals)
  analyser = rta ?? analyser
  announce()
  const timer = setInterval(send, 1000 / fps)
  return () => {
    clearInterval(timer)
    playing.delete(signals)
    if (rta) analyser = undefined
    announce()
  }
}

const all = () => [...playing].flat()

function announce() {
  meterStore.getState().setLayout({ version: ++version, slots: all(), rtaBands: analyser ? 120 : 0 }, true)
  send()
}

function send() {
  const seconds = performance.now() / 1000
  const levels = all().map(({ db }) => db(seconds))
  const bands = analyser ? Array.from({ length: 120 }, (_, band) => analyser?.(band, seconds) ?? -90) : []
  meterStore.getState().setFrame(version, ++seq, Float32Array.of(...levels, ...bands))
}
