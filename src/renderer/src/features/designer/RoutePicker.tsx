/*
 * Edits the address of a screen in the application, with suggestions from the known screens.
 * Typing changes only a draft; choosing an option, pressing Enter or leaving the field hands the
 * text to take, which checks it and reports it if it is a valid route and a new one. The draft is
 * put back to the current value each time, so an accepted address shows up through the value prop.
 */
import Autocomplete from '@mui/material/Autocomplete'
import { styled } from '@mui/material/styles'
import TextField from '@mui/material/TextField'
import { useState } from 'react'
import { useDraft } from '../../components/pickers/useDraft'
import { addressOf, isRoute, SCREENS } from '../../utils/screens'

interface RoutePickerProps {
  value: string
  /** Gets an address inside the application. */
  onChange: (route: string) => void
}

/**
 * Built once when the module loads. The navigation label is preferred to the screen's own, and a
 * screen with neither is not suggested, though its address can still be typed.
 */
const APP_ROUTES = SCREENS.flatMap((screen) => {
  const label = screen.nav?.label ?? screen.label
  return label === undefined ? [] : [{ path: addressOf(screen), label }]
})

/** Suggests the application's screens and takes any other address of it, such as that of one channel. */
export function RoutePicker({ value, onChange }: RoutePickerProps) {
  const [text, type] = useDraft(value, String)
  const [isRefused, setRefused] = useState(false)

  // Runs on blur as well as on a choice, so the same text may come twice; the comparison with
  // value keeps an unchanged route from being reported. With "/mixer" current, " /mixer " is
  // trimmed and nothing is sent.
  function take(typed: string) {
    const route = typed.trim()
    // Stays set until the next take, so the error is still visible after the text has gone back to
    // the old value.
    setRefused(!isRoute(route))
    // What wasn't taken must not stand there as if it had been.
    type(value)
    if (isRoute(route) && route !== value) onChange(route)
  }

  return (
    <Autocomplete
      freeSolo
      fullWidth
      disableClearable
      options={APP_ROUTES}
      value={value}
      inputValue={text}
      onInputChange={(_, typed, reason) => reason === 'input' && type(typed)}
      getOptionLabel={(option) => (typeof option === 'string' ? option : option.path)}
      filterOptions={(options, { inputValue }) => {
        // Matches the path as well as the label, whereas the default filter would search only the
        // text from getOptionLabel, which is the path.
        const typed = inputValue.trim().toLowerCase()
        return options.filter(({ path, label }) => `${path} ${label.toLowerCase()}`.includes(typed))
      }}
      onChange={(_, picked) => take(typeof picked === 'string' ? picked : picked.path)}
      slotProps={{ paper: { variant: 'outlined' } }}
      renderOption={({ key, ...option }, { path, label }) => (
        <li key={key} {...option}>
          {label}
          <Path>{path}</Path>
        </li>
      )}
      renderInput={(input) => (
        <TextField
          {...input}
          label="Screen"
          error={isRefused || !isRoute(value)}
          helperText={isRefused || !isRoute(value) ? 'Routes start with "/"' : undefined}
          onBlur={({ target }) => take((target as unknown as HTMLInputElement).value)}
        />
      )}
    />
  )
}

const Path = styled('small')(({ theme }) => ({
  marginLeft: theme.spacing(1),
  color: theme.palette.text.secondary,
  fontFamily: 'var(--cv-mono)',
}))
