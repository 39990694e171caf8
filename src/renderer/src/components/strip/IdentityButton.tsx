/*
 * Shows a strip's name on a button with its colour along the top, and opens the dialog that edits
 * both. The dialog hands nothing back: it gets the strip, and the button reads label and accent
 * through its own hooks. The only state kept here is whether the dialog is open.
 */
import EditIcon from '@mui/icons-material/Edit'
import { styled } from '@mui/material/styles'
import { useState } from 'react'
import { type StripId, stripDefaultLabel } from '../../../../shared/domain/entities'
import { P, paramKey } from '../../../../shared/domain/params'
import { useCanWrite } from '../../state/selectors'
import { StripIdentityDialog } from './StripIdentityDialog'
import { useStripAccent, useStripLabel } from './stripIdentity'

interface IdentityButtonProps {
  strip: StripId
  /** What the strip is on this page: "DCA 2", "Main LR". */
  role: string
}

/** A strip's name in its colour. Pressing it edits both. */
export function IdentityButton({ strip, role }: IdentityButtonProps) {
  const label = useStripLabel(strip)
  const accent = useStripAccent(strip)
  const canEdit = useCanWrite(paramKey(strip, P.name))
  // The dialog is mounted only while this is true, so each opening starts with a fresh name field.
  const [open, setOpen] = useState(false)
  // Also the test for a strip without a name: while the label equals it, the small line stays
  // blank and the label is drawn thin and grey. A name typed just like the default looks the same.
  const own = stripDefaultLabel(strip)
  return (
    <>
      <Key
        type="button"
        disabled={!canEdit}
        aria-label={`Edit ${role} name and colour`}
        style={{ borderTopColor: accent }}
        onClick={() => setOpen(true)}
      >
        {canEdit && <EditIcon />}
        {/* Keeps its line while the strip has no name, so that naming it moves nothing. */}
        <small>{label === own ? '\u00a0' : own}</small>
        <b data-own={label === own}>{label}</b>
      </Key>
      {open && <StripIdentityDialog open strip={strip} title={`Edit ${role}`} onClose={() => setOpen(false)} />}
    </>
  )
}

/**
 * The relative position lets the edit icon sit in the corner without taking room from the name.
 * The border's colour is set inline by the component, and borderTop must follow border, which
 * would otherwise wipe it out.
 */
const Key = styled('button')(({ theme }) => ({
  position: 'relative',
  display: 'flex',
  flexDirection: 'column',
  alignItems: 'center',
  flexShrink: 0,
  width: '100%',
  minHeight: 52,
  padding: '2px 3px',
  border: 0,
  borderTop: '4px solid',
  borderRadius: 4,
  background: 'var(--cv-surface-raised)',
  color: theme.palette.text.primary,
  fontFamily: theme.typography.fontFamily,
  cursor: 'pointer',
  '& small': { fontSize: 10, lineHeight: '16px', color: theme.palette.text.secondary },
  '& b': {
    maxWidth: '100%',
    fontSize: 14,
    lineHeight: '22px',
    overflow: 'hidden',
    textOverflow: 'ellipsis',
    whiteSpace: 'nowrap',
  },
  '& b[data-own=true]': { fontWeight: 400, color: theme.palette.text.secondary },
  '& svg': { position: 'absolute', top: 3, right: 3, width: 12, height: 12, color: theme.palette.text.secondary },
  '&:disabled': { cursor: 'default' },
  '&:focus-visible': { outline: `2px solid ${theme.palette.primary.main}` },
}))
