/*
 * Offers sixteen effect slots to a tap key, each labelled with the name of the model in it. One
 * read of the model parameters serves both the name and the check for a time that can be tapped.
 */
import { fxModelName } from '../../../../shared/fx/catalog'
import { fxModelKey, tapTarget } from '../../../../shared/fx/tapTempo'
import { useParams } from '../../state/selectors'
import { ChoiceField } from '../controls/ChoiceField'

interface FxSlotPickerProps {
  value: number
  onChange: (slot: number) => void
  disabled?: boolean | undefined
}

/**
 * Slots count from 1, so index 0 stands for slot 1.
 */
const SLOTS = Array.from({ length: 16 }, (_, at) => at + 1)
const MODEL_KEYS = SLOTS.map(fxModelKey)

/** Chooses the delay that a tap key sets. */
export function FxSlotPicker({ value, onChange, disabled }: FxSlotPickerProps) {
  const models = useParams(MODEL_KEYS)
  const known = new Map(MODEL_KEYS.map((key, at) => [key, models[at]]))
  const slotText = (slot: number) => {
    const model = known.get(fxModelKey(slot))
    const name = fxModelName(typeof model === 'string' ? model : undefined)
    // A slot without a time to tap can still be chosen: only its label tells.
    return `FX ${slot} · ${name}${tapTarget(known, slot) ? '' : ' (no time to tap)'}`
  }
  return (
    <ChoiceField
      label="Effect slot"
      value={value}
      choices={SLOTS.map((slot) => ({ value: slot, label: slotText(slot) }))}
      onChange={onChange}
      helperText="The delay whose time the taps set"
      disabled={disabled}
    />
  )
}
