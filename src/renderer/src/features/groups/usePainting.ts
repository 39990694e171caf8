import { type PointerEvent, useEffect } from 'react'
import { create } from 'zustand'
import { isStripId, type StripId } from '../../../../shared/domain/entities'
import { type GroupKind, isGroupMember } from '../../../../shared/domain/groupTags'
import { P, type ParamKey, paramKey } from '../../../../shared/domain/params'
import { useHeldPointer } from '../../components/gestures/useHeldPointer'
import { mayRegroup } from '../../components/strip/mayRegroup'
import { groupService, type MembershipEdit } from '../../services/groupService'
import { getParam } from '../../state/consoleStore'

/** Marks a cell on the page, so that a place on the screen leads back to it. */
export const cellId = (strip: StripId, kind: GroupKind, index: number) => `${strip}|${kind}|${index}`

export const tagsKey = (strip: StripId): ParamKey => paramKey(strip, P.tags)

type Painted = Readonly<Record<string, boolean>>

/** What a drag has painted and the console does not have yet, by strip and cell. */
export const usePaintPreview = create<Readonly<Record<StripId, Painted>>>()(() => ({}))

interface Point {
  x: number
  y: number
}

interface Stroke {
  member: boolean
  edits: MembershipEdit[]
  /** Where the pointer was last. */
  at: Point
}

/**
 * A press flips a cell, and a drag gives every cell that it crosses the same state. The console hears of it at the end.
 * A finger that scrolls to the next strips puts none of them into a group.
 */
export function usePainting(mayTag: (strip: StripId) => boolean) {
  // A stroke that ends with its grid, because the console went, never reaches a console.
  useEffect(() => () => usePaintPreview.setState({}, true), [])
  return useHeldPointer<Stroke>({
    travel: 'both',
    press(event) {
      const at = pointOf(event)
      const cell = cellAt(at)
      if (!cell || !mayTag(cell.strip)) return undefined
      const stroke = { member: !isStoredMember(cell), edits: [], at }
      paint(stroke, cell)
      return stroke
    },
    move(event, stroke) {
      for (const to of pathOf(event)) {
        for (const point of pointsBetween(stroke.at, to)) {
          const cell = cellAt(point)
          if (cell && mayTag(cell.strip)) paint(stroke, cell)
        }
        stroke.at = to
      }
    },
    release({ type }, { edits }) {
      const isSwipe = edits.length === 1 && type !== 'pointerup'
      if (isSwipe) takeOff(edits)
      else void send(edits)
    },
  }).handlers
}

type Cell = Pick<MembershipEdit, 'strip' | 'kind' | 'index'>

function paint({ member, edits }: Stroke, { strip, kind, index }: Cell): void {
  if (edits.some((edit) => edit.strip === strip && edit.kind === kind && edit.index === index)) return
  edits.push({ strip, kind, index, member })
  const painted = usePaintPreview.getState()[strip]
  usePaintPreview.setState({ [strip]: { ...painted, [cellId(strip, kind, index)]: member } })
}

async function send(edits: readonly MembershipEdit[]): Promise<void> {
  if (await mayRegroup(edits)) await groupService.apply(edits)
  takeOff(edits)
}

/** The next stroke may be under way: only what this one painted goes. */
function takeOff(edits: readonly MembershipEdit[]): void {
  const left = { ...usePaintPreview.getState() }
  for (const { strip, kind, index } of edits) {
    const { [cellId(strip, kind, index)]: _, ...others } = left[strip] ?? {}
    if (Object.keys(others).length > 0) left[strip] = others
    else delete left[strip]
  }
  usePaintPreview.setState(left, true)
}

function isStoredMember({ strip, kind, index }: Cell): boolean {
  const tags = getParam(tagsKey(strip))
  return isGroupMember(typeof tags === 'string' ? tags : '', kind, index)
}

const pointOf = ({ clientX, clientY }: Pick<PointerEvent, 'clientX' | 'clientY'>): Point => ({ x: clientX, y: clientY })

/** Browsers tell of one move a frame, and some of them where it has led. Without that, corners would be cut. */
const pathOf = ({ nativeEvent }: PointerEvent): Point[] =>
  [...(nativeEvent.getCoalescedEvents?.() ?? []), nativeEvent].map(pointOf)

/** Well below the size of a cell. */
const STEP_PX = 12

/** A quick hand moves several cells from one event to the next: none of them may be left out. */
function pointsBetween(from: Point, to: Point): Point[] {
  const steps = Math.max(1, Math.ceil(Math.hypot(to.x - from.x, to.y - from.y) / STEP_PX))
  return Array.from({ length: steps }, (_, at) => {
    const part = (at + 1) / steps
    return { x: from.x + (to.x - from.x) * part, y: from.y + (to.y - from.y) * part }
  })
}

/** By its place on the screen: while a pointer is captured its events name the whole grid. */
function cellAt({ x, y }: Point): Cell | undefined {
  const cell = document.elementFromPoint(x, y)?.closest<HTMLElement>('[data-cell]')
  const [strip = '', kind, index] = cell?.dataset.cell?.split('|') ?? []
  return isStripId(strip) && (kind === 'dca' || kind === 'mgrp') ? { strip, kind, index: Number(index) } : undefined
}
