import type { RefCallback } from 'react'
import { type StripId, stripKindOf } from '../../../../shared/domain/entities'
import { clamp } from '../../../../shared/utils/faderLaw'
import { useElementSize } from '../../components/gestures/useElementSize'
import { StripRow } from '../../components/strip/StripRow'
import { useSessionStore } from '../../state/sessionStore'
import { useUiStore } from '../../state/uiStore'
import { ChannelStrip } from './ChannelStrip'
import { thumbnailsHeight } from './StripThumbnails'

interface FadersProps {
  strips: readonly StripId[]
  /** The strips share the width. Otherwise each is as wide as the user prefers. */
  fill: boolean
  /** Takes the element that scrolls. */
  ref: RefCallback<HTMLDivElement>
}

/** What a strip takes besides its fader and its thumbnails, and the fader's travel, in pixels. */
const REST_PX = 276
const FADER_PX = { min: 160, max: 520 }
const STRIP_PX = { min: 64, max: 160 }
/** Of a thumbnail: fingers get the taller one wherever it leaves the fader a good length. */
const THUMB_PX = { mouse: 28, finger: 40, leavesFader: 240 }

/** The strips of a bank, as wide and as long as the window allows. */
export function Faders({ strips, fill, ref }: FadersProps) {
  const [area, { width, height }] = useElementSize<HTMLDivElement>()
  const preferred = useSessionStore(({ profile }) => profile?.preferences.stripWidth ?? 88)
  const sof = useUiStore((ui) => ui.sofTarget)

  const hasThumbnails = strips.some((strip) => stripKindOf(strip) !== 'dca')
  const besides = (thumbPx: number) => REST_PX + (hasThumbnails ? thumbnailsHeight(thumbPx) + 6 : 0)
  const isRoomy = height - besides(THUMB_PX.finger) >= THUMB_PX.leavesFader
  const thumbHeight = isRoomy && matchMedia('(pointer: coarse)').matches ? THUMB_PX.finger : THUMB_PX.mouse
  const besidesPx = besides(thumbHeight)
  const sizes = {
    width: fill ? clamp(Math.floor(width / strips.length), STRIP_PX.min, STRIP_PX.max) : preferred,
    faderHeight: clamp(height - besidesPx, FADER_PX.min, FADER_PX.max),
    thumbHeight,
  }
  return (
    <StripRow room={area} scroller={ref} minHeight={besidesPx + FADER_PX.min}>
      {/* The first measurement comes before the first picture: nothing is drawn twice. */}
      {width > 0 &&
        strips.map((strip, place) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: another bank takes over the strips that are there
          <ChannelStrip key={place} strip={strip} sof={sof} {...sizes} />
        ))}
    </StripRow>
  )
}
