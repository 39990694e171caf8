import { useEffect, useEffectEvent, useMemo, useState } from 'react'
import { type StripId, stripKindOf } from '../../../../shared/domain/entities'
import { type BankSize, bankOf, buildBanks, type FaderBank } from '../../components/strip/faderBanks'
import { profileService } from '../../services/profileService'
import { keepLeftmostStrip } from '../../state/mixerScroll'
import { useSessionStore } from '../../state/sessionStore'
import { useUiStore } from '../../state/uiStore'

interface Banks {
  all: readonly FaderBank[]
  /** Nothing while the view has no strips. */
  shown: FaderBank | undefined
  size: BankSize
  /** Does nothing past either end. */
  select(index: number): void
  resize(size: BankSize): void
}

/** The fader banks of one view. Each view remembers its bank; until one is chosen it follows the selected strip. */
export function useBanks(view: string, strips: readonly StripId[], onSelect: () => void): Banks {
  const saved = useSessionStore(({ profile }) => profile?.preferences.mixerBankSize ?? 16)
  // Shown at once, while the profile is on its way to the computer and back.
  const [asked, setAsked] = useState<BankSize>()
  const size = asked ?? saved
  const all = useMemo(() => buildBanks(strips, size), [strips, size])
  const index = useUiStore(({ mixerBankStart, selectedStrip }) => {
    const start = mixerBankStart[view] ?? openingStart(view, selectedStrip, mixerBankStart)
    if (start === undefined) return bankOf(all, selectedStrip)
    return Math.min(size && Math.floor(start / size), all.length - 1)
  })
  const shown = all[index]

  const select = (bank: number) => {
    if (!all[bank]) return
    useUiStore.getState().setMixerBankStart(view, bank * size)
    onSelect()
  }

  const resize = async (next: BankSize) => {
    setAsked(next)
    keepLeftmostStrip()
    try {
      await profileService.update((profile) => ({
        ...profile,
        preferences: { ...profile.preferences, mixerBankSize: next },
      }))
    } finally {
      setAsked(undefined)
    }
  }

  const step = useEffectEvent((event: KeyboardEvent) => {
    const by = STEP_KEYS[event.key]
    if (by && !isMeantForOther(event)) select(index + by)
  })
  useEffect(() => {
    window.addEventListener('keydown', step)
    return () => window.removeEventListener('keydown', step)
  }, [])

  return { all, shown, size, select, resize: (next) => void resize(next) }
}

/**
 * The inputs whose faders are in front of somebody are those whose sends he wants next. Who was just at a mix's master and now asks for what goes into a mix means the inputs. The sends of the other mixes
 * look the same, and would put a musician's whole mix into somebody else's ears.
 */
function openingStart(
  view: string,
  selected: StripId,
  remembered: Readonly<Record<string, number>>,
): number | undefined {
  const inputs = view.startsWith('sof:') ? remembered.inputs : undefined
  return inputs ?? (view === 'sof:bus' && stripKindOf(selected) === 'bus' ? 0 : undefined)
}

const STEP_KEYS: Partial<Record<string, 1 | -1>> = { '[': -1, ']': 1 }

/**
 * Typed into a field, part of a shortcut, or pressed while a dialog waits for an answer. Many a Mac's
 * keyboard has the brackets themselves on Option.
 */
const isMeantForOther = ({ target, metaKey, ctrlKey, altKey }: KeyboardEvent): boolean =>
  metaKey ||
  ctrlKey ||
  (altKey && !navigator.userAgent.includes('Mac')) ||
  (target instanceof Element && target.closest('input, textarea, select, [contenteditable], [role=dialog]') !== null)
