import Autocomplete from '@mui/material/Autocomplete'
import { styled } from '@mui/material/styles'
import TextField from '@mui/material/TextField'
import { addressOf, isRoute, SCREENS } from '../../utils/screens'

interface RoutePickerProps {
  value: string
  /** Gets an address inside the application. */
  onChange: (route: string) => void
}

const APP_ROUTES = SCREENS.flatMap((screen) => {
  const label = screen.nav?.label ?? screen.label
  return label === undefined ? [] : [{ path: addressOf(screen), label }]
})

/** Suggests the application's screens and takes any other address of it, such as that of one channel. */
export function RoutePicker({ value, onChange }: RoutePickerProps) {
  const isValid = isRoute(value)

  function take(text: string) {
    const route = text.trim()
    if (isRoute(route) && route !== value) onChange(route)
  }

  return (
    <Autocomplete
      freeSolo
      fullWidth
      disableClearable
      options={APP_ROUTES}
      value={value}
      getOptionLabel={(option) => (typeof option === 'string' ? option : option.path)}
      filterOptions={(options, { inputValue }) => {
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
          error={!isValid}
          helperText={isValid ? undefined : 'Routes start with "/"'}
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
