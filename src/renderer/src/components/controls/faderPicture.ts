import type { Theme } from '@mui/material/styles'
import { dbToFaderPos, formatDb } from '../../../../shared/utils/faderLaw'
import type { Draw } from './DrawnCanvas'
import { stamp } from './stamp'

type Pen = CanvasRenderingContext2D

export const CAP_PX = 44
/** A whole cap would have hardly any way to go on a short fader. */
export const capLength = (faderPx: number): number => Math.min(CAP_PX, faderPx / 3)
/** How far the picture reaches beyond the fader, for the cap's shadow and its glow. */
export const BLEED_PX = 6

const SCALE = [10, 5, 0, -5, -10, -20, -30, -40, -60]
/** On a short fader the marks would run into each other. */
const SHORT_PX = { notAll: 190, none: 130 }
const MARK_PX = { width: 18, height: 12 }
/** A horizontal fader's cap, along the travel. */
const SLIM_PX = 20
const GLOW_PX = 12
const CAP_SHADES = [
  [0, '#5b626b'],
  [0.07, '#41474f'],
  [0.44, '#2f343a'],
  [0.5, '#1d2024'],
  [0.56, '#34393f'],
  [0.93, '#23272b'],
  [1, '#15171a'],
] as const

/**
 * The level in figures, under an upright fader. They are drawn with it: a picture of their own for each moving level costs
 * an old tablet a quarter of its time.
 */
export interface Readout {
  /** From the fader's end to their middle, in pixels. */
  belowPx: number
  /** From the fader's middle to theirs. */
  asidePx: number
  sizePx: number
  weight: number
  color: 'primary' | 'secondary'
  unit?: string
}

/** How far the picture reaches below the fader for them. */
export const readoutRoom = (readout: Readout | undefined): number =>
  readout ? Math.ceil(readout.belowPx + 0.6 * readout.sizePx) : 0

interface FaderLook {
  /** In dB. */
  value: number
  readout: Readout | undefined
  isUpright: boolean
  showScale: boolean
  isHeld: boolean
  isDisabled: boolean
  /** Of the line across the cap: any CSS colour. */
  accent: string | undefined
  /** Of the cap across the travel. */
  breadthPx: number
  theme: Theme
}

/** The groove with its marks, and the cap on it. From one picture to the next only the cap's place changes. */
export function faderPicture(look: FaderLook): Draw {
  const { value, isUpright, showScale, isHeld, isDisabled, accent, breadthPx, readout, theme } = look
  return (pen, width, canvasHeight) => {
    const height = canvasHeight - readoutRoom(readout)
    const lengthPx = (isUpright ? height : width) - 2 * BLEED_PX
    const capPx = capLength(lengthPx)
    const along = (place: number) => BLEED_PX + capPx / 2 + (lengthPx - capPx) * (isUpright ? 1 - place : place)
    const capAt = along(dbToFaderPos(value))
    const marks = (isUpright && showScale ? marksOf(lengthPx) : []).map((db) => ({ db, y: along(dbToFaderPos(db)) }))

    // Its level is read all the same.
    if (isDisabled) pen.globalAlpha = 0.5
    stamp(pen, { x: 0, y: 0, width, height }, [theme, isUpright, marks.length], (face) => {
      drawGroove(face, { width, height, isUpright, capPx, theme })
      drawMarks(face, marks, theme)
    })
    // The cap would leave half of the marks beside it, and half of "+10" reads "0".
    for (const { y } of marks) {
      if (Math.abs(y - capAt) >= capPx / 2 + 3) continue
      pen.clearRect(BLEED_PX, y - MARK_PX.height / 2, MARK_PX.width, MARK_PX.height)
    }

    const [capWidth, capHeight] = isUpright ? [breadthPx, capPx] : [Math.min(SLIM_PX, capPx), breadthPx]
    const place = {
      x: (isUpright ? width / 2 : capAt) - capWidth / 2 - GLOW_PX,
      y: (isUpright ? capAt : height / 2) - capHeight / 2 - GLOW_PX,
      width: capWidth + 2 * GLOW_PX,
      height: capHeight + 2 * GLOW_PX,
    }
    // The groove would shine through a pale one.
    pen.clearRect(place.x + GLOW_PX, place.y + GLOW_PX, capWidth, capHeight)
    stamp(pen, place, [theme, accent, isHeld, isUpright], (face) => {
      face.translate(GLOW_PX, GLOW_PX)
      drawCap(face, { capWidth, capHeight, isUpright, isHeld, accent, theme })
    })
    pen.globalAlpha = 1
    if (readout) drawReadout(pen, formatDb(value), readout, { width, height, theme })
  }
}

