import { styled } from '@mui/material/styles'
import { isInputStrip, type StripId, stripDefaultLabel, stripKindOf } from '../../../../shared/domain/entities'
import { isOnAlt } from '../../state/altSources'
import { useConsoleStore } from '../../state/consoleStore'
import { type GroupSilence, useGroupSilence, useMixSilence, useSendSilence } from '../../state/groupSelectors'
import { usePlaysOnlyIn } from '../../state/playsOnlyIn'

/** `short` stands before the group's own name. */
export const MUTED_BY = {
  dca: { text: 'DCA MUTE', short: 'DCA', name: 'DCA' },
  mgrp: { text: 'MUTE GROUP', short: 'MG', name: 'mute group' },
  dcaDown: { text: 'DCA DOWN', short: 'DCA DOWN', name: 'a DCA that is down' },
  solo: { text: 'OTHER SOLO', short: 'OTHER SOLO', name: 'another strip’s solo in place' },
} satisfies Record<GroupSilence, { text: string; short: string; name: string }>

interface GroupMuteLineProps {
  strip: StripId
  label: string
  /** The mix whose sends are on the faders. */
  mix?: StripId | undefined
}

/** Why a strip, or its send, is silent though its MUTE key is dark and its fader up. */
export const GroupMuteLine = ({ mix, ...strip }: GroupMuteLineProps) =>
  mix ? <SendMuteLine {...strip} mix={mix} /> : <StripMuteLine {...strip} />

/** It also says where alone the strip plays, against what its fader says. */
function StripMuteLine({ strip, label }: GroupMuteLineProps) {
  const group = useGroupSilence(strip)
  const mixes = usePlaysOnlyIn(strip)
  const isAlt = useConsoleStore(({ values }) => isOnAlt(values, strip))
  if (mixes?.length === 0) return <Silenced label={label} by={NO_MAIN} />
  if (mixes) return <OnlyInLine mixes={mixes} group={group} label={label} />
  if (group) return <Silenced label={label} by={MUTED_BY[group]} />
  if (!isAlt) return <MuteLine />
  // A hand at the desk is enough, and the microphone is dead though all looks live.
  return (
    <MuteLine role="img" aria-label={`${label} plays its alt source`} style={{ color: 'var(--cv-sof)' }}>
      ALT SOURCE
    </MuteLine>
  )
}

function SendMuteLine({ strip, label, mix }: GroupMuteLineProps & { mix: StripId }) {
  const by = useSendMutedBy(strip, mix)
  return by ? <Silenced label={label} by={by} /> : <MuteLine />
}

/** What silences a send apart from its own controls. */
export function useSendMutedBy(strip: StripId, mix: StripId): MutedBy | undefined {
  const ofSend = useSendSilence(strip, mix)
  const ofMix = useMixSilence(mix)
  if (ofSend === 'muted' || ofSend === 'down') return ownControl(strip, ofSend)
  if (ofSend) return MUTED_BY[ofSend]
  return ofMix && ownControl(mix, ofMix)
}

interface MutedBy {
  text: string
  name: string
}

/** A strip that was a click track for the last band: its fader is up, and no mix has it. */
export const NO_MAIN = { text: 'NO MAIN', name: 'its sends to the mains, which are off' }

/**
 * Where there is no room for a line, the mix keeps its number. With the fader down it may still be in the hall, or its
 * input on another strip. A singer who has gone from the hall but for his reverb is looked for at the DCA that is down.
 */
export function onlyIn([mix, ...others]: readonly StripId[], group?: GroupSilence): string {
  const place = mix ? stripDefaultLabel(mix).replace(' ', '\u00a0') : ''
  if (group === 'dcaDown') return `DCA↓ ${others.length === 0 || isMain(mix) ? place : 'MIXES'}`
  if (mix && isInputStrip(mix)) return `ON\u00a0${place}`
  if (isMain(mix)) return `IN\u00a0${place}`
  return `ONLY ${others.length === 0 ? place : 'MIXES'}`
}

const isMain = (mix: StripId | undefined) => mix !== undefined && stripKindOf(mix) === 'main'

interface OnlyInLineProps {
  mixes: readonly StripId[]
  group: GroupSilence | undefined
  label: string
}

const OnlyInLine = ({ mixes, group, label }: OnlyInLineProps) => (
  <MuteLine role="img" aria-label={`${label} ${playsIn(mixes, group)}`} style={{ color: 'var(--cv-sof)' }}>
    {onlyIn(mixes, group)}
  </MuteLine>
)

export function playsIn(mixes: readonly StripId[], group: GroupSilence | undefined): string {
  const places = mixes.map(stripDefaultLabel).join(', ')
  if (group === 'dcaDown') return `plays in ${places} though a DCA is down`
  return `plays ${onlyIn(mixes).startsWith('ONLY') ? 'only ' : ''}in ${places}`
}

const ownControl = (strip: StripId, silence: 'muted' | 'down'): MutedBy => ({
  text: `${stripKindOf(strip).toUpperCase()} ${silence === 'muted' ? 'MUTE' : 'DOWN'}`,
  name: `${stripDefaultLabel(strip)}, which is ${silence}`,
})

const Silenced = ({ label, by }: { label: string; by: MutedBy }) => (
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
