import Autocomplete from '@mui/material/Autocomplete'
import TextField from '@mui/material/TextField'
import { createFilterOptions, type FilterOptionsState } from '@mui/material/useAutocomplete'
import { type CSSProperties, useState } from 'react'
import { bestFirst } from './bestFirst'

interface PickFieldProps<Option extends string> {
  label: string
  options: readonly Option[]
  value: Option | undefined
  onPick: (option: Option | undefined) => void
  labelOf: (option: Option) => string
  groupOf?: ((option: Option) => string) | undefined
  /** What is left of the options under a typed text; by default those that hold it in their identifier or label. */
  filter?: ((options: Option[], typed: string) => Option[]) | undefined
  /** The value can be cleared. */
  allowNone?: boolean | undefined
  placeholder?: string | undefined
  helperText?: string | undefined
  disabled?: boolean | undefined
  font?: CSSProperties | undefined
}

/** That of every other field, whatever the font. */
const INPUT_PX = 23

/** Finds one of many by typing. */
export function PickField<Option extends string>(props: PickFieldProps<Option>) {
  const { label, options, value, onPick, labelOf, groupOf, filter, allowNone = false, placeholder, font } = props
  const [isTyping, setIsTyping] = useState(false)
  const find = filter
    ? (all: Option[], { inputValue }: FilterOptionsState<Option>) => filter(all, inputValue)
    : createFilterOptions<Option>({ stringify: (option) => `${option} ${labelOf(option)}` })
  return (
    <Autocomplete<Option>
      fullWidth
      options={options}
      value={value ?? null}
      getOptionLabel={labelOf}
      {...(groupOf && { groupBy: groupOf })}
      filterOptions={(all, state) => bestFirst(find(all, state), state.inputValue, labelOf, groupOf)}
      disabled={props.disabled ?? false}
      // Enter takes what was typed for. Without a text it would set a field that was only looked at.
      autoHighlight={isTyping}
      // After a pick the field still shows it: what is typed next looks for something else.
      onKeyDown={({ key, target }) => {
        if (!isTyping && key.length === 1) (target as HTMLInputElement).select()
      }}
      onInputChange={(_, text, reason) => setIsTyping(reason === 'input' && text !== '')}
      // Emptying the text picks nothing where there has to be a value: it comes back when the field is left.
      onChange={(_, picked) => {
        if (picked !== null || allowNone) onPick(picked ?? undefined)
      }}
      {...(!allowNone && { clearIcon: null })}
      slotProps={{
        paper: { variant: 'outlined' },
        listbox: { style: { maxHeight: 360, ...font } },
      }}
      renderInput={({ slotProps, ...input }) => (
        <TextField
          {...input}
          label={label}
          placeholder={placeholder}
          helperText={props.helperText}
          slotProps={{
            ...slotProps,
            // An empty field says so beside its label, not only once it is pressed.
            ...(placeholder && { inputLabel: { ...slotProps.inputLabel, shrink: true } }),
            htmlInput: { ...slotProps.htmlInput, style: { ...font, height: INPUT_PX } },
          }}
        />
      )}
    />
  )
}
