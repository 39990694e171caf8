/*
 * Edits a strip scope, which is either the word 'all' or a list of strip ids. The radio buttons
 * switch between the two forms, and the list form adds an autocomplete that works on whole options
 * while the caller sees just their ids. The scope itself belongs to the caller: each change goes
 * up through onChange and comes back as value, so the text being typed is the one piece of state
 * kept here.
 */
import Autocomplete from '@mui/material/Autocomplete'
import FormControlLabel from '@mui/material/FormControlLabel'
import Radio from '@mui/material/Radio'
import RadioGroup from '@mui/material/RadioGroup'
import TextField from '@mui/material/TextField'
import Typography from '@mui/material/Typography'
import { createFilterOptions } from '@mui/material/useAutocomplete'
import { useId, useMemo, useState } from 'react'
import {
  isStripId,
  STRIP_KIND_LABELS,
  STRIP_KINDS,
  type StripKind,
  stripKindOf,
} from '../../../../../shared/domain/entities'
import type { StripScope } from '../../../../../shared/permissions/permissions'
import { bestFirst } from '../../../components/pickers/bestFirst'
import { type StripOption, useStripOptions } from '../stripOptions'

interface StripScopeFieldProps {
  label: string
  hint: string
  value: StripScope
  onChange: (scope: StripScope) => void
  /**
   * Left out, it means STRIP_KINDS. The order given here is also the order of the groups in the
   * list.
   */
  kinds?: readonly StripKind[]
  allLabel: string
  /** Without any of these the user could change nothing at all. */
  isLastAccess?: boolean
  /** What else the chosen ones need. */
  note?: string | undefined
}

/** All strips, or those that are picked. */
export function StripScopeField({
  label,
  hint,
  value,
  onChange,
  kinds,
  allLabel,
  isLastAccess = false,
  note,
}: StripScopeFieldProps) {
  const id = useId()
  // The radio buttons read their state from the value, so an empty list still shows as “Only
  // selected”. Switching to that side starts with an empty list, and switching to 'all' replaces
  // the picks, so they do not come back by switching again.
  return (
    <div>
      <Typography id={id} sx={{ fontWeight: 600 }}>
        {label}
      </Typography>
      <Typography variant="body2" color="textSecondary">
        {hint}
      </Typography>
      <RadioGroup
        row
        aria-labelledby={id}
        value={value === 'all' ? 'all' : 'selected'}
        onChange={(_, extent) => onChange(extent === 'all' ? 'all' : [])}
        sx={{ minHeight: 44 }}
      >
        <FormControlLabel value="all" control={<Radio />} label={allLabel} />
        <FormControlLabel value="selected" control={<Radio />} label="Only selected" />
      </RadioGroup>
      {value !== 'all' && (
        <StripChoice
          label={`${label} — selection`}
          value={value}
          onChange={onChange}
          kinds={kinds ?? STRIP_KINDS}
          isLastAccess={isLastAccess}
          note={note}
        />
      )}
    </div>
  )
}

/**
 * The list half of a scope. StripScopeField rules out 'all' before it renders StripChoice, which
 * can therefore use array methods without a check.
 */
type StripIds = Exclude<StripScope, 'all'>

interface StripChoiceProps {
  label: string
  value: StripIds
  onChange: (strips: StripIds) => void
  kinds: readonly StripKind[]
  isLastAccess: boolean
  note: string | undefined
}

function StripChoice({ label, value, onChange, kinds, isLastAccess, note }: StripChoiceProps) {
  const [typed, setTyped] = useState('')
  // The chosen ids go in beside the kinds, because a chip needs an option to show. An id that has
  // none among the options gets no chip, and the next change then reports the list without it.
  const offered = useStripOptions(kinds, value)
  // Strips that the console in hand lacks come last in their own group: a group in two places would have two headings.
  const options = useMemo(
    () => [...kinds, undefined].flatMap((kind) => offered.filter((option) => kindOf(option) === kind)),
    [kinds, offered],
  )
  // The same list at each letter: another one would count as a new choice, which empties the text.
  const picked = useMemo(() => value.flatMap((strip) => options.find(({ id }) => id === strip) ?? []), [value, options])
  // Judged by the ids in the scope and not by the chips, so the hint speaks of what is stored.
  const isEmpty = value.length === 0
  return (
    <Autocomplete
      multiple
      disableCloseOnSelect
      // Enter takes what was typed: it would save the user without it.
      autoHighlight={typed !== ''}
      inputValue={typed}
      onInputChange={(_, text) => setTyped(text)}
      options={options}
      filterOptions={(all, state) =>
        bestFirst(find(all, state), state.inputValue, ({ label: name }) => name, headingOf)
      }
      value={picked}
      isOptionEqualToValue={(option, chosen) => option.id === chosen.id}
      groupBy={headingOf}
      onChange={(_, chosen) => onChange(chosen.map(({ id }) => id))}
      slotProps={{ paper: { variant: 'outlined' }, listbox: { style: { maxHeight: 320 } } }}
      renderInput={(input) => (
        <TextField
          {...input}
          label={label}
          placeholder={isEmpty ? 'Choose…' : ''}
          error={isEmpty && isLastAccess}
          helperText={isEmpty ? `Nothing selected${isLastAccess ? ': no access' : ''}.` : (note ?? ' ')}
        />
      )}
    />
  )
}

/**
 * An id that isStripId rejects has no kind. It falls into the undefined group that options appends
 * last, under the heading “Other”.
 */
const kindOf = ({ id }: StripOption) => (isStripId(id) ? stripKindOf(id) : undefined)
const headingOf = (option: StripOption) => {
  const kind = kindOf(option)
  return kind ? STRIP_KIND_LABELS[kind] : 'Other'
}

/**
 * Matches the typed text anywhere in the label, ignoring case and accents. bestFirst then orders
 * the matches. It depends on no props, so one instance serves each field.
 */
const find = createFilterOptions<StripOption>()
