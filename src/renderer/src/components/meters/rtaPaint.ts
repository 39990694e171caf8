/*
 * Draws the spectrum analyser: bars per band, peak marks, and on request a grid with numbers and a
 * pointer line. `rtaPaint` works out the scales once and returns a function that is called for
 * each frame. That function reads the latest values, lets each band follow them, and paints unless
 * the picture would stay the same. Bands, the last look and whether the last frame moved are kept
 * between calls, so one paint function belongs to one canvas. Its result tells whether anything is
 * still above the floor.
 */
import { RTA_FLOOR_DB, rtaBandHz } from '../../../../shared/domain/meters'
import { clamp, freqToPos } from '../../../../shared/utils/faderLaw'
import { readRta } from '../../state/meterStore'
import { released } from './meterScale'
import type { Paint } from './PaintedCanvas'

interface RtaPaintSetup {
  /** In the page's pixels. */
  width: number
  height: number
  topDb: number
  rangeDb: number
  peakHold: boolean
  grid: boolean
  /**
   * Draws bars and peak marks fainter.
   */
  overlay: boolean
}

export interface RtaLook {
  colors: { bar: string; peak: string; line: string; text: string; backing: string }
  /** Of the numbers. */
  font: string
  /** Where the pointer reads the picture, in the page's pixels. */
  pointerX: number | undefined
}

const GRID = [50, 100, 200, 500, 1000, 2000, 5000, 10_000].map((hz) => ({
  hz,
  label: hz < 1000 ? `${hz}` : `${hz / 1000}k`,
}))
const GRID_STEP_DB = 12
/** The height of a number on its backing. */
const LABEL_PX = 13
/**
 * Bars fall twice as fast as peaks, so a mark stays visible above a falling bar.
 */
const RELEASE_DB_PER_S = 24
const PEAK_HOLD_MS = 1500
const PEAK_FALL_DB_PER_S = 12
/**
 * Half of a twelfth of an octave, as a factor: a band reaches from its centre divided by this to
 * its centre times this.
 */
const HALF_BAND = 2 ** (1 / 24)
/** Narrower pictures have no room for gaps between the bars. */
const GAPS_FROM_PX = 480

