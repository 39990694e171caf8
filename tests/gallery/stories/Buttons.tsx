/*
 * Shows the state button in its colours and sizes, in one row that starts off and one that starts
 * on. `StateButton` takes its state from outside, so `LiveButton` holds it and flips it at a
 * click, with no console involved.
 */
import Box from '@mui/material/Box'
import { useTheme } from '@mui/material/styles'
import { type ReactNode, useState } from 'react'
import { StateButton, type StateButtonProps } from '../../../src/renderer/src/components/controls/StateButton'

/** Latches by itself, as the console would. */
function LiveButton({ active: first, ...props }: Omit<StateButtonProps, 'onClick'>) {
  // The prop only sets the starting state; a later change of it wouldn't move the button.
  const [active, setActive] = useState(first)
  // `active` and `onClick` come after the spread, so nothing in `props` can replace them.
  return <StateButton {...props} active={active} onClick={() => setActive(!active)} />
}

const Row = ({ children }: { children: ReactNode }) => (
  <Box sx={{ display: 'flex', gap: 2, alignItems: 'flex-start', p: 2, background: 'var(--cv-strip-bg)' }}>
    {children}
  </Box>
)

function States() {
  const { palette, wing } = useTheme()
  // The key is made a string because React's types accept no boolean as a key.
  return [false, true].map((active) => (
    <Row key={String(active)}>
      <LiveButton active={active} activeColor={wing.colors.mute}>
        MUTE
      </LiveButton>
      <LiveButton active={active} activeColor={wing.colors.solo} sx={{ width: 64 }}>
        SOLO
      </LiveButton>
      <LiveButton active={active} activeColor={palette.primary.main}>
        ON
      </LiveButton>
      <LiveButton active={active} activeColor="var(--cv-sof)">
        SENDS
        <br />
        BUS 2
      </LiveButton>
      <LiveButton active={active} activeColor={wing.colors.mute} disabled>
        MUTE
      </LiveButton>
      <LiveButton active={active} activeColor={palette.primary.main} size="small" aria-label="Polarity">
        Ø
      </LiveButton>
      <LiveButton active={active} activeColor={palette.primary.main} size="small">
        +48 V
      </LiveButton>
    </Row>
  ))
}

export const stories = { States }
