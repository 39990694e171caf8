/*
 * Offers the console's mute groups by number, with the name of a group added where it was given
 * one. The topology sets how many there are, and the names follow the stored parameters.
 */
import { useMemo } from 'react'
import { mgrpId } from '../../../../shared/domain/entities'
import { givenMuteGroupName } from '../../../../shared/domain/muteGroups'
import { P, paramKey } from '../../../../shared/domain/params'
import { useConsoleStore } from '../../state/consoleStore'
import { useParams } from '../../state/selectors'
import { ChoiceField } from '../controls/ChoiceField'

interface MuteGroupPickerProps {
  value: number
  onChange: (group: number) => void
  disabled?: boolean | undefined
}

/**
 * Offered while the topology isn't known.
 */
const USUAL_COUNT = 8

export function MuteGroupPicker({ value, onChange, disabled }: MuteGroupPickerProps) {
  const count = useConsoleStore(({ topology }) => topology?.muteGroups ?? USUAL_COUNT)
  // The list of keys is rebuilt only when the count changes. Names come back in its order, so
  // index 2 is group 3.
  const names = useParams(
    useMemo(() => Array.from({ length: count }, (_, at) => paramKey(mgrpId(at + 1), P.name)), [count]),
  )
  return (
    <ChoiceField
      label="Mute group"
      value={value}
      choices={names.map((stored, at) => {
        const name = givenMuteGroupName(stored)
        return { value: at + 1, label: name ? `MG ${at + 1} · ${name}` : `MG ${at + 1}` }
      })}
      onChange={onChange}
      disabled={disabled}
    />
  )
}
