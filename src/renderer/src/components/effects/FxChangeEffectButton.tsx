/*
 * Shows a button that opens the effect picker for one slot and writes the picked code to the
 * console. A pick passes through fixed steps: the picker closes, a pick of the effect already
 * loaded ends there, a pick that would replace another effect waits for a confirmation, and only
 * then is the code written. The button's text and the need to confirm both follow from whether the
 * slot's value is 'NONE'.
 */
import Button from '@mui/material/Button'
import { useState } from 'react'
import { fxId } from '../../../../shared/domain/entities'
import { P, paramKey } from '../../../../shared/domain/params'
import { fxModelName } from '../../../../shared/fx/catalog'
import { fxHostStrip } from '../../../../shared/fx/host'
import { fxModelKey } from '../../../../shared/fx/tapTempo'
import { consoleService } from '../../services/consoleService'
import { getParam, useConsoleStore } from '../../state/consoleStore'
import { numberedName } from '../../state/identitySelectors'
import { useCanWrite, useString } from '../../state/selectors'
import { confirm } from '../controls/confirm'
import { FxModelPicker } from './FxModelPicker'

interface FxChangeEffectButtonProps {
  slot: number
  size?: 'small' | 'medium'
  variant?: 'contained' | 'outlined' | 'text'
}

/** Loads an effect into a slot. Where one is loaded it asks first: the console forgets that one's settings. */
export function FxChangeEffectButton({ slot, size = 'medium', variant = 'contained' }: FxChangeEffectButtonProps) {
  const key = fxModelKey(slot)
  // The second fallback catches an empty string, so that a slot without a code has one form only,
  // 'NONE', in the comparisons below.
  const current = useString(key, 'NONE') || 'NONE'
  const canWrite = useCanWrite(key)
  const [isOpen, setIsOpen] = useState(false)
  const isEmpty = current === 'NONE'

  async function load(code: string) {
    setIsOpen(false)
    if (code === current) return
    // Read once at the time of the pick, not subscribed to: the host matters only for the text of
    // the question. Without a host the sentence about it is left out.
    const hostKey = paramKey(fxId(slot), P.fxHostStrip)
    const host = fxHostStrip(Number(getParam(hostKey)))
    const place = host ? ` It is inserted on ${numberedName(useConsoleStore.getState().values, host)}.` : ''
    // An empty slot short-circuits the question, since there are no settings to lose.
    const isWanted =
      isEmpty ||
      (await confirm({
        title: `Replace ${fxModelName(current)}?`,
        message: `Load ${fxModelName(code)} into FX ${slot}?${place} The current effect's settings will be lost.`,
        confirmLabel: 'Load effect',
        onDesk: true,
        about: [key, hostKey],
        destructive: true,
      }))
    if (isWanted) await consoleService.set(key, code)
  }

  return (
    <>
      <Button size={size} variant={variant} disabled={!canWrite} onClick={() => setIsOpen(true)}>
        {isEmpty ? 'Load effect…' : 'Change effect…'}
      </Button>
      {isOpen && (
        <FxModelPicker
          slot={slot}
          current={current}
          onPick={(code) => void load(code)}
          onClose={() => setIsOpen(false)}
        />
      )}
    </>
  )
}
