import { type RefCallback, useCallback, useLayoutEffect, useRef } from 'react'
import { type StripId, stripKindOf } from '../../../../shared/domain/entities'
import { clamp } from '../../../../shared/utils/faderLaw'
import { useElementSize } from '../../components/gestures/useElementSize'
import { StripRow } from '../../components/strip/StripRow'
import { mixerScroll } from '../../state/mixerScroll'
import { useSessionStore } from '../../state/sessionStore'
import { useUiStore } from '../../state/uiStore'
import { ChannelStrip } from './ChannelStrip'
import { LEAST_STRIP_PX, stripShape } from './stripShape'
import { useSteadyStrips } from './useSteadyStrips'

interface FadersProps {
  strips: readonly StripId[]
  /** The strips share the width. Otherwise each is as wide as the user prefers. */
  fill: boolean
  /** Takes the element that scrolls. */
  ref: RefCallback<HTMLDivElement>
}

/** In pixels. A low strip has its keys beside its fader. */
const STRIP_PX = { least: 64, low: 126, most: 160 }

/** The strips of a bank, as wide and as long as the window allows. */
export function Faders({ strips: due, fill, ref }: FadersProps) {
  const [area, { width, height }] = useElementSize<HTMLDivElement>()
  const preferred = useSessionStore(({ profile }) => profile?.preferences.stripWidth ?? 88)
  const sof = useUiStore((ui) => ui.sofTarget)

  const row = useRef<HTMLDivElement>(null)
  const { strips, hands } = useSteadyStrips(due, row)
  const holdRow = useCallback(
    (element: HTMLDivElement | null) => {
      row.current = element
      element?.addEventListener('scroll', () => {
        mixerScroll.leftPx = element.scrollLeft
      })
      return ref(element)
    },
    [ref],
  )
  const hasStrips = width > 0
  useLayoutEffect(() => {
    if (hasStrips) row.current?.scrollTo({ left: mixerScroll.leftPx, behavior: 'instant' })
  }, [hasStrips])

  const shape = stripShape(height, {
    hasCurves: strips.some((strip) => stripKindOf(strip) !== 'dca'),
    byFinger: matchMedia('(pointer: coarse)').matches,
  })
  const least = shape.isLow ? STRIP_PX.low : STRIP_PX.least
  const stripWidth = fill ? clamp(Math.floor(width / strips.length), least, STRIP_PX.most) : Math.max(preferred, least)
  return (
    <StripRow room={area} scroller={holdRow} minHeight={LEAST_STRIP_PX} {...hands}>
      {/* The first measurement comes before the first picture: nothing is drawn twice. */}
      {hasStrips &&
        strips.map((strip, place) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: another bank takes over the strips that are there
          <ChannelStrip key={place} strip={strip} sof={sof} width={stripWidth} {...shape} />
        ))}
    </StripRow>
  )
}
