/*
 * Edits a saved console in a form that works on its own copies of the values. Nothing reaches the
 * caller until the form is submitted, and cancelling simply drops the copies. The checks run on
 * every render and decide both which fields are marked and whether the form counts as valid.
 */
import FormControlLabel from '@mui/material/FormControlLabel'
import Switch from '@mui/material/Switch'
import TextField from '@mui/material/TextField'
import { useState } from 'react'
import type { SavedConnection } from '../../../../../shared/schemas/profile'
import { FormDialog } from '../../../components/controls/FormDialog'
import { isHostName, typedHost } from '../../../utils/isValidHost'

interface ConnectionDialogProps {
  connection: SavedConnection
  onCancel: () => void
  /**
   * Gets the whole connection: the fields that can't be edited here, such as the id, are passed on
   * as they came.
   */
  onSave: (connection: SavedConnection) => Promise<unknown>
}

export function ConnectionDialog({ connection, onCancel, onSave }: ConnectionDialogProps) {
  // The starting values are read only when the dialog is mounted. Another connection passed to an
  // open dialog would not change the fields.
  const [name, setName] = useState(connection.name)
  const [host, setHost] = useState(connection.host)
  // Kept as text so that the field can be empty while typing; it becomes a number on submit.
  const [port, setPort] = useState(String(connection.port))
  const [autoConnect, setAutoConnect] = useState(connection.autoConnect)
  // Spaces alone are no name, and those around it are cut off on submit.
  const hasName = name.trim() !== ''
  const hasHost = isHostName(host)
  // The field lets through at most five digits, so only the range is left to check. An empty field
  // counts as 0 and fails, as does 70000, while 65535 passes.
  const hasPort = Number(port) >= 1 && Number(port) <= 65_535
  const text = { autoComplete: 'off', spellCheck: false }
  return (
    <FormDialog
      title="Edit saved console"
      submitLabel="Save"
      valid={hasName && hasHost && hasPort}
      onCancel={onCancel}
      onSubmit={() => onSave({ ...connection, name: name.trim(), host, port: Number(port), autoConnect })}
    >
      <TextField
        label="Name"
        autoFocus
        fullWidth
        value={name}
        error={!hasName}
        helperText=" "
        onChange={({ target }) => setName(target.value)}
        slotProps={{ htmlInput: { ...text, maxLength: 64 } }}
        sx={{ mt: 1 }}
      />
      <TextField
        label="Host / IP"
        fullWidth
        value={host}
        error={!hasHost}
        helperText={hasHost ? ' ' : 'Enter a valid IP address or host name'}
        onChange={({ target }) => setHost(typedHost(target.value))}
        slotProps={{ htmlInput: { ...text, autoCapitalize: 'off' } }}
        sx={{ mt: 1 }}
      />
      <TextField
        label="Port"
        value={port}
        error={!hasPort}
        helperText={hasPort ? ' ' : '1–65535'}
        onChange={({ target }) => setPort(target.value.replace(/\D/g, '').slice(0, 5))}
        slotProps={{ htmlInput: { ...text, inputMode: 'numeric' } }}
        sx={{ mt: 1, width: 120 }}
      />
      <FormControlLabel
        label="Connect automatically at startup"
        control={<Switch checked={autoConnect} onChange={(_, on) => setAutoConnect(on)} />}
        sx={{ display: 'flex', minHeight: 44 }}
      />
    </FormDialog>
  )
}
