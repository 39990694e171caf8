/*
 * Mounts the EQ graph with bands kept in React state, so that an edit made on the graph comes back
 * to it as new props. Start, change, end and commit requests go to a global log before a patch is
 * merged into its band, which lets a test compare the order of requests with what is drawn. The
 * stories vary the bands, the size, the gain range, the disabled flag and an analyser drawn
 * underneath. One of them unmounts the graph on a click.
 */
import Box from '@mui/material/Box'
import { useEffect, useState } from 'react'
import { EqGraph, type EqGraphProps } from '../../../src/renderer/src/components/eq/EqGraph'
import type { EqGraphBand } from '../../../src/renderer/src/components/eq/eqBand'
import { RtaDisplay } from '../../../src/renderer/src/components/meters/RtaDisplay'
import { playMeters } from '../playMeters'

/**
 * Shared by the two cut filters. It is spread first in a band, so a field written after it wins,
 * as `active: false` does for the high cut.
 */
const CUT = { gain: 0, q: Math.SQRT1_2, fixedQ: true, color: '#adb5bd', active: true } as const

const VOICE: EqGraphBand[] = [
  { ...CUT, id: 'lc', label: 'LC', name: 'Low cut', type: 'highPass', freq: 80, slopeDb: 24, freqRange: [20, 2000] },
  {
    id: 'low',
    label: 'L',
    name: 'Low band',
    type: 'lowShelf',
    freq: 160,
    gain: -4,
    q: 0.7,
    active: true,
    color: '#ff6b6b',
  },
  { id: '1', label: '1', name: 'Band 1', type: 'peak', freq: 420, gain: -5.5, q: 2.4, active: true, color: '#ffd43b' },
  { id: '2', label: '2', name: 'Band 2', type: 'peak', freq: 2500, gain: 6, q: 1, active: true, color: '#38d9a9' },
  { id: '3', label: '3', name: 'Band 3', type: 'peak', freq: 5200, gain: 2, q: 4, active: true, color: '#4dabf7' },
  {
    id: 'high',
    label: 'H',
    name: 'High band',
    type: 'highShelf',
    freq: 9000,
    gain: 4,
    q: 0.7,
    active: true,
    color: '#f783ac',
  },
  { ...CUT, id: 'hc', label: 'HC', name: 'High cut', type: 'lowPass', freq: 18_000, slopeDb: 12, active: false },
]

/** Keeps its own bands, as the console would, and writes down what the graph asked for. */
function LiveGraph({ bands: first = VOICE, ...props }: Partial<EqGraphProps>) {
  const [bands, setBands] = useState(first)
  const [selectedId, select] = useState<string | undefined>('2')
  // Makes one handler for each kind of request. Without a patch the log entry has two items, such
  // as ['end', '2'], and the bands stay as they are.
  const asked = (what: string) => (id: string, patch?: object) => {
    eqLog.push([what, id, ...(patch ? [patch] : [])])
    // The updater form merges into the latest bands, so several patches before the next render add
    // up instead of replacing each other.
    if (patch) setBands((shown) => shown.map((band) => (band.id === id ? { ...band, ...patch } : band)))
  }
  return (
    <EqGraph
      {...props}
      bands={bands}
      selectedId={selectedId}
      onSelect={select}
      onGestureStart={asked('start')}
      onGestureChange={asked('change')}
      onGestureEnd={asked('end')}
      onCommit={asked('commit')}
    />
  )
}

/** Everything that a graph asked for, in order. Tests read it. */
declare global {
  // `var` is needed: `let` or `const` would not give globalThis a typed property.
  var eqLog: unknown[][]
}
// Set once, when the module loads. Graphs mounted later add to the same array.
globalThis.eqLog = []

function WithAnalyser() {
  // The function that playMeters returns becomes the cleanup of the effect. The curve does not
  // depend on time, so the picture holds still: band 0 gives -16, band 10 about -22.2.
  useEffect(() => playMeters([], (band) => -16 - band * 0.2 - 12 * Math.abs(Math.sin(band * 0.35))), [])
  return <LiveGraph underlay={(plot) => <RtaDisplay {...plot} overlay grid={false} peakHold={false} rangeDb={72} />} />
}

/** A graph that can be taken away while a hand is on it. */
function Leaving() {
  const [isGone, leave] = useState(false)
  return (
    <>
      {!isGone && <LiveGraph height={200} />}
      <button type="button" onClick={() => leave(true)}>
        Away
      </button>
    </>
  )
}

export const stories = {
  Voice: () => <LiveGraph height={300} />,
  WithAnalyser,
  // Maps to new objects, because VOICE is shared with the other stories and must stay as it is.
  Off: () => <LiveGraph bands={VOICE.map((band) => ({ ...band, active: false }))} height={200} />,
  Disabled: () => <LiveGraph disabled height={200} />,
  Leaving,
  Narrow: () => (
    <Box sx={{ width: 360 }}>
      <LiveGraph height={180} gainRange={12} />
    </Box>
  ),
}
