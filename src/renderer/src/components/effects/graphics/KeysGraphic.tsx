/*
 * Draws one octave of piano keys, lit for the notes in the scale, and sends a parameter change to
 * the console when a key is pressed. The key positions are worked out once for the module, while
 * the lit state comes from `values` at each render, so a press changes nothing here until new
 * values arrive. Clicks and key strokes both end in `press`, and neither is wired up unless the
 * user may write and the console has listed the note parameters.
 */
import { styled } from '@mui/material/styles'
import type { KeyboardEvent } from 'react'
import { fxId } from '../../../../../shared/domain/entities'
import { fxParamPath, paramKey } from '../../../../../shared/domain/params'
import { consoleService } from '../../../services/consoleService'
import { useConsoleStore } from '../../../state/consoleStore'
import { useCanWrite } from '../../../state/selectors'
import { enabledNotes, PCORR_NOTES } from '../shapes/pitch'
import { Drawing, GraphicPanel, useColours } from './frame'
import type { DrawnEffect } from './useFxDrag'

const NAMES = ['C', 'D♭', 'D', 'E♭', 'E', 'F', 'G♭', 'G', 'A♭', 'A', 'B♭', 'B']
const KEY_PITCH = 52
const FIRST_KEY = 138

/** From left to right: a black key stands over the gap after its white neighbour. */
const KEYS = NAMES.map((name, note) => {
  // The flat sign makes a name two characters long, which marks it as black. D♭ has one white key
  // before it: 138 + 52 − 16 = 174, so its 30 units centre on 189, the gap between C and D.
  const whiteBefore = NAMES.slice(0, note).filter((other) => other.length === 1).length
  const isBlack = name.length > 1
  return { note, name, isBlack, x: FIRST_KEY + KEY_PITCH * whiteBefore - (isBlack ? 16 : 0) }
})
/** Black keys lie over the white ones. */
const BY_DEPTH = [...KEYS.filter(({ isBlack }) => !isBlack), ...KEYS.filter(({ isBlack }) => isBlack)]

/** The notes that Pitch Fix corrects to, on a keyboard. */
export function KeysGraphic({ slot, values }: DrawnEffect) {
  const colours = useColours()
  const keyOf = (note: number) => paramKey(fxId(slot), fxParamPath(PCORR_NOTES[note] ?? ''))
  // A press before the console has listed its parameters would be lost.
  const isListed = useConsoleStore(({ descriptors }) => PCORR_NOTES.every((_, note) => keyOf(note) in descriptors))
  // Write access is asked for the first note alone and then holds for the whole keyboard.
  const isEnabled = useCanWrite(keyOf(0)) && isListed
  const notes = enabledNotes(values)

  const press = (note: number) => void consoleService.set(keyOf(note), notes[note] ? 1 : 0)
  const onKeyDown = (event: KeyboardEvent, note: number) => {
    if (event.key !== 'Enter' && event.key !== ' ') return
    // Comes before the repeat test, so that a held space bar does not scroll the page either.
    // Repeats are dropped to send one change per stroke.
    event.preventDefault()
    if (!event.repeat) press(note)
  }

  const inScale = NAMES.filter((_, note) => notes[note]).join(' ') || 'no notes'
  return (
    <GraphicPanel
      label="Correction scale"
      caption={`${inScale}${isEnabled ? ' · tap a key to turn it on or off' : ''}`}
      interactive={isEnabled}
    >
      <Drawing height={120} name="Correction notes">
        {BY_DEPTH.map(({ note, name, isBlack, x }) => {
          // The order of drawing is also the order of the Tab key: first the white keys, then the
          // black ones.
          const isOn = notes[note] ?? false
          const white = { width: 50, height: 108, rx: 4, stroke: '#8a8a8a', fill: isOn ? colours.line : '#e6e6e6' }
          const black = { width: 30, height: 66, rx: 3, stroke: '#000', fill: isOn ? colours.accent : '#1c1c1c' }
          return (
            <Key
              key={note}
              role="button"
              aria-label={`${name} ${isOn ? 'on' : 'off'}`}
              aria-pressed={isOn}
              aria-disabled={!isEnabled}
              {...(isEnabled && {
                tabIndex: 0,
                onClick: () => press(note),
                onKeyDown: (event: KeyboardEvent) => onKeyDown(event, note),
              })}
            >
              <rect x={x} y={6} {...(isBlack ? black : white)} />
              {!isBlack && (
                <text x={x + 25} y={104} textAnchor="middle" style={{ fill: isOn ? '#fff' : '#555' }}>
                  {name}
                </text>
              )}
            </Key>
          )
        })}
      </Drawing>
    </GraphicPanel>
  )
}

const Key = styled('g')(({ theme }) => ({
  cursor: 'pointer',
  outline: 'none',
  '&[aria-disabled=true]': { cursor: 'default' },
  '&:focus-visible rect': { stroke: theme.palette.text.primary, strokeWidth: 3 },
  '& text': { fontSize: 11, fontWeight: 700, pointerEvents: 'none' },
}))
