/*
 * Draws one slot of the rack as a button with the model's name and family, the strip it is
 * inserted on, and a dot for active or bypassed. Each card reads its model and host from state by
 * its slot number, so the page needn't pass them down. The selection belongs to the parent: it
 * comes in as a prop, and a click only reports the slot through onSelect.
 */
import Chip from '@mui/material/Chip'
import { alpha, styled, useTheme } from '@mui/material/styles'
import { memo, useEffect, useRef } from 'react'
import { stripDefaultLabel } from '../../../../shared/domain/entities'
import { fxFamily, fxModelName } from '../../../../shared/fx/catalog'
import { fxModelKey } from '../../../../shared/fx/tapTempo'
import { useString } from '../../state/selectors'
import { useHost } from './useHost'

interface SlotCardProps {
  slot: number
  selected: boolean
  onSelect: (slot: number) => void
}

/** A slot of the rack at a glance: what it holds, where, and whether it works. */
export const SlotCard = memo(({ slot, selected, onSelect }: SlotCardProps) => {
  const model = useString(fxModelKey(slot), 'NONE') || 'NONE'
  const { host, insertOn } = useHost(slot)
  // Dims the card and hides the family chip. The caption asks for the host first, so an empty slot
  // that is still inserted shows its strip and not a dash.
  const isEmpty = model === 'NONE'
  const name = fxModelName(model)
  // A strip's insert tab opens the page with a slot that may be further down the rack.
  const card = useRef<HTMLButtonElement>(null)
  // This also runs on mount, which covers a page opened with a slot in its address. With "nearest"
  // a card that is fully in view doesn't move, so clicking one leaves the rack where it is.
  useEffect(() => {
    if (selected) card.current?.scrollIntoView({ block: 'nearest' })
  }, [selected])
  return (
    <Card
      ref={card}
      type="button"
      aria-label={`FX ${slot}: ${name}`}
      aria-pressed={selected}
      style={{ opacity: isEmpty ? 0.7 : 1 }}
      onClick={() => onSelect(slot)}
    >
      <header>
        <b>FX {slot}</b>
        {!isEmpty && <Chip size="small" label={fxFamily(model)} />}
        {host && <InsertDot on={insertOn} />}
      </header>
      <strong>{name}</strong>
      <small>
        {host ? `${stripDefaultLabel(host.strip)} · ${host.position} insert` : isEmpty ? '—' : 'Not inserted'}
      </small>
    </Card>
  )
})

/**
 * Colour alone tells a screen reader nothing, hence the role and the label. It is drawn only for a
 * slot with a host, as there is nothing to bypass otherwise.
 */
function InsertDot({ on }: { on: boolean }) {
  const { palette, wing } = useTheme()
  const color = on ? palette.success.main : wing.colors.mute
  return <i role="img" aria-label={on ? 'Active' : 'Bypassed'} style={{ background: color }} />
}

/**
 * The chosen look hangs on aria-pressed, so what is seen and what is announced can't differ.
 * Border and padding add up to 10px in both states: 1 + 9 at rest, 2 + 8 when pressed.
 */
const Card = styled('button')(({ theme: { palette, shape, typography } }) => ({
  display: 'flex',
  flexDirection: 'column',
  gap: 4,
  minHeight: 92,
  padding: 9,
  border: `1px solid ${palette.divider}`,
  borderRadius: shape.borderRadius,
  background: 'var(--cv-surface-raised)',
  color: palette.text.primary,
  textAlign: 'left',
  font: `14px/1.3 ${typography.fontFamily}`,
  cursor: 'pointer',
  '&[aria-pressed=true]': {
    // One less, for the thicker border: the text must not jump when the card is chosen.
    padding: 8,
    border: `2px solid ${palette.primary.main}`,
    background: alpha(palette.primary.main, 0.12),
  },
  '&:focus-visible': { outline: `2px solid ${palette.primary.main}`, outlineOffset: 2 },
  '& header': { display: 'flex', alignItems: 'center', gap: 6, minHeight: 22 },
  '& header b': { font: '700 12px var(--cv-mono)', whiteSpace: 'nowrap' },
  '& header i': { width: 10, height: 10, marginLeft: 'auto', borderRadius: '50%', flexShrink: 0 },
  '& .MuiChip-root': { height: 20, fontSize: 10 },
  '& .MuiChip-label': { padding: '0 6px' },
  '& strong, & small': { maxWidth: '100%', overflow: 'hidden', textOverflow: 'ellipsis', whiteSpace: 'nowrap' },
  '& small': { color: palette.text.secondary },
}))
