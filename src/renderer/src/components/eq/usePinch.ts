import { type PointerEvent, type RefCallback, useCallback, useRef, useState } from 'react'
import { UNSTEADY_PX } from '../gestures/readMovement'
import type { Point } from '../gestures/svgPoint'
import { capture, takeControlAway } from '../gestures/useHeldPointer'
import type { EqGraphActions, EqGraphBand } from './eqBand'
import { beginPinch, type EqLimits, type Pinch, pinchedQ, pointOf } from './eqEdits'
import { type EqHand, letGo, takeHold } from './eqHand'
import { HANDLE_PX } from './handlePlaces'

interface PinchOptions {
  bands: readonly EqGraphBand[]
  /** Where the handle of each band stands on the graph. */
  places: readonly Point[]
  limits: EqLimits
  disabled: boolean
  hands: Map<string, EqHand>
  actions: EqGraphActions
}

interface Finger extends Point {
  /** When it came down. */
  at: number
  /** The band that it came down on, or has pinched. */
  band: string | undefined
}

/** Fingers of one hand come down within this time. One that lies there longer holds the tablet, and joins no pull. */
const ONE_HAND_MS = 500

/**
 * Two fingers widen or narrow the band between them. Fingertips don't fit on its handle together: they come down beside
 * it, also on its neighbours, and as long as both are there no band moves.
 */
export function usePinch({ bands, places, limits, disabled, hands, actions }: PinchOptions) {
  const [fingers] = useState(() => new Map<number, Finger>())
  const pinch = useRef<Pinch & { band: string }>(undefined)
  /** The band between two fingers that are on a handle each, until they show whether they pinch it or pull those. */
  const between = useRef<string>(undefined)

  const ref = useCallback<RefCallback<Element>>((graph) => {
    const keepPage = (event: Event) => {
      if ((pinch.current || between.current) && event.cancelable) event.preventDefault()
    }
    graph?.addEventListener('touchmove', keepPage, { passive: false })
    return () => graph?.removeEventListener('touchmove', keepPage)
  }, [])

  function begin(graph: Element, id: string) {
    const band = bands.find((each) => each.id === id)
    const [first, second] = fingers.values()
    if (!band || !first || !second) return
    for (const [pointerId, finger] of fingers) {
      takeControlAway(pointerId)
      capture(graph, pointerId)
      finger.band = id
    }
    actions.onSelect?.(id)
    const hand: EqHand = { id, isPulling: false }
    if (band.fixedQ || !takeHold(hand, actions)) return
    hands.set(id, hand)
    pinch.current = { band: id, ...beginPinch(band, [first, second]) }
  }

  function end() {
    if (pinch.current) letGo(hands, pinch.current.band, actions)
    pinch.current = undefined
  }

  function lift({ pointerId }: PointerEvent) {
    const finger = fingers.get(pointerId)
    fingers.delete(pointerId)
    between.current = undefined
    if (finger && pinch.current?.fingers.includes(finger)) end()
  }

  return {
    ref,
    onPointerDownCapture({ isPrimary, pointerType }: PointerEvent) {
      if (!isPrimary || pointerType !== 'touch') return
      // The only finger on the screen: the browser has kept the last release to itself.
      fingers.clear()
      end()
    },
    /** The handle under the finger has taken it before. */
    onPointerDown(event: PointerEvent) {
      if (disabled || event.pointerType !== 'touch') return
      const { pointerId, timeStamp: at } = event
      const band = [...hands.values()].find((hand) => hand.pointerId === pointerId)?.id
      fingers.set(pointerId, { ...pointOf(event), at, band })
      between.current = undefined
      const [first, second, third] = fingers.values()
      if (!first || !second || third) return
      const { left, top } = event.currentTarget.getBoundingClientRect()
      const middle = { x: (first.x + second.x) / 2 - left, y: (first.y + second.y) / 2 - top }
      const id = meantBand(first, second, nearestBand(bands, places, middle))
      if (id && first.band && second.band) between.current = id
      else if (id) begin(event.currentTarget, id)
    },
    /** Before the handle under the finger hears of it. */
    onPointerMoveCapture(event: PointerEvent) {
      const finger = fingers.get(event.pointerId)
      if (!finger) return
      const point = pointOf(event)
      if (between.current) {
        const [first, second] = fingers.values()
        const way = { x: point.x - finger.x, y: point.y - finger.y }
        if (!first || !second || Math.hypot(way.x, way.y) < UNSTEADY_PX) return
        if (isAlong(way, { x: second.x - first.x, y: second.y - first.y })) begin(event.currentTarget, between.current)
        between.current = undefined
      }
      Object.assign(finger, point)
      const now = pinch.current
      if (now?.fingers.includes(finger)) actions.onGestureChange(now.band, { q: pinchedQ(now, limits) })
    },
    onPointerUp: lift,
    onPointerCancel: lift,
    onLostPointerCapture(event: PointerEvent) {
      // A handle tells it too, when its finger joins a pinch.
      if (event.target === event.currentTarget) lift(event)
    },
  }
}

/** Less than 45° off the line. */
const isAlong = (way: Point, line: Point): boolean =>
  Math.abs(way.x * line.x + way.y * line.y) > Math.abs(way.x * line.y - way.y * line.x)

interface NearBand {
  id: string
  px: number
}

/** Of those whose Q can be changed. */
function nearestBand(bands: readonly EqGraphBand[], places: readonly Point[], { x, y }: Point): NearBand | undefined {
  return bands
    .flatMap(({ id, fixedQ }, at) => {
      const place = places[at]
      return place && !fixedQ ? [{ id, px: Math.hypot(place.x - x, place.y - y) }] : []
    })
    .sort((a, b) => a.px - b.px)[0]
}

/** Undefined for fingers that don't pinch, such as two that drag a band each. */
function meantBand(first: Finger, second: Finger, near: NearBand | undefined): string | undefined {
  // Two fingers on a page that is zoomed mean to see all of it again.
  const isOneHand = second.at - first.at < ONE_HAND_MS && !document.body.hasAttribute('data-zoomed')
  if (near && isOneHand && near.px <= HANDLE_PX / 2) return near.id
  if (second.band && (first.band || !isOneHand)) return undefined
  const held = first.band ?? second.band
  return held ?? (near && isOneHand && near.px <= HANDLE_PX ? near.id : undefined)
}
