/*
 * Offers the console's icons in a searchable list grouped by category and writes the id of the
 * chosen one to the given parameter. The field is disabled while the parameter is absent or may
 * not be written.
 */
import Autocomplete from '@mui/material/Autocomplete'
import TextField from '@mui/material/TextField'
import { WING_ICONS, type WingIcon, wingIcon } from '../../../../shared/domain/icons'
import type { ParamKey } from '../../../../shared/domain/params'
import { consoleService } from '../../services/consoleService'
import { useCanWrite, useHasParam, useNumber } from '../../state/selectors'

interface IconPickerProps {
  param: ParamKey
  label?: string | undefined
  width?: number | undefined
}

/** Chooses one of the console's icons by number or name. */
export function IconPicker({ param, label = 'Icon', width = 280 }: IconPickerProps) {
  const id = useNumber(param)
  const exists = useHasParam(param)
  const canWrite = useCanWrite(param)
  const known = wingIcon(id)
  // An id that isn't in the list gets an entry of its own, which is also added to the options,
  // because Autocomplete expects its value to be among them.
  const icon = known ?? { id, name: 'Unknown icon', category: 'Other' }
  return (
    <Autocomplete
      options={known ? WING_ICONS : [...WING_ICONS, icon]}
      value={icon}
      isOptionEqualToValue={(option, current) => option.id === current.id}
      getOptionLabel={iconText}
      groupBy={({ category }) => category}
      disableClearable
      slotProps={{ paper: { variant: 'outlined' } }}
      disabled={!exists || !canWrite}
      onChange={(_, chosen) => {
        // Choosing the icon that is already set sends nothing.
        if (chosen.id !== id) void consoleService.set(param, chosen.id)
      }}
      renderInput={(input) => <TextField {...input} label={label} />}
      sx={{ width }}
    />
  )
}

/**
 * Autocomplete also searches this text, which is why typing either the number or part of the name
 * finds an icon.
 */
const iconText = ({ id, name }: WingIcon) => `${id} · ${name}`
