/*
 * Lets the user choose the source group and the input number of a strip. The two are separate
 * parameters, but the number only has meaning within its group, so a change of group also brings
 * the number into the new group's range and sends both together. The group's size comes from the
 * topology and decides how many inputs are listed. A size of 0 empties and disables the input
 * field.
 */
import type { StripId } from '../../../../shared/domain/entities'
import { P, type ParamChange, paramKey } from '../../../../shared/domain/params'
import { sourceGroupSize } from '../../../../shared/domain/sourceGroups'
import { clamp } from '../../../../shared/utils/faderLaw'
import { type Choice, ChoiceField } from '../../components/controls/ChoiceField'
import { ControlRow } from '../../components/controls/Panel'
import { mayChangeGroup } from '../../components/routing/mayChangeGroup'
import { groupLabel, inputSourceEntity, sourceNumberLabel } from '../../components/routing/patching'
import { SourceModeSelect } from '../../components/routing/SourceModeSelect'
import { consoleService } from '../../services/consoleService'
import { useConsoleStore } from '../../state/consoleStore'
import { useCanWrite, useChoices, useHasParam, useNumber, useParams, useString } from '../../state/selectors'

/** Which input feeds a strip. */
export function SourceSelect({ strip }: { strip: StripId }) {
  const groupKey = paramKey(strip, P.inputSourceGroup)
  const indexKey = paramKey(strip, P.inputSourceIndex)
  const exists = useHasParam(groupKey)
  const group = useString(groupKey, 'OFF')
  const index = useNumber(indexKey, 1)
  const topology = useConsoleStore((console) => console.topology)
  const offered = useChoices(groupKey)
  // Asked for each key, as one can be writable while the other isn't.
  const canWriteGroup = useCanWrite(groupKey)
  const canWriteIndex = useCanWrite(indexKey)
  const inputs = useInputChoices(group, sourceGroupSize(group, topology))
  if (!exists) return null

  // The console's own choices come first. Without them the list is OFF and the groups of the
  // topology, or just OFF while there is no topology. A current group missing from the list is put
  // at its front below, so the field has a choice for its value.
  const groups = offered.length > 0 ? offered : ['OFF', ...Object.keys(topology?.sourceGroups ?? {})]
  const size = sourceGroupSize(group, topology)
  // Only for display: index 40 in a group of 32 is shown as 32, and nothing is written to the
  // console. It is used only where the size is above 0.
  const shownIndex = clamp(index, 1, size)

  const chooseGroup = async (next: string) => {
    const changes: ParamChange[] = [{ key: groupKey, value: next }]
    // Moving from input 30 to a group of 16 gives 16, while input 5 stays 5. A size of 0 falls
    // back to the index itself, as the minimum would otherwise be 0, which is no input number.
    const nextIndex = Math.min(index, sourceGroupSize(next, topology) || index)
    if (nextIndex !== index) changes.push({ key: indexKey, value: nextIndex })
    // Asked with the number that would be written, not the one shown before. A refusal leaves both
    // parameters as they are.
    if (!(await mayChangeGroup({ groupKey, indexKey }, next, nextIndex))) return
    void consoleService.setMany(changes)
  }
  return (
    <ControlRow>
      <ChoiceField
        key={groupKey}
        label="Source group"
        value={group}
        choices={(groups.includes(group) ? groups : [group, ...groups]).map((code) => ({
          value: code,
          label: groupLabel(code),
        }))}
        width={190}
        disabled={!canWriteGroup}
        onChange={(next) => void chooseGroup(next)}
      />
      <ChoiceField<number | ''>
        // A scene may bring another group while the list is open: its numbers are other microphones.
        key={`${indexKey} ${group}`}
        label="Input"
        aria-label="Source input"
        value={size > 0 ? shownIndex : ''}
        choices={inputs}
        width={180}
        disabled={size === 0 || !canWriteIndex}
        onChange={(next) => void consoleService.set(indexKey, Number(next))}
      />
      {size > 0 && <SourceModeSelect group={group} index={shownIndex} />}
    </ControlRow>
  )
}

/** "16 · Stage 16", and the left side of a mix as "3 L". */
function useInputChoices(group: string, size: number): Choice<number>[] {
  // Counts from 1: a size of 3 gives 1, 2, 3, and a size of 0 gives an empty list.
  const numbers = Array.from({ length: size }, (_, at) => at + 1)
  const names = useParams(
    numbers.flatMap((number) => {
      const input = inputSourceEntity(group, number)
      return input ? [paramKey(input, P.name)] : []
    }),
  )
  return numbers.map((value) => {
    const number = sourceNumberLabel(group, value)
    return { value, label: names[value - 1] ? `${number} · ${names[value - 1]}` : number }
  })
}
