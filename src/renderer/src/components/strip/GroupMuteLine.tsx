import { styled } from '@mui/material/styles'
import type { StripId } from '../../../../shared/domain/entities'
import { type StripMark, silenced, useAltSource, useSendMark, useSendMutedBy, useStripMark } from './stripMark'

interface GroupMuteLineProps {
  strip: StripId
  label: string
  /** The mix whose sends are on the faders. */
  mix?: StripId | undefined
}

/** Why a strip, or its send, is silent though its MUTE key is dark and its fader up. */
export const GroupMuteLine = ({ mix, ...strip }: GroupMuteLineProps) =>
  mix ? <SendMuteLine {...strip} mix={mix} /> : <StripMuteLine {...strip} />

function StripMuteLine({ strip, label }: GroupMuteLineProps) {
  return <MarkLine label={label} mark={useStripMark(strip)} />
}

function SendMuteLine({ strip, label, mix }: GroupMuteLineProps & { mix: StripId }) {
  const by = useSendMutedBy(strip, mix)
  const alt = useAltSource(strip)
  const mark = useSendMark(strip, mix) ?? (by ? silenced(by) : alt)
  return <MarkLine label={label} mark={mark} />
}

/** Keeps its place while there is nothing to say. */
const MarkLine = ({ label, mark }: { label: string; mark: StripMark | undefined }) =>
  mark ? (
    <MuteLine
      role="img"
      aria-label={`${label} ${mark.spoken}`}
      data-heard={mark.isHeard}
      data-long={mark.text.length > 'MAIN↓ BUS 1'.length}
    >
      {mark.text}
    </MuteLine>
  ) : (
    <MuteLine />
  )

const MuteLine = styled('div')({
  height: 12,
  // On the narrowest strips it needs their whole width.
  margin: '-4px -5px',
  fontSize: 'min(9px, 0.75em)',
  fontWeight: 800,
  lineHeight: '12px',
  textAlign: 'center',
  whiteSpace: 'nowrap',
  color: 'var(--cv-mute)',
  '&[data-heard]': { color: 'var(--cv-sof)' },
  // The next strip would cover the last digit: BUS 12 would read as BUS 1.
  '&[data-long=true]': { fontSize: 'min(9px, 0.68em)' },
  '[data-low=true] &': { height: 22, margin: 0, lineHeight: '11px', whiteSpace: 'normal' },
})