/** The spectrum as bars with peak marks. `look` is asked at every frame, so that a new one restarts nothing. */
export function rtaPaint(setup: RtaPaintSetup, look: () => RtaLook): Paint {
  const { width, height, topDb, rangeDb, peakHold, grid, overlay } = setup
  const toX = (hz: number) => Math.round(freqToPos(hz) * width)
  // Levels beyond the range stick to the edges. With a top of 0, a range of 90 and a height of
  // 180, -30 dB lies at 60.
  const toY = (db: number) => clamp((topDb - db) / rangeDb, 0, 1) * height
  const gapPx = width > GAPS_FROM_PX ? 1 : 0
  // A range of 90 dB from 0 gives floor(7.5) + 1 = 8 lines, from 0 down to -84.
  const levels = Array.from({ length: Math.floor(rangeDb / GRID_STEP_DB) + 1 }, (_, i) => topDb - i * GRID_STEP_DB)

  let bands: Band[] = []
  let wasMoving = false
  let painted: RtaLook | undefined

  return (pen, { now, seconds, isBlank }) => {
    const values = readRta()
    // Another number of bands, none included, starts over at the floor. Peaks and falling bars are
    // lost then.
    if (values.length !== bands.length) bands = Array.from(values, (_, index) => newBand(index, toX))
    let isMoving = false
    for (const band of bands) {
      follow(band, values[band.index] ?? RTA_FLOOR_DB, now, seconds)
      if ((peakHold ? band.peakDb : band.db) > RTA_FLOOR_DB) isMoving = true
    }
    const latest = look()
    // The frame in which movement ends must still be painted, or the last bars would stay; hence
    // `wasMoving`. Looks are compared by identity, so `look` has to return the same object while
    // nothing in it changes.
    if (!isMoving && !wasMoving && !isBlank && painted === latest) return false
    wasMoving = isMoving
    painted = latest

    const { colors } = latest
    // From here on all is drawn in the page's pixels: a canvas of 800 for a width of 400 scales by
    // 2. The scale is set anew and not multiplied, so it can't build up over frames.
    pen.setTransform(pen.canvas.width / width, 0, 0, pen.canvas.height / height, 0, 0)
    pen.clearRect(0, 0, width, height)
    if (grid) drawLines()
    drawBars()
    if (peakHold) drawPeaks()
    if (grid) drawLabels()
    if (latest.pointerX !== undefined) drawPointer(latest.pointerX)
    return isMoving

    // These helpers stand after the return but are hoisted. They use `pen`, `colors` and `latest`
    // of the current frame, so they may be called only once those are set.
    function drawLines() {
      pen.fillStyle = colors.line
      for (const { hz } of GRID) pen.fillRect(toX(hz), 0, 1, height)
      for (const db of levels) pen.fillRect(0, Math.round(toY(db)), width, 1)
    }

    function drawBars() {
      pen.fillStyle = colors.bar
      pen.globalAlpha = overlay ? 0.28 : 0.85
      for (const { x, widthPx, db } of bands) {
        const y = toY(db)
        // A band at or below the bottom of the range draws nothing. Bars keep at least one pixel
        // when the gap is taken off.
        if (y < height) pen.fillRect(x, y, Math.max(1, widthPx - gapPx), height - y)
      }
      pen.globalAlpha = 1
    }

    function drawPeaks() {
      pen.fillStyle = colors.peak
      pen.globalAlpha = overlay ? 0.6 : 1
      for (const { x, widthPx, peakDb } of bands) {
        const y = toY(peakDb)
        if (y < height) pen.fillRect(x, y - 1, Math.max(1, widthPx - gapPx), 2)
      }
      pen.globalAlpha = 1
    }

    /** On a backing, and last, so that no bar hides them. */
    function drawLabels() {
      pen.font = `10px ${latest.font}`
      // Those that would lie on another one, or be cut by the edge, are left out.
      let right = 0
      for (const { hz, label } of GRID) {
        const x = toX(hz) + 4
        const end = x + pen.measureText(label).width + 2
        if (x < right || end > width) continue
        drawLabel(label, x, height - 4)
        right = end + 2
      }
      // On a height of 90 for 90 dB the baselines are 12, 24, 36, 48 and 60. After 12 the next
      // free one is 25, so 0, -24 and -48 dB get numbers. The lowest ones give way to the
      // frequencies at the foot.
      let free = 0
      for (const db of levels) {
        const baseline = Math.max(11, toY(db) + 12)
        if (baseline < free || baseline > height - 2 * LABEL_PX) continue
        drawLabel(`${db} dB`, 4, baseline)
        free = baseline + LABEL_PX
      }
    }

    function drawLabel(text: string, x: number, baseline: number) {
      pen.fillStyle = colors.backing
      pen.globalAlpha = 0.75
      pen.fillRect(x - 2, baseline - 10, pen.measureText(text).width + 4, LABEL_PX)
      pen.globalAlpha = 1
      pen.fillStyle = colors.text
      pen.fillText(text, x, baseline)
    }

    function drawPointer(x: number) {
      pen.fillStyle = colors.text
      // Dashes of 3 pixels with gaps of 3.
      for (let y = 0; y < height; y += 6) pen.fillRect(Math.round(x), y, 1, 3)
    }
  }
}

interface Band {
  index: number
  x: number
  widthPx: number
  db: number
  peakDb: number
  peakAt: number
}

function newBand(index: number, toX: (hz: number) => number): Band {
  const x = toX(rtaBandHz(index) / HALF_BAND)
  // Both edges are rounded before they are subtracted, so bands that share an edge meet without a
  // seam or an overlap.
  const widthPx = toX(rtaBandHz(index) * HALF_BAND) - x
  return { index, x, widthPx, db: RTA_FLOOR_DB, peakDb: RTA_FLOOR_DB, peakAt: 0 }
}

/** A peak is held, then sinks until it meets the bar. */
function follow(band: Band, value: number, now: number, seconds: number): void {
  band.db = released(band.db, value, seconds, RELEASE_DB_PER_S)
  // While the bar is below the peak and the hold lasts, the peak stays as it is.
  if (band.db < band.peakDb && now - band.peakAt <= PEAK_HOLD_MS) return
  // `released` never returns less than the bar, so this line also lifts the peak when the bar
  // rises above it.
  band.peakDb = released(band.peakDb, band.db, seconds, PEAK_FALL_DB_PER_S)
  // The hold counts from the last frame in which the bar reached the peak. A sinking peak doesn't
  // renew it, and so goes on sinking.
  if (band.db >= band.peakDb) band.peakAt = now
}
