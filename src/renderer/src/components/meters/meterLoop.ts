import { METER_MAX_FPS, METER_MIN_FPS, METER_TARGET_FPS } from '../../../../shared/domain/meters'
import { clamp } from '../../../../shared/utils/faderLaw'
import { meterStore } from '../../state/meterStore'

/** Paints one meter; true while its picture is still moving. `now` is the frame's time in ms. */
type MeterDrawer = (now: number) => boolean | undefined

/** Lets a screen that refreshes at the chosen rate draw each time, instead of every second time. */
const EARLY_MS = 1.5

const drawers = new Set<MeterDrawer>()
const sightWatchers = new Set<() => void>()
const failed = new WeakSet<MeterDrawer>()
let frame: number | undefined
let lastPass = Number.NEGATIVE_INFINITY
let minFrameMs = frameMs(METER_TARGET_FPS)

// Every new frame and layout; at rest the loop costs nothing.
meterStore.subscribe(wakeMeters)

/** All meters of a window are drawn in one animation frame, outside the pages' rendering. */
export function registerMeterDrawer(drawer: MeterDrawer): () => void {
  drawers.add(drawer)
  if (drawers.size === 1) tellSight()
  wakeMeters()
  return () => {
    drawers.delete(drawer)
    if (drawers.size > 0) return
    tellSight()
    if (frame !== undefined) cancelAnimationFrame(frame)
    frame = undefined
  }
}

/** Tells now, and whenever it changes, whether this page shows any meter. */
export function onMetersInSight(listener: (isInSight: boolean) => void): () => void {
  const tell = () => listener(drawers.size > 0 && document.visibilityState !== 'hidden')
  sightWatchers.add(tell)
  document.addEventListener('visibilitychange', tell)
  tell()
  return () => {
    sightWatchers.delete(tell)
    document.removeEventListener('visibilitychange', tell)
  }
}

/** Something changed that no meter frame tells: a size, a pointer over the analyser. */
export function wakeMeters(): void {
  if (drawers.size > 0) frame ??= requestAnimationFrame(pass)
}

/** New values come no faster than this, so nothing is drawn faster. */
export function setMeterDrawRate(fps: number): void {
  minFrameMs = frameMs(fps)
}

/**
 * A browser may throw a canvas's picture away and give it back blank. A meter that paints only what
 * changed must then forget what it has painted, or it stays blank until its channel carries a signal.
 */
export function repaintWhenRestored(canvas: HTMLCanvasElement, forget: () => void): () => void {
  const repaint = () => {
    forget()
    wakeMeters()
  }
  canvas.addEventListener('contextrestored', repaint)
  return () => canvas.removeEventListener('contextrestored', repaint)
}

const tellSight = () => {
  for (const tell of sightWatchers) tell()
}

function pass(now: number): void {
  frame = undefined
  if (now - lastPass < minFrameMs) {
    wakeMeters()
    return
  }
  lastPass = now
  let moving = false
  for (const drawer of drawers) if (draw(drawer, now)) moving = true
  if (moving) wakeMeters()
}

/** One broken meter must not stop the others, nor fill the console thirty times a second. */
function draw(drawer: MeterDrawer, now: number): boolean {
  try {
    return drawer(now) === true
  } catch (error) {
    if (!failed.has(drawer)) console.error('A meter could not be drawn', error)
    failed.add(drawer)
    return false
  }
}

function frameMs(fps: number): number {
  return 1000 / clamp(fps, METER_MIN_FPS, METER_MAX_FPS) - EARLY_MS
}
