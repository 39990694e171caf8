import { styled } from '@mui/material/styles'
import type { StripId } from '../../../../shared/domain/entities'
import type { GroupKind } from '../../../../shared/domain/groupTags'
import { useGroupMuted } from '../../state/groupSelectors'

export const MUTED_BY = {
  dca: { text: 'DCA MUTE', name: 'DCA' },
  mgrp: { text: 'MUTE GROUP', name: 'mute group' },
} satisfies Record<GroupKind, { text: string; name: string }>

/** Why a strip is silent though its MUTE key is dark. */
export function GroupMuteLine({ strip, label }: { strip: StripId; label: string }) {
  const muted = useGroupMuted(strip)
  if (!muted) return <MuteLine />
  const { text, name } = MUTED_BY[muted]
  return (
    <MuteLine role="img" aria-label={`${label} muted by ${name}`}>
      {text}
    </MuteLine>
  )
}

const MuteLine = styled('div')({
  height: 12,
  // On the narrowest strips it needs their whole width.
  margin: '-4px -5px',
  fontSize: 9,
  fontWeight: 800,
  lineHeight: '12px',
  textAlign: 'center',
  whiteSpace: 'nowrap',
  color: 'var(--cv-mute)',
  '[data-low=true] &': { height: 22, margin: 0, lineHeight: '11px', whiteSpace: 'normal' },
})
