import { styled } from '@mui/material/styles'
import { memo } from 'react'
import { type StripId, stripKindOf } from '../../../../shared/domain/entities'
import { isMain, stripSilence } from '../../../../shared/domain/outlets'
import { useStripLabel } from '../../components/strip/stripIdentity'
import { useStripMark } from '../../components/strip/stripMark'
import { useConsoleStore } from '../../state/consoleStore'
import { usePlaysOnlyIn } from '../../state/playsOnlyIn'
import { useUiStore } from '../../state/uiStore'

/**
 * Lies over the small meters of these strips, which stay dark for one that is down but that a main gets before its fader.
 * With sends on the faders the strips don't say that either.
 */
export const PastFaderMarks = memo(function PastFaderMarks({ strips }: { strips: readonly StripId[] }) {
  const hasSends = useUiStore(({ sofTarget }) => sofTarget !== undefined)
  if (hasSends) return null
  const width = 100 / strips.length
  return strips.map((strip, place) => <PastFaderMark key={strip} strip={strip} left={place * width} width={width} />)
})

interface PastFaderMarkProps {
  strip: StripId
  /** Both in per cent of the row of meters. */
  left: number
  width: number
}

function PastFaderMark({ strip, ...place }: PastFaderMarkProps) {
  const mixes = usePlaysOnlyIn(strip)
  // The foyer or the press hears it, too.
  const isDown = useConsoleStore(({ values }) => stripSilence(values, strip) === 'down')
  const isHeard = mixes?.some((mix) => isMain(mix) || (isDown && stripKindOf(mix) === 'mtx'))
  return isHeard ? <Mark strip={strip} {...place} /> : null
}

/** In the words and the colour of the strip's own mark. */
function Mark({ strip, left, width }: PastFaderMarkProps) {
  const label = useStripLabel(strip)
  const mark = useStripMark(strip)
  return <Bar role="img" title={`${label} ${mark?.spoken}`} style={{ left: `${left}%`, width: `${width}%` }} />
}

const Bar = styled('span')({
  position: 'absolute',
  top: 0,
  bottom: 0,
  borderRight: '1px solid transparent',
  background: 'var(--cv-sof) padding-box',
})
