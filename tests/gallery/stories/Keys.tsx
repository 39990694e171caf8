/*
 * Draws a grid of deck keys whose faces depend on values of the desk. Names, colours, mutes and an
 * effect are put on the desk at module load; useFace then turns each key's action into a face, and
 * KeyPreview draws it. A single index in state marks the selected key, so selecting one releases
 * the last.
 */
import Box from '@mui/material/Box'
import { useState } from 'react'
import { useFace } from '../../../src/renderer/src/components/keys/useFace'
import { KeyPreview } from '../../../src/renderer/src/features/settings/streamDeck/KeyPreview'
import type { StreamDeckKey } from '../../../src/shared/schemas/streamDeck'
import { onDesk } from '../inside'

// The keys below refer to these values by strip, group and slot, so a change here changes their
// faces. 'ch.1/eq.on' and 'dca.4' are used below but get no value from this call.
onDesk({
  'ch.1/shown.name': 'Kick In',
  'ch.1/color': 6,
  'ch.2/shown.name': 'Snare Top Microphone',
  'ch.2/color': 8,
  'ch.2/mute': true,
  'ch.3/shown.name': 'Lead Vox',
  'ch.3/solo': true,
  'ch.40/mute': true,
  'mgrp.2/name': 'DRUMS',
  'fx.3/model': 'ST-DL',
  'fx.3/param.time': 375.4,
  'ch.1/fader': 0,
})

/**
 * Fifteen places fill three rows of five. The order is the position on the grid, and the last
 * entry is undefined, a place without a key. Two entries toggle the same 'ch.1/eq.on', one of them
 * with its own label and colour.
 */
const KEYS: (StreamDeckKey | undefined)[] = [
  { action: { kind: 'mute', strip: 'ch.1' } },
  { action: { kind: 'mute', strip: 'ch.2' } },
  { action: { kind: 'solo', strip: 'ch.3' } },
  { action: { kind: 'solo', strip: 'dca.4' }, label: 'BAND' },
  { action: { kind: 'muteGroup', group: 2 } },
  { action: { kind: 'momentary', key: 'ch.40/mute' }, label: 'TB' },
  { action: { kind: 'toggle', key: 'ch.1/eq.on' } },
  { action: { kind: 'toggle', key: 'ch.1/eq.on' }, label: 'Intercom', color: '#ffeb3b' },
  { action: { kind: 'set', key: 'ch.1/fader', value: 0 } },
  { action: { kind: 'tap', slot: 3 } },
  { action: { kind: 'tap', slot: 1 } },
  { action: { kind: 'scene', command: 'go' } },
  { action: { kind: 'scene', command: 'next' } },
  { action: { kind: 'page', target: 'next' } },
  undefined,
]

/**
 * A component for each key, because useFace is a hook and may not be called in the loop of Faces.
 */
function LiveKey({ index, selected, onClick }: { index: number; selected: boolean; onClick: () => void }) {
  return <KeyPreview face={useFace(KEYS[index], 0, 3)} index={index} selected={selected} onClick={onClick} />
}

function Faces() {
  const [selected, select] = useState(0)
  return (
    <Box sx={{ display: 'inline-grid', gridTemplateColumns: 'repeat(5, 84px)', gap: 1.5, p: 2, background: '#101216' }}>
      {KEYS.map((_, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a key is its place on the device
        <LiveKey key={index} index={index} selected={index === selected} onClick={() => select(index)} />
      ))}
    </Box>
  )
}

export const stories = { Faces }
