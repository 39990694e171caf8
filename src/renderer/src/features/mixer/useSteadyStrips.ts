import {
  type MouseEvent,
  type PointerEvent,
  type RefObject,
  type SyntheticEvent,
  useEffectEvent,
  useLayoutEffect,
  useRef,
  useState,
} from 'react'
import { useShallow } from 'zustand/react/shallow'
import type { StripId } from '../../../../shared/domain/entities'
import { isHeldIn } from '../../components/gestures/useHeldPointer'
import { notify } from '../../services/notices'
import { useUiStore } from '../../state/uiStore'

/** A hand that was on its way when the strips moved has come down by then. */
const LATE_MS = 1000

interface Shown {
  strips: readonly StripId[]
  /** What hands in this window had chosen. */
  choice: unknown
  /** What stood in the row until it changed by itself, and how wide each strip was. */
  before: readonly { strips: readonly StripId[]; widthPx: number; until: number }[]
}

/**
 * The strips to draw in a row. What a hand in this window chooses is there at once. What changes by itself, such as a
 * DCA's members with a cue, waits until no control is held: a fade would stop halfway. Just after it, a press where
 * another strip stood does nothing: it would open the neighbour's microphone.
 */
export function useSteadyStrips(due: readonly StripId[], row: RefObject<HTMLElement | null>) {
  const choice = useUiStore(
    useShallow(({ mixerBankStart, mixerSet, sofTarget, spill }) => [mixerBankStart, mixerSet, sofTarget, spill]),
  )
  const [{ strips, ...shown }, show] = useState<Shown>({ strips: due, choice, before: [] })
  if (shown.choice !== choice) show({ strips: due, choice, before: [] })

  const widthPx = () => row.current?.firstElementChild?.getBoundingClientRect().width ?? 0
  const recent = () => shown.before.filter(({ until }) => performance.now() - until < LATE_MS)

  const follow = () => {
    if (due === strips || !row.current || isHeldIn(row.current)) return
    const left = { strips, widthPx: widthPx(), until: performance.now() }
    show({ strips: due, choice, before: [...recent(), left] })
  }
  const followDue = useEffectEvent(follow)
  // biome-ignore lint/correctness/useExhaustiveDependencies: it follows what is due
  useLayoutEffect(() => followDue(), [due])

  const isRefused = useRef(false)
  const refuse = (event: SyntheticEvent) => {
    if (isRefused.current) event.stopPropagation()
  }
  const hands = {
    onLostPointerCapture: follow,
    onPointerDownCapture(event: PointerEvent<HTMLElement>) {
      const { currentTarget, clientX } = event
      const px = clientX - currentTarget.getBoundingClientRect().left + currentTarget.scrollLeft
      const strip = strips[Math.floor(px / widthPx())]
      isRefused.current = recent().some((then) => then.strips[Math.floor(px / then.widthPx)] !== strip)
      if (isRefused.current) notify('warning', 'The strips have just changed places: press again.')
      refuse(event)
    },
    onClickCapture(event: MouseEvent) {
      // The keyboard's own clicks follow no pointer that came too late.
      if (event.detail > 0) refuse(event)
    },
  }
  return { strips, hands }
}
