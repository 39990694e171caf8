import { useContext } from 'react'
import type { StripId } from '../../../../../shared/domain/entities'
import { P, paramKey } from '../../../../../shared/domain/params'
import { useSilencerName } from '../../../state/useSilencerName'
import { MUTED_BY, type StripMark, useStripMark } from '../../strip/stripMark'
import { ShownControlsContext } from '../layoutRuntime'

/**
 * What else silences the strip of a key that mutes or opens it: by its own light it would look live. The rest such a key
 * leaves to the strip's fader beside it.
 */
export function useMuteReason(strip: StripId): StripMark | undefined {
  const mark = useStripMark(strip)
  const silencer = useSilencerName(strip, mark?.group)
  const isToldByFader = useContext(ShownControlsContext).has(paramKey(strip, P.fader))
  if (!mark?.group) return isToldByFader ? undefined : mark
  return silencer ? { text: `${MUTED_BY[mark.group].short} · ${silencer}`, spoken: `${mark.spoken} ${silencer}` } : mark
}