function marksOf(lengthPx: number): readonly number[] {
  if (lengthPx < SHORT_PX.none) return []
  return lengthPx < SHORT_PX.notAll ? SCALE.filter((db) => db !== -40) : SCALE
}

interface Groove extends Pick<FaderLook, 'isUpright' | 'theme'>, Size {
  capPx: number
}

function drawGroove(pen: Pen, { width, height, isUpright, capPx, theme }: Groove) {
  const { divider, background } = theme.palette
  const middle = (isUpright ? width : height) / 2
  const lengthPx = (isUpright ? height : width) - 2 * BLEED_PX - capPx
  for (const [inset, color] of [[0, divider] as const, [1, background.default] as const]) {
    const [from, long, across] = [BLEED_PX + capPx / 2 + inset, lengthPx - 2 * inset, 4 - 2 * inset]
    pen.fillStyle = color
    if (isUpright) fillRounded(pen, middle - across / 2, from, across, long, 2 - inset)
    else fillRounded(pen, from, middle - across / 2, long, across, 2 - inset)
  }
}

function drawReadout(pen: Pen, level: string, readout: Readout, { width, height, theme }: Size & { theme: Theme }) {
  const { belowPx, asidePx, sizePx, weight, color, unit = '' } = readout
  pen.font = `${weight} ${sizePx}px ${theme.wing.fonts.mono}`
  pen.textAlign = 'center'
  pen.textBaseline = 'middle'
  pen.fillStyle = theme.palette.text[color]
  // Squeezed where there is no room: a number that is cut is another number.
  const room = width - 2 * Math.abs(asidePx)
  pen.fillText(level + unit, width / 2 + asidePx, height - BLEED_PX + belowPx, room)
}

interface Size {
  width: number
  height: number
}

/** To the left: at the right is the meter, and they would read as its levels. */
function drawMarks(pen: Pen, marks: readonly { db: number; y: number }[], { palette, wing }: Theme) {
  pen.font = `9px ${wing.fonts.mono}`
  pen.textAlign = 'right'
  pen.textBaseline = 'middle'
  pen.fillStyle = palette.text.secondary
  for (const { db, y } of marks) pen.fillText(db > 0 ? `+${db}` : `${db}`, BLEED_PX + MARK_PX.width, y)
}

interface CapLook extends Pick<FaderLook, 'isUpright' | 'isHeld' | 'accent' | 'theme'> {
  capWidth: number
  capHeight: number
}

function drawCap(pen: Pen, { capWidth, capHeight, isUpright, isHeld, accent, theme: { palette } }: CapLook) {
  pen.shadowColor = isHeld ? palette.primary.main : 'rgb(0 0 0 / 45%)'
  // Shadows are measured in the screen's pixels, whatever the pen's scale.
  pen.shadowBlur = (isHeld ? 10 : 5) * devicePixelRatio
  pen.shadowOffsetY = (isHeld ? 0 : 2) * devicePixelRatio
  pen.fillStyle = isHeld ? palette.primary.main : '#0b0d0f'
  fillRounded(pen, 0, 0, capWidth, capHeight, 4)
  pen.shadowColor = 'transparent'

  const shades = pen.createLinearGradient(0, 0, isUpright ? 0 : capWidth, isUpright ? capHeight : 0)
  for (const [at, shade] of CAP_SHADES) shades.addColorStop(at, shade)
  pen.fillStyle = shades
  fillRounded(pen, 1, 1, capWidth - 2, capHeight - 2, 3)

  // The cap is dark in every theme, so its line is a light colour of each.
  pen.fillStyle = palette.mode === 'dark' ? palette.text.primary : palette.background.paper
  if (accent) pen.fillStyle = resolved(accent)
  if (isUpright) fillRounded(pen, 4, capHeight / 2 - 1.5, capWidth - 8, 3, 1)
  else fillRounded(pen, capWidth / 2 - 1.5, 4, 3, capHeight - 8, 1)
}

/** Safari has `roundRect` from 16 on only. */
function fillRounded(pen: Pen, x: number, y: number, width: number, height: number, radius: number) {
  const [right, bottom] = [x + width, y + height]
  pen.beginPath()
  pen.moveTo(x + radius, y)
  pen.arcTo(right, y, right, bottom, radius)
  pen.arcTo(right, bottom, x, bottom, radius)
  pen.arcTo(x, bottom, x, y, radius)
  pen.arcTo(x, y, right, y, radius)
  pen.fill()
}

/** A canvas knows no variables of the page. */
const resolved = (color: string) =>
  color.replace(/^var\((--[\w-]+)\)$/, (_, name: string) =>
    getComputedStyle(document.documentElement).getPropertyValue(name).trim(),
  )
