import { styled } from '@mui/material/styles'

/** A control with its reading above or below. */
export const ControlColumn = styled('div')(({ theme: { palette } }) => ({
  display: 'flex',
  flexDirection: 'column',
  alignItems: 'center',
  flexShrink: 0,
  textAlign: 'center',
  // Two lines of 16 px: strips without a knob leave the same room, so that their faders line up.
  lineHeight: '16px',
  '&[aria-disabled=true]': { opacity: 0.5 },
  '& > .value': { font: '12px/16px var(--cv-mono)', color: palette.text.primary, whiteSpace: 'nowrap' },
  '& > .label': { fontSize: 11, color: palette.text.secondary },
}))

/** What stands under a knob or a fader: its value, and what it is. */
export const Reading = ({ value, label }: { value: string; label: string }) => (
  <>
    <span className="value">{value}</span>
    <span className="label">{label}</span>
  </>
)
