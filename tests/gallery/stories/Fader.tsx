/*
 * Shows faders at several levels, lengths and accents, upright and lying down. Each one sits in a
 * wrapper that holds its level and feeds onChange back into value, so moving one leaves its
 * neighbours where they are.
 */
import Box from '@mui/material/Box'
import { useState } from 'react'
import { Fader, type FaderProps } from '../../../src/renderer/src/components/controls/Fader'
import { DARK_THEME } from '../../../src/shared/defaults/themes'

/** Keeps its own level, as the console would. */
function LiveFader({ value: first = 0, ...props }: Partial<FaderProps>) {
  // The value prop is just the start; a later change to it is ignored. Below, `value` and
  // `onChange` come after the spread so that props cannot replace them, while the aria-label
  // before it can be replaced.
  const [db, setDb] = useState(first)
  return <Fader aria-label="Vox fader" {...props} value={db} onChange={setDb} />
}

const Row = (props: { children: React.ReactNode }) => (
  <Box
    sx={{ display: 'flex', gap: 2, alignItems: 'flex-start', p: 1, pb: 4, background: 'var(--cv-strip-bg)' }}
    {...props}
  />
)

const FIGURES = { belowPx: 15, asidePx: 0, sizePx: 13, weight: 600, color: 'primary' } as const

export const stories = {
  // `i * 2` takes every second palette colour, so the six levels use entries 0, 2, 4, 6, 8 and 10.
  Levels: () => (
    <Row>
      {[10, 0, -10, -30, -60, -144].map((db, i) => (
        <LiveFader key={db} value={db} width={50} accent={DARK_THEME.stripPalette[i * 2]} />
      ))}
      <LiveFader value={-5} width={64} />
      <LiveFader value={-5} accent="var(--cv-sof)" />
      <LiveFader value={-5} disabled readout={FIGURES} />
      <LiveFader value={-5} showScale={false} />
      <LiveFader value={-5} height={160} />
      <LiveFader value={-5} height={30} />
    </Row>
  ),
  Horizontal: () => (
    <Row>
      <LiveFader orientation="horizontal" value={10} height={200} />
      <LiveFader orientation="horizontal" value={-10} height={200} />
      <LiveFader orientation="horizontal" value={-144} height={200} accent="var(--cv-sof)" />
    </Row>
  ),
}
