import { clamp } from '../../../../shared/utils/faderLaw'

/** A pointer that pulls a control along its travel. All pixels grow in the direction in which the value does. */
export interface Pull {
  /** Where the control stood (0 to 1) and the pointer was when this pull, at this ratio, began. */
  fromPosition: number
  fromPx: number
  /** Where the pointer is now. */
  px: number
  /** 1 moves the control with the pointer; less moves it more finely. */
  ratio: number
  /** The length of the travel at the last move. */
  travelPx?: number
}

export const beginPull = (position: number, px: number, ratio: number): Pull => ({
  fromPosition: position,
  fromPx: px,
  px,
  ratio,
})

/**
 * The same pull with the pointer at another place. It counts from the press, so that nothing the console says
 * meanwhile moves the control under the finger. Fine mode begins where the control has got to: counted from the
 * press as well, pressing Shift in the middle of a move would throw the level back. So does another length of the
 * travel: a notice that makes all faders a little shorter must not make a held one louder.
 */
export function continuePull(pull: Pull, px: number, ratio: number, travelPx: number): Pull {
  const travelledPx = pull.travelPx ?? travelPx
  if (ratio === pull.ratio && travelPx === travelledPx) return { ...pull, px, travelPx }
  return { ...beginPull(pulledPosition(pull, travelledPx), pull.px, ratio), px, travelPx }
}

/** Where the pull has brought the control, from 0 to 1. */
export const pulledPosition = ({ fromPosition, fromPx, px, ratio }: Pull, travelPx: number): number =>
  clamp(fromPosition + ((px - fromPx) / travelPx) * ratio, 0, 1)
