import type { RefCallback } from 'react'
import { clamp } from '../../../../shared/utils/faderLaw'
import { useElementSize } from '../../components/gestures/useElementSize'

interface FaderRoom {
  /** What the rest of a strip takes of the measured element's height, in pixels. */
  besides: number
  /** The faders' height until the element has been measured. */
  atFirst: number
  most?: number
}

/** As long a fader as fits into the element that takes the reference, from 160 pixels up. */
export function useFaderHeight<T extends Element>({
  besides,
  atFirst,
  most = 560,
}: FaderRoom): [ref: RefCallback<T>, faderHeight: number] {
  const [ref, { height }] = useElementSize<T>()
  return [ref, height === 0 ? atFirst : clamp(height - besides, 160, most)]
}
