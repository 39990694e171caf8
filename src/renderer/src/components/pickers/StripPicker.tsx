/*
 * Offers strips grouped by kind, each labelled with its name from the console store. How many
 * strips a kind has comes from the console's topology, or from WING_STRIPS while there is none.
 * The options decide which names are read from the store, and PickField hands the choice to the
 * caller.
 */
import { useMemo } from 'react'
import { useShallow } from 'zustand/react/shallow'
import { WING_STRIPS } from '../../../../shared/domain/console'
import {
  STRIP_KIND_LABELS,
  STRIP_KINDS,
  type StripId,
  type StripKind,
  stripDefaultLabel,
  stripIds,
  stripKindOf,
} from '../../../../shared/domain/entities'
import { useConsoleStore } from '../../state/consoleStore'
import { numberedName } from '../../state/identitySelectors'
import { PickField } from './PickField'

interface StripPickerProps {
  label: string
  value: StripId | undefined
  /** Gets nothing when the value was cleared, which `allowNone` permits. */
  onChange: (strip: StripId | undefined) => void
  /**
   * Best a constant array: one written inline is new on each render, so the options would be
   * computed again each time.
   */
  kinds?: readonly StripKind[] | undefined
  allowNone?: boolean | undefined
  disabled?: boolean | undefined
}

export function StripPicker({
  label,
  value,
  onChange,
  kinds = STRIP_KINDS,
  allowNone = false,
  disabled,
}: StripPickerProps) {
  const topology = useConsoleStore((desk) => desk.topology)
  const options = useMemo(
    () => kinds.flatMap((kind) => stripIds(kind, topology?.strips[kind] ?? WING_STRIPS[kind])),
    [kinds, topology],
  )
  // The selector builds a new Map on each run. useShallow compares the entries, so a store change
  // that alters no name here doesn't render the picker again.
  const names = useConsoleStore(
    useShallow(({ values }) => new Map(options.map((strip) => [strip, numberedName(values, strip)]))),
  )
  return (
    <PickField
      label={label}
      options={options}
      value={value}
      onPick={onChange}
      labelOf={(strip) => names.get(strip) ?? stripDefaultLabel(strip)}
      groupOf={(strip) => STRIP_KIND_LABELS[stripKindOf(strip)]}
      allowNone={allowNone}
      disabled={disabled}
      placeholder={allowNone ? 'None' : undefined}
    />
  )
}
