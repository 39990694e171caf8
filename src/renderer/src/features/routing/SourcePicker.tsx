/*
 * Offers two linked fields for the source of one routing point: the group, and the number within
 * it. Both show what the store holds, and a choice is sent to the console instead of being kept
 * here. A new group may first need consent and may reset the number; a new number within the same
 * group is written directly. The list of numbers is as long as the stored group is in the current
 * topology.
 */
import MenuItem from '@mui/material/MenuItem'
import Select from '@mui/material/Select'
import { styled } from '@mui/material/styles'
import { memo } from 'react'
import type { ParamKey } from '../../../../shared/domain/params'
import { sourceGroupSize } from '../../../../shared/domain/sourceGroups'
import { ChoiceField } from '../../components/controls/ChoiceField'
import { mayChangeGroup } from '../../components/routing/mayChangeGroup'
import { groupLabel, sourceIndexLabel, sourceNumberLabel } from '../../components/routing/patching'
import { consoleService } from '../../services/consoleService'
import { useConsoleStore } from '../../state/consoleStore'
import { useCanWrite, useNumber, useString } from '../../state/selectors'
import { useSourceName } from './useSourceName'

interface SourcePickerProps {
  groupKey: ParamKey
  indexKey: ParamKey
  /** The point that takes its signal from here: "CH 1". */
  label: string
  /**
   * Pixels for both fields together: the group takes 150 of them and the number gets what is left.
   */
  width?: number
}

/**
 * The choice that remains while the console has not described the group parameter.
 */
const JUST_OFF: readonly string[] = ['OFF']

/** Where one routing point takes its signal from: a group and a number in it. */
export const SourcePicker = memo(function SourcePicker({ groupKey, indexKey, label, width = 300 }: SourcePickerProps) {
  const stored = useString(groupKey) || 'OFF'
  const index = useNumber(indexKey, 1)
  const offered = useConsoleStore(({ descriptors }) => descriptors[groupKey]?.enumValues) ?? JUST_OFF
  const size = useConsoleStore(({ topology }) => sourceGroupSize(stored, topology))
  const canWrite = useCanWrite(groupKey)

  async function chooseGroup(group: string) {
    // Asks the store for the topology at the moment of the choice; the size above belongs to the
    // group being left.
    const newSize = sourceGroupSize(group, useConsoleStore.getState().topology)
    // From number 40 to a group of 32, the point starts over at 1; number 20 would be kept. OFF
    // has no numbers to run out of, so it leaves the stored one as it is.
    const startsOver = group !== 'OFF' && index > newSize
    // The question gets the number that will really apply, since that decides which source is
    // heard. A no ends here, before anything is written.
    if (!(await mayChangeGroup({ groupKey, indexKey }, group, startsOver ? 1 : index))) return
    // Group and number go out in one call, so that the new group is not sent alone with a number
    // beyond its end. A number that still fits is not written again.
    void consoleService.setMany([{ key: groupKey, value: group }, ...(startsOver ? [{ key: indexKey, value: 1 }] : [])])
  }

  return (
    <Row style={{ width }}>
      <ChoiceField
        hideLabel
        label={`${label} group`}
        value={offered.includes(stored) ? stored : 'OFF'}
        choices={offered.map((group) => ({ value: group, label: groupLabel(group) }))}
        disabled={!canWrite}
        width={150}
        onChange={(group) => void chooseGroup(group)}
      />
      <Select<number | ''>
        // A scene may bring another group while the list is open: its numbers are other microphones.
        key={stored}
        size="small"
        value={stored === 'OFF' ? '' : Math.min(index, Math.max(1, size))}
        displayEmpty
        renderValue={(value) => (value === '' ? '—' : sourceNumberLabel(stored, value))}
        disabled={!canWrite || stored === 'OFF' || size === 0}
        onChange={({ target }) => void consoleService.set(indexKey, Number(target.value))}
        inputProps={{ 'aria-label': `${label} number` }}
        sx={{ flex: 1, minWidth: 100 }}
      >
        {Array.from({ length: size }, (_, at) => at + 1).map((number) => (
          <MenuItem key={number} value={number}>
            <SourceOption group={stored} index={number} />
          </MenuItem>
        ))}
      </Select>
    </Row>
  )
})

/**
 * A component of its own, because each entry needs a hook for its name, and hooks may not be
 * called in the loop that builds the list.
 */
function SourceOption({ group, index }: { group: string; index: number }) {
  const name = useSourceName(group, index)
  return (
    <>
      {sourceIndexLabel(group, index)}
      {name && <Name>· {name}</Name>}
    </>
  )
}

const Row = styled('div')(({ theme }) => ({ display: 'flex', gap: theme.spacing(1) }))

const Name = styled('span')(({ theme }) => ({
  marginLeft: theme.spacing(0.75),
  color: theme.palette.text.secondary,
}))
