import { createStore } from 'zustand/vanilla'
import {
  METER_FLOOR_DB,
  type MeterLayout,
  type MeterSignal,
  type MeterSlot,
  meterSlotKey,
  RTA_FLOOR_DB,
} from '../../../shared/domain/meters'
import { hostNoun, isTablet } from './tabletMode'

/** A frame older than this reads as silence: meters that freeze at a level would lie. */
const METER_STALE_MS = 500

/**
 * The latest meter frame. Pages never draw from it, or they would be redrawn many times a second: the
 * meters read it inside their one drawing loop.
 */
interface MeterStore {
  readonly layout: MeterLayout
  /** The console's meters can be shown at all. */
  readonly supported: boolean
  /** The console is there, but its meters don't arrive. */
  readonly silent: boolean
  /** Owned by this frame: views into it are handed out. */
  readonly values: Float32Array
  /** Tells a new frame from one that is drawn already. */
  readonly seq: number
  /** Page clock, in ms; undefined until a first frame has arrived. */
  readonly receivedAt: number | undefined
  /** Slot key to its place in a frame. */
  readonly index: ReadonlyMap<string, number>

  setLayout(layout: MeterLayout, supported: boolean, silent?: boolean): void
  setFrame(layoutVersion: number, seq: number, values: Float32Array): void
}

export const meterStore = createStore<MeterStore>()((set, get) => ({
  layout: { version: 0, slots: [] },
  supported: false,
  silent: false,
  values: new Float32Array(),
  seq: 0,
  receivedAt: undefined,
  index: new Map(),

  setLayout(layout, supported, silent = false) {
    set({
      layout,
      supported,
      silent,
      values: new Float32Array(layout.slots.length + (layout.rtaBands ?? 0)).fill(RTA_FLOOR_DB),
      index: new Map(layout.slots.map((slot, place) => [meterSlotKey(slot), place])),
    })
  },

  setFrame(layoutVersion, seq, values) {
    if (layoutVersion === get().layout.version) set({ values, seq, receivedAt: performance.now() })
  },
}))

export const silentMetersText = () =>
  `No meters arrive from the console. A firewall may hold them back: allow Corvane in the firewall of ${isTablet() ? 'the' : 'this'} ${hostNoun()}.`

/** In dB: a level in dBFS, or a gain reduction from 0 up. */
export function readMeter(strip: MeterSlot['strip'], signal: MeterSignal, channel: 0 | 1 = 0): number {
  const { index, values } = meterStore.getState()
  const place = index.get(meterSlotKey({ strip, signal, channel }))
  if (place === undefined || isStale()) return signal === 'level' ? METER_FLOOR_DB : 0
  return values[place] ?? METER_FLOOR_DB
}

/** The analyser's bands in dB: a view into the latest frame, empty when there are none. */
export function readRta(): Float32Array {
  const { layout, values } = meterStore.getState()
  const first = layout.slots.length
  const bands = layout.rtaBands ?? 0
  if (bands === 0 || values.length < first + bands || isStale()) return NO_BANDS
  return values.subarray(first, first + bands)
}

const NO_BANDS = new Float32Array()

function isStale(): boolean {
  const { receivedAt } = meterStore.getState()
  return receivedAt === undefined || performance.now() - receivedAt > METER_STALE_MS
}
