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
import { isHeldIn } from '../../components/gestures/useHeldPointer'
import type { FaderBank } from '../../components/strip/faderBanks'
import { notify } from '../../services/notices'
import { useUiStore } from '../../state/uiStore'

/** A hand that was on its way when the strips moved has come down by then. */
const LATE_MS = 1000

interface Row {
  bank: FaderBank | undefined
  /** Of each strip. */
  widthPx: number
  scrolledPx: number
}

interface Shown {
  bank: FaderBank | undefined
  /** What hands in this window had chosen. */
  choice: unknown
  /** The row as it was until it changed by itself. */
  before: readonly (Row & { until: number })[]
}

/**
 * The bank to draw in a row. What a hand in this window chooses is there at once. What changes by itself, such as a
 * DCA's members with a cue, or the size of the banks, which may come from another screen, waits until no control is held: a
 * fade would stop halfway. Just after it, a press where another strip stood does nothing: it would open the neighbour's
 * microphone.
 */
export function useSteadyStrips(due: FaderBank | undefined, row: RefObject<HTMLElement | null>) {
  const choice = useUiStore(
    useShallow(({ mixerBankStart, mixerSet, sofTarget, spill }) => [mixerBankStart, mixerSet, sofTarget, spill]),
  )
  const [{ bank, ...shown }, show] = useState<Shown>({ bank: due, choice, before: [] })
  const isResized = bank && due && bank.size !== due.size
  if (shown.choice !== choice) show({ bank: isResized ? bank : due, choice, before: [] })

  const now = (): Row => ({
    bank,
    widthPx: row.current?.firstElementChild?.getBoundingClientRect().width ?? 0,
    scrolledPx: row.current?.scrollLeft ?? 0,
  })
  const recent = () => shown.before.filter(({ until }) => performance.now() - until < LATE_MS)

  const follow = () => {
    if (due === bank || !row.current || isHeldIn(row.current)) return
    show({ bank: due, choice, before: [...recent(), { ...now(), until: performance.now() }] })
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
      const px = clientX - currentTarget.getBoundingClientRect().left
      const strip = stripAt(px, now())
      isRefused.current = recent().some((then) => stripAt(px, then) !== strip)
      if (isRefused.current) notify('warning', 'The strips have just changed places: press again.')
      refuse(event)
    },
    onClickCapture(event: MouseEvent) {
      // The keyboard's own clicks follow no pointer that came too late.
      if (event.detail > 0) refuse(event)
    },
  }
  return { bank, hands }
}

const stripAt = (px: number, { bank, widthPx, scrolledPx }: Row) =>
  bank?.strips[Math.floor((px + scrolledPx) / widthPx)]
