/*
 * Draws one key as a button from a finished face, without any state of its own. The selection is
 * told through aria-pressed, which the styles read too, so what is seen and what is read out can't
 * differ.
 */
import { styled } from '@mui/material/styles'
import type { KeyFace } from '../../../../../shared/streamdeck/keyFace'

interface KeyPreviewProps {
  face: KeyFace
  /** The key's place on the device, from 0. */
  index: number
  selected: boolean
  onClick: () => void
}

/** A key as the device shows it. */
export function KeyPreview({ face, index, selected, onClick }: KeyPreviewProps) {
  const { top, label, sub, background, foreground } = face
  // Index 2 with the label “Mute” alone is read out as “Key 3: Mute”, and without any text as “Key
  // 3: empty”.
  const shown = [top, label, sub].filter(Boolean).join(' ')
  return (
    <Key
      type="button"
      aria-label={`Key ${index + 1}: ${shown || 'empty'}`}
      aria-pressed={selected}
      style={{ background, color: foreground }}
      onClick={onClick}
    >
      {top && <Small>{top}</Small>}
      <Main>{label}</Main>
      {sub && <State>{sub}</State>}
    </Key>
  )
}

/**
 * Outline and shadow take no room, so selecting or focusing a key doesn't shift the grid, and both
 * marks can show at once.
 */
const Key = styled('button')(({ theme }) => ({
  display: 'flex',
  flexDirection: 'column',
  alignItems: 'center',
  justifyContent: 'center',
  gap: 2,
  minWidth: 0,
  aspectRatio: '1',
  padding: 2,
  border: 0,
  borderRadius: 10,
  outline: '1px solid rgba(255,255,255,0.12)',
  fontFamily: theme.typography.fontFamily,
  lineHeight: 1.25,
  cursor: 'pointer',
  touchAction: 'manipulation',
  '&[aria-pressed=true]': { outline: `3px solid ${theme.palette.primary.main}`, outlineOffset: 2 },
  '&:focus-visible': { boxShadow: `0 0 0 2px ${theme.palette.text.primary}` },
}))

/**
 * Without the greatest width a long text would outgrow the centred column instead of ending in an
 * ellipsis.
 */
const Line = styled('span')({
  maxWidth: '100%',
  overflow: 'hidden',
  textOverflow: 'ellipsis',
  whiteSpace: 'nowrap',
})
const Small = styled(Line)({ fontSize: 10, opacity: 0.85 })
const Main = styled(Line)({ fontSize: 13, fontWeight: 800 })
const State = styled(Line)({ fontSize: 10, fontWeight: 700 })
