/*
 * Carries an item from one element to another by pointer events instead of the browser's own drag
 * and drop. Targets register in a set that the whole module shares, and a source listens for
 * presses on its element. Once the pointer has moved far enough, or a finger has rested, a copy of
 * the element follows it and each move looks up the matching target beneath. A release drops the
 * item there; a cancelled pointer or a source that goes away ends the drag without a drop.
 */
import { type RefCallback, useEffect, useEffectEvent, useState } from 'react'
import { REST_MS } from '../../components/gestures/readMovement'
import { useSessionStore } from '../../state/sessionStore'

/** In px. Less is an unsteady click. */
const MOVE_MIN = 4

export type DragPoint = Pick<PointerEvent, 'clientX' | 'clientY'>

/**
 * `onOver` is called for each move above the target. `onLeave` also comes right before `onDrop`,
 * so a highlight needs clearing only there.
 */
interface DropTarget<Item> {
  onOver?(item: Item, at: DragPoint): void
  onLeave?(): void
  onDrop(item: Item, at: DragPoint): void
}

interface PlacedTarget extends DropTarget<unknown> {
  type: string
  element: Element
}

const targets = new Set<PlacedTarget>()

/** The element that takes the reference can be dropped on the targets of the same type. A click on it stays a click. */
export function useDragSource<Item>(type: string, item: Item): { ref: RefCallback<HTMLElement>; dragging: boolean } {
  const [source, setSource] = useState<HTMLElement | null>(null)
  const [dragging, setDragging] = useState(false)
  // Sees the type and item of the latest render although the listeners stay attached. A drag keeps
  // the item with which it began.
  const takeUp = useEffectEvent((from: HTMLElement, at: DragPoint): Drag => {
    setDragging(true)
    const drag = startDrag(type, item, from, at)
    return {
      move: drag.move,
      end(dropped) {
        setDragging(false)
        drag.end(dropped)
      },
    }
  })
  // Depends on the element alone: attaching anew on each render would run the cleanup, which ends
  // a drag under way.
  useEffect(() => (source ? offerDrags(source, takeUp) : undefined), [source])
  return { ref: setSource, dragging }
}

export function useDropTarget<Item>(type: string, target: DropTarget<Item>): RefCallback<Element> {
  const [element, setElement] = useState<Element | null>(null)
  // Runs after every render, as it has no dependency list, so the registered handlers are the
  // current ones.
  useEffect(() => {
    if (!element) return undefined
    const placed = { ...target, type, element } as PlacedTarget
    targets.add(placed)
    return () => void targets.delete(placed)
  })
  return setElement
}

interface Drag {
  move(to: DragPoint): void
  end(dropped: boolean): void
}

function offerDrags(source: HTMLElement, takeUp: (source: HTMLElement, at: DragPoint) => Drag): () => void {
  // Lasts as long as the source is attached; `released` below lasts for one press.
  const gone = new AbortController()
  let isPressed = false
  let drag: Drag | undefined

  function follow(press: PointerEvent) {
    const isTouch = press.pointerType === 'touch'
    // Only the primary button starts a press, and a second pointer is ignored while one is down.
    if (press.button !== 0 || isPressed || (isTouch && !touchDrags())) return
    isPressed = true
    const released = new AbortController()
    const begin = () => {
      drag = takeUp(source, press)
    }
    // A shorter touch is a tap, and one that moves off scrolls.
    const hold = isTouch ? setTimeout(begin, REST_MS) : undefined
    // Every way out of a press comes through here. Without a drag, as after a plain click, it only
    // tidies up.
    const end = (dropped: boolean) => {
      isPressed = false
      clearTimeout(hold)
      released.abort()
      drag?.end(dropped)
      drag = undefined
    }
    const on = (event: 'pointermove' | 'pointerup' | 'pointercancel', handle: (event: PointerEvent) => void) =>
      source.addEventListener(event, (each) => each.pointerId === press.pointerId && handle(each), released)

    on('pointermove', (move) => {
      // Moving by 3 and 2 px makes about 3.6, still a click; 4 and 0 reach the limit.
      const isFar = Math.hypot(move.clientX - press.clientX, move.clientY - press.clientY) >= MOVE_MIN
      // A busy page hears of a quick finger late: by then it seems to have rested.
      if (isFar && isTouch && (!drag || move.timeStamp - press.timeStamp < REST_MS)) return end(false)
      if (isFar && !drag) begin()
      drag?.move(move)
    })
    on('pointerup', () => end(true))
    on('pointercancel', () => end(false))
    gone.signal.addEventListener('abort', () => end(false), released)
    // Moves and the release now arrive at the source even when the pointer is far outside it.
    source.setPointerCapture(press.pointerId)
  }

  source.addEventListener('pointerdown', follow, gone)
  // Else the page scrolls under the finger and takes the pointer away.
  source.addEventListener('touchmove', (event) => drag && event.preventDefault(), {
    signal: gone.signal,
    passive: false,
  })
  return () => gone.abort()
}

/**
 * Without an open profile the comparison is with undefined, so touch may drag.
 */
const touchDrags = () => useSessionStore.getState().profile?.preferences.touchMode !== 'off'

function startDrag(type: string, item: unknown, source: HTMLElement, start: DragPoint): Drag {
  const picture = pictureOf(source)
  let at = start
  let over: PlacedTarget | undefined
  return {
    move(to) {
      at = to
      picture.style.translate = `${to.clientX - start.clientX}px ${to.clientY - start.clientY}px`
      // Finds what lies beneath the picture, since that one takes no pointer events.
      const under = document.elementFromPoint(to.clientX, to.clientY)
      const next = [...targets].find((target) => target.type === type && target.element.contains(under))
      // Compared by element, because a render during the drag replaces the target's object but not
      // its element.
      if (over && over.element !== next?.element) over.onLeave?.()
      over = next
      over?.onOver?.(item, to)
    },
    end(dropped) {
      picture.remove()
      if (dropped) ignoreNextClick(source)
      over?.onLeave?.()
      // Drops at the point of the last move. A drag that never moved has no target and drops
      // nothing.
      if (dropped) over?.onDrop(item, at)
    },
  }
}

/** What follows the pointer. */
function pictureOf(source: HTMLElement): HTMLElement {
  const picture = source.cloneNode(true) as HTMLElement
  const { left, top, width, height } = source.getBoundingClientRect()
  picture.style.cssText += `position: fixed; left: ${left}px; top: ${top}px; width: ${width}px; height: ${height}px;
    margin: 0; opacity: 0.8; pointer-events: none; z-index: 1500`
  document.body.append(picture)
  return picture
}

/** The browser makes a click of every press that ends on its element, however far it went in between. */
function ignoreNextClick(source: HTMLElement): void {
  const passed = new AbortController()
  source.addEventListener('click', (event) => event.stopPropagation(), { capture: true, signal: passed.signal })
  // The click follows the release directly, so the blocker goes right after it and later clicks
  // get through, even if none came.
  setTimeout(() => passed.abort())
}
