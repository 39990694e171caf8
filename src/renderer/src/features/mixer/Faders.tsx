import { type RefCallback, useCallback, useEffectEvent, useLayoutEffect, useRef } from 'react'
import { stripKindOf } from '../../../../shared/domain/entities'
import { clamp } from '../../../../shared/utils/faderLaw'
import { useElementSize } from '../../components/gestures/useElementSize'
import type { FaderBank } from '../../components/strip/faderBanks'
import { StripRow } from '../../components/strip/StripRow'
import { mixerScroll } from '../../state/mixerScroll'
import { useSessionStore } from '../../state/sessionStore'
import { useUiStore } from '../../state/uiStore'
import { ChannelStrip } from './ChannelStrip'
import { LEAST_STRIP_PX, stripShape } from './stripShape'
import { useSteadyStrips } from './useSteadyStrips'

interface FadersProps {
  /** As `viewKey` names it. */
  view: string
  /** Its strips share the width. Where it holds all of the view, each is as wide as the user prefers. */
  bank: FaderBank | undefined
  /** Takes the element that scrolls. */
  ref: RefCallback<HTMLDivElement>
}

/** In pixels. A low strip has its keys beside its fader. */
const STRIP_PX = { least: 64, low: 126, most: 160 }

/** The strips of a bank, as wide and as long as the window allows. */
export function Faders({ view, bank: due, ref }: FadersProps) {
  const [area, { width, height }] = useElementSize<HTMLDivElement>()
  const preferred = useSessionStore(({ profile }) => profile?.preferences.stripWidth ?? 88)
  const sof = useUiStore((ui) => ui.sofTarget)

  const row = useRef<HTMLDivElement>(null)
  const { bank, hands } = useSteadyStrips(due, row)
  const { strips, index, size } = bank ?? NO_BANK
  const holdRow = useCallback(
    (element: HTMLDivElement | null) => {
      row.current = element
      return ref(element)
    },
    [ref],
  )
  const hasStrips = width > 0
  const shape = stripShape(height, {
    hasCurves: strips.some((strip) => stripKindOf(strip) !== 'dca'),
    byFinger: matchMedia('(pointer: coarse)').matches,
  })
  const least = shape.isLow ? STRIP_PX.low : STRIP_PX.least
  const stripWidth = size ? clamp(Math.floor(width / strips.length), least, STRIP_PX.most) : Math.max(preferred, least)

  const first = index * size
  const scrollBack = useEffectEvent(() => {
    const place = mixerScroll.left - first
    row.current?.scrollTo({ left: place < strips.length ? place * stripWidth : 0, behavior: 'instant' })
  })
  // biome-ignore lint/correctness/useExhaustiveDependencies: banks of another size begin with other strips
  useLayoutEffect(() => {
    if (hasStrips) scrollBack()
  }, [hasStrips, size])
  const noteScroll = () => {
    if (hasStrips && row.current)
      Object.assign(mixerScroll, { view, left: first + row.current.scrollLeft / stripWidth })
  }
  // Another bank may lie there without any scrolling.
  useLayoutEffect(noteScroll)

  return (
    <StripRow room={area} scroller={holdRow} minHeight={LEAST_STRIP_PX} onScroll={noteScroll} {...hands}>
      {/* The first measurement comes before the first picture: nothing is drawn twice. */}
      {hasStrips &&
        strips.map((strip, place) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: another bank takes over the strips that are there
          <ChannelStrip key={place} strip={strip} sof={sof} width={stripWidth} {...shape} />
        ))}
    </StripRow>
  )
}

const NO_BANK: Pick<FaderBank, 'strips' | 'index' | 'size'> = { strips: [], index: 0, size: 0 }
