/*
 * Lists the consoles stored in the profile and lets the user edit or remove them. The list is read
 * from the session store, while changes go through the profile service as functions of the
 * profile, so they apply to what it holds then and not to what was drawn. The two are matched by
 * id. Editing opens a dialog on the chosen connection; removing asks first.
 */
import Delete from '@mui/icons-material/DeleteOutlined'
import Edit from '@mui/icons-material/EditOutlined'
import Chip from '@mui/material/Chip'
import Typography from '@mui/material/Typography'
import { useState } from 'react'
import type { SavedConnection } from '../../../../../shared/schemas/profile'
import { confirm } from '../../../components/controls/confirm'
import { profileService } from '../../../services/profileService'
import { useSessionStore } from '../../../state/sessionStore'
import { formatDateAndTime } from '../../../utils/dateAndTime'
import { RowAction, RowList, RowText, SectionIntro } from '../rows'
import { ConnectionDialog } from './ConnectionDialog'

/**
 * One shared list, so that the selector gives the same value each time while there is no profile.
 * A new [] on each read would look like a change to the store's listeners.
 */
const NO_CONNECTIONS: readonly SavedConnection[] = []

/** The consoles that the profile remembers. */
export function ConnectionsSection() {
  const connections = useSessionStore(({ profile }) => profile?.connections ?? NO_CONNECTIONS)
  // The connection as it was when Edit was pressed, or undefined while no dialog is open. Clearing
  // it unmounts the dialog, so the next one starts with fresh fields.
  const [edited, setEdited] = useState<SavedConnection>()
  return (
    <>
      <SectionIntro text="Consoles are remembered automatically when you connect. Use the Connect page to add a new one." />
      {connections.length === 0 ? (
        <Typography color="textSecondary" sx={{ py: 6, textAlign: 'center' }}>
          No saved consoles yet.
        </Typography>
      ) : (
        <RowList aria-label="Saved consoles">
          {connections.map((connection) => {
            const { id, name, host, port, autoConnect, lastConnectedAt } = connection
            return (
              <li key={id}>
                <RowText
                  name={name}
                  badges={autoConnect && <Chip size="small" color="primary" variant="outlined" label="Auto-connect" />}
                >
                  <span style={{ font: '13px var(--cv-mono)' }}>
                    {host}:{port}
                    {lastConnectedAt !== undefined && ` · last connected ${formatDateAndTime(lastConnectedAt)}`}
                  </span>
                </RowText>
                <RowAction hint="Edit" label={`Edit ${name}`} icon={<Edit />} onClick={() => setEdited(connection)} />
                <RowAction
                  hint="Remove"
                  label={`Remove ${name}`}
                  icon={<Delete />}
                  onClick={() => void remove(connection)}
                />
              </li>
            )
          })}
        </RowList>
      )}
      {edited && (
        <ConnectionDialog
          connection={edited}
          onCancel={() => setEdited(undefined)}
          onSave={async (connection) => {
            // Closes only if the update gave a result. Otherwise the dialog stays open with what
            // was typed.
            if (await save(connection)) setEdited(undefined)
          }}
        />
      )}
    </>
  )
}

/** One console at most is connected at startup. */
const save = ({ id, name, host, port, autoConnect }: SavedConnection) =>
  profileService.update((profile) => ({
    ...profile,
    connections: profile.connections.map((each) => {
      // The rest may have changed since the dialog was opened, as when this console was just connected.
      if (each.id === id) return { ...each, name, host, port, autoConnect }
      // Switching it on here takes it away from the others: if A had it and B is saved with it, A
      // loses it in the same update. Saving B without it leaves A alone.
      return autoConnect && each.autoConnect ? { ...each, autoConnect: false } : each
    }),
  }))

/**
 * The name and address only serve the question; what is removed is decided by the id.
 */
async function remove({ id, name, host, port }: SavedConnection) {
  const agreed = await confirm({
    title: 'Remove saved console',
    message: `Remove “${name}” (${host}:${port}) from saved consoles?`,
    confirmLabel: 'Remove',
    destructive: true,
  })
  if (!agreed) return
  // Filters the profile as it is after the answer, so consoles added while the question was open
  // are kept. An id that has gone already removes nothing.
  await profileService.update((profile) => ({
    ...profile,
    connections: profile.connections.filter((each) => each.id !== id),
  }))
}

export default ConnectionsSection
