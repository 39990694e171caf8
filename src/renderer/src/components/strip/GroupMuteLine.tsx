import { styled } from '@mui/material/styles'
import { type StripId, stripDefaultLabel, stripKindOf } from '../../../../shared/domain/entities'
import { type GroupSilence, useGroupSilence, useMixSilence } from '../../state/groupSelectors'
import { usePastFader } from '../../state/pastFader'

export const MUTED_BY = {
  dca: { text: 'DCA MUTE', name: 'DCA' },
  mgrp: { text: 'MUTE GROUP', name: 'mute group' },
  dcaDown: { text: 'DCA −∞', name: 'a DCA that is down' },
} satisfies Record<GroupSilence, { text: string; name: string }>

interface GroupMuteLineProps {
  strip: StripId
  label: string
  /** The mix whose sends are on the faders. */
  mix?: StripId | undefined
}

/** Why a strip is silent though its MUTE key is dark and its fader up, or where it still plays with its fader down. */
export function GroupMuteLine({ strip, label, mix }: GroupMuteLineProps) {
  const group = useGroupSilence(strip)
  const mixes = usePastFader(strip)
  const isHeard = mix ? mixes.includes(mix) : mixes.length > 0
  if (group && !isHeard) return <Silenced label={label} by={MUTED_BY[group]} />
  if (mix) return <MixMuteLine mix={mix} label={label} />
  return isHeard ? <PastFaderLine mixes={mixes.map(stripDefaultLabel)} label={label} /> : <MuteLine />
}

function MixMuteLine({ mix, label }: { mix: StripId; label: string }) {
  const silence = useMixSilence(mix)
  if (!silence) return <MuteLine />
  const text = `${stripKindOf(mix).toUpperCase()} ${silence === 'muted' ? 'MUTE' : '−∞'}`
  return <Silenced label={label} by={{ text, name: `${stripDefaultLabel(mix)}, which is ${silence}` }} />
}

const PastFaderLine = ({ mixes, label }: { mixes: readonly string[]; label: string }) => (
  <MuteLine role="img" aria-label={`${label} still plays in ${mixes.join(', ')}`} style={{ color: 'var(--cv-sof)' }}>
    → {mixes.length === 1 ? mixes[0] : `${mixes.length} MIXES`}
  </MuteLine>
)

const Silenced = ({ label, by }: { label: string; by: { text: string; name: string } }) => (
  <MuteLine role="img" aria-label={`${label} muted by ${by.name}`}>
    {by.text}
  </MuteLine>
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
  '[data-low=true] &': { height: 22, margin: 0, lineHeight: '11px', whiteSpace: 'normal' },
})
