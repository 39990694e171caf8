/*
 * Draws one configurable button and runs its action. useFace turns the button into texts, colours
 * and a lit state, and useAllowed decides whether it can be pressed. A momentary action is driven
 * by hold handlers; other kinds run once per click through runMixerButton. For a tap action each
 * press also raises a counter, which restarts the flashing light in step with the finger.
 */
import { keyframes, styled } from '@mui/material/styles'
import { useState } from 'react'
import { tapTarget } from '../../../../shared/fx/tapTempo'
import { mayLoadConsoleScenes } from '../../../../shared/permissions/permissions'
import type { StreamDeckKey } from '../../../../shared/schemas/streamDeck'
import { changedKey } from '../../../../shared/streamdeck/keyKinds'
import { useMomentary } from '../../components/bound/useMomentary'
import { HintTooltip } from '../../components/controls/HintTooltip'
import { ignoreStrayKeys } from '../../components/gestures/ignoreStrayKeys'
import { useHoldHandlers } from '../../components/gestures/useHoldHandlers'
import { useFace } from '../../components/keys/useFace'
import { useConsoleStore } from '../../state/consoleStore'
import { lookUpIn } from '../../state/selectors'
import { useSessionStore } from '../../state/sessionStore'
import { NARROW } from './mediaQueries'
import { runMixerButton } from './runMixerButton'

/** A Stream Deck key on the screen: the same face, and the same at a press. */
export function MixerButton({ place, button }: { place: number; button: StreamDeckKey }) {
  const { action } = button
  const { top = '', label, sub = '', background, foreground, active } = useFace(button)
  const allowed = useAllowed(button)
  // Its value is never shown: it only has to differ after each press, so that TapLight starts
  // afresh.
  const [taps, setTaps] = useState(0)
  const isMomentary = action.kind === 'momentary'
  // Hooks must run at every rendering, so this one is called for other kinds too, with undefined.
  // Its handlers are put on the key only for a momentary action, in place of the click: true while
  // held, false on release.
  const holding = useHoldHandlers(useMomentary(isMomentary ? { key: action.key, down: true, up: false } : undefined))

  const press = () => {
    setTaps(taps + 1)
    void runMixerButton(action)
  }
  // The spoken name joins the texts that exist: top "Ch 1", label "Vox" and sub "On" give "Ch 1
  // Vox: On", and with no text at all it is "Button". The small line with top is left out when it
  // would repeat the label or when top already stands in bold.
  return (
    <HintTooltip title={allowed ? undefined : 'Not permitted for the current user'}>
      <Key
        type="button"
        data-press-id={place}
        aria-label={`${[top, label].filter(Boolean).join(' ') || 'Button'}${sub && `: ${sub}`}`}
        aria-pressed={active}
        data-forgiving=""
        data-once={action.kind === 'scene' || undefined}
        disabled={!allowed}
        style={{
          background,
          color: foreground,
          ...(active && { borderColor: background, boxShadow: glow(background) }),
        }}
        {...(isMomentary ? holding : { onClick: press, onKeyDown: ignoreStrayKeys })}
      >
        <b>{label || top}</b>
        {/* On one line with a name, the state would be cut off, and a muted strip look open. */}
        {label && top !== label && <small>{top}</small>}
        <small>{sub}</small>
        {allowed && action.kind === 'tap' && <TapLight slot={action.slot} taps={taps} />}
      </Key>
    </HintTooltip>
  )
}

/**
 * An action that changes a parameter needs the right to write that parameter. One for which
 * changedKey gives no key is judged by the right to load console scenes. The selector returns just
 * the answer, so the button follows a change of rights at once.
 */
function useAllowed({ action }: StreamDeckKey): boolean {
  const key = changedKey(action)
  return useSessionStore((session) => (key ? session.canWrite(key) : mayLoadConsoleScenes(session.policy)))
}

/** Flashes in the delay's time, from the last tap on. */
function TapLight({ slot, taps }: { slot: number; taps: number }) {
  // Selects the number itself, not the map of values, so other console values can change without
  // redrawing the light.
  const periodMs = useConsoleStore(({ values }) => {
    const target = tapTarget({ get: lookUpIn(values) }, slot)
    return target && values[target.key]
  })
  // No target for the slot, a value that isn't a number, or zero: there is no tempo to flash in.
  if (typeof periodMs !== 'number' || periodMs <= 0) return null
  // A new key makes a new element, and its animation begins at the lit phase. This happens at a
  // tap even if the period stays the same, and also when the period changes without one.
  return <Light key={`${taps} ${periodMs}`} style={{ animationDuration: `${periodMs}ms` }} />
}

const glow = (color: string) => `0 0 10px color-mix(in srgb, ${color} 60%, transparent)`

/**
 * Its relative position and hidden overflow keep the tap light, which fills the key, inside the
 * rounded corners.
 */
const Key = styled('button')(({ theme }) => ({
  position: 'relative',
  overflow: 'hidden',
  flexShrink: 0,
  // Were it as wide as its words, a mute or a new name would push the next button away from the finger that holds it.
  width: 96,
  height: 44,
  padding: '0 6px',
  [NARROW]: { width: 80, padding: '0 1px' },
  border: `1px solid ${theme.palette.divider}`,
  borderRadius: theme.shape.borderRadius,
  fontFamily: theme.typography.fontFamily,
  cursor: 'pointer',
  userSelect: 'none',
  // A finger that trembles on a talkback button is not a finger that scrolls.
  touchAction: 'none',
  transition: 'background-color 60ms, box-shadow 60ms',
  '& b, & small': { display: 'block', overflow: 'hidden', textOverflow: 'ellipsis', whiteSpace: 'nowrap' },
  '& b': { fontSize: 12, lineHeight: '16px' },
  '& small': { fontSize: 10, lineHeight: '13px', opacity: 0.85 },
  '&:focus-visible': { outline: `2px solid ${theme.palette.primary.main}`, outlineOffset: 1 },
  '&:disabled': { opacity: 0.4, pointerEvents: 'none' },
}))

/**
 * With step-end nothing fades: the light is full for the first 12% of the period and gone for the
 * rest. At 500 ms that is 60 ms lit and 440 ms dark.
 */
const flash = keyframes({ from: { opacity: 1 }, '12%': { opacity: 0 }, to: { opacity: 0 } })

const Light = styled('span')({
  position: 'absolute',
  inset: 0,
  background: 'rgb(255 213 79 / 75%)',
  animation: `${flash} infinite step-end`,
  '@media (prefers-reduced-motion: reduce)': { display: 'none' },
})
